import { inject } from '@angular/core';
import { Simulator } from '../simulator';
import { FirebaseProject } from './firebase-project';

/** Measures how long a task takes, from `startTrace` until `stop`. */
export interface PerformanceTrace {
  putAttribute(name: string, value: string): void;
  stop(): void;
}

export abstract class Analytics {
  abstract setUserId(id: string): Promise<void>;
  abstract setUserProperty(name: string, value: string): void;
  abstract logEvent(name: string, params: Record<string, string | number>): void;
  abstract startTrace(name: string): PerformanceTrace;
}

export class FirebaseAnalytics extends Analytics {
  private readonly project = inject(FirebaseProject);
  private started?: ReturnType<FirebaseAnalytics['start']>;

  async setUserId(id: string): Promise<void> {
    const { sdk, analytics } = await this.load();
    sdk.setUserId(analytics, id);
  }

  setUserProperty(name: string, value: string): void {
    void this.load().then(({ sdk, analytics }) => sdk.setUserProperties(analytics, { [name]: value }));
  }

  logEvent(name: string, params: Record<string, string | number>): void {
    void this.load().then(({ sdk, analytics }) => sdk.logEvent(analytics, name, params));
  }

  startTrace(name: string): PerformanceTrace {
    const startedAt = Date.now();
    const attributes: Record<string, string> = {};
    return {
      putAttribute: (attribute, value) => (attributes[attribute] = value),
      // Only measure the time until `stop` is called, and not the time for loading the SDK afterwards. The duration is
      // at least 1 ms, because the SDK refuses 0.
      stop: () => void this.recordTrace(name, startedAt, Math.max(1, Date.now() - startedAt), attributes),
    };
  }

  private async recordTrace(
    name: string,
    startedAt: number,
    duration: number,
    attributes: Record<string, string>,
  ): Promise<void> {
    const [{ getPerformance, trace }, app] = await Promise.all([
      import('firebase/performance'),
      this.project.app(),
    ]);
    trace(getPerformance(app), name).record(startedAt, duration, { attributes });
  }

  private load(): ReturnType<FirebaseAnalytics['start']> {
    return (this.started ??= this.start());
  }

  private async start() {
    const [sdk, app] = await Promise.all([import('firebase/analytics'), this.project.app()]);
    // By default, every event contains the full URL of the open page. Send only the origin, because the query string
    // may contain the merchant's data, such as the ID of a quotation.
    const config = { send_page_view: false, page_location: location.origin };
    return { sdk, analytics: sdk.initializeAnalytics(app, { config }) };
  }
}

export class LocalAnalytics extends Analytics {
  private readonly simulator = inject(Simulator);

  setUserId(id: string): Promise<void> {
    this.simulator.record('analytics.setUserId', { id });
    return Promise.resolve();
  }

  setUserProperty(name: string, value: string): void {
    this.simulator.record('analytics.setUserProperty', { name, value });
  }

  logEvent(name: string, params: Record<string, string | number>): void {
    this.simulator.record('analytics.logEvent', { name, params });
  }

  startTrace(name: string): PerformanceTrace {
    const startedAt = performance.now();
    const attributes: Record<string, string> = {};
    return {
      putAttribute: (attribute, value) => (attributes[attribute] = value),
      stop: () =>
        this.simulator.record('analytics.trace', {
          name,
          attributes,
          milliseconds: performance.now() - startedAt,
        }),
    };
  }
}
