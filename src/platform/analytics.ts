/*
 * Offers one interface for usage events and timings, with one implementation that sends them to
 * Firebase and one that records them in the simulator. The Firebase one imports the analytics SDK
 * on first use and the performance SDK when a trace stops, so callers don't wait for either at
 * start-up. Except for `setUserId`, its methods return before anything is sent.
 */
import { inject } from '@angular/core';
import { FirebaseProject } from './firebase-project';
import { Simulator } from './simulator';

/** Times one piece of work. */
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
  /**
   * Holds the promise and not the loaded module, so that calls made while the import is still
   * running share it.
   */
  private sdk?: Promise<typeof import('firebase/analytics')>;

  async setUserId(id: string): Promise<void> {
    const { getAnalytics, setUserId } = await this.load();
    setUserId(getAnalytics(await this.project.app()), id);
  }

  setUserProperty(name: string, value: string): void {
    void this.load().then(async ({ getAnalytics, setUserProperties }) =>
      setUserProperties(getAnalytics(await this.project.app()), { [name]: value }),
    );
  }

  logEvent(name: string, params: Record<string, string | number>): void {
    // Inside the callback, `logEvent` is the SDK's function, which hides this method's name.
    void this.load().then(async ({ getAnalytics, logEvent }) =>
      logEvent(getAnalytics(await this.project.app()), name, params),
    );
  }

  startTrace(name: string): PerformanceTrace {
    // Wall-clock time, because `record` expects the start as milliseconds since the epoch.
    const startedAt = Date.now();
    const attributes: Record<string, string> = {};
    return {
      // Both functions share `attributes`, so values put before `stop` are part of the trace.
      // Putting the same name again replaces the earlier value.
      putAttribute: (attribute, value) => (attributes[attribute] = value),
      // Recorded afterwards, so that loading the SDK is no part of the time. A duration of 0 is refused.
      stop: () => void this.recordTrace(name, startedAt, Math.max(1, Date.now() - startedAt), attributes),
    };
  }

  private async recordTrace(
    name: string,
    startedAt: number,
    duration: number,
    attributes: Record<string, string>,
  ): Promise<void> {
    // Neither import nor app depends on the other, so both load in parallel. The start and
    // duration were fixed before this wait and don't grow with it.
    const [{ getPerformance, trace }, app] = await Promise.all([
      import('firebase/performance'),
      this.project.app(),
    ]);
    trace(getPerformance(app), name).record(startedAt, duration, { attributes });
  }

  private load(): Promise<typeof import('firebase/analytics')> {
    // The assignment happens before any waiting, so a second call already finds the promise.
    return (this.sdk ??= import('firebase/analytics'));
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
    // Only the difference between two readings is used here, so a clock without a calendar date is
    // enough. It also isn't affected when the system time changes. Unlike in `FirebaseAnalytics`,
    // the result may be a fraction or 0.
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
