import { inject } from '@angular/core';
import { Simulator } from '../simulator';
import { withoutQueries } from './without-queries';

export interface MonitoringOptions {
  readonly applicationId: string;
  readonly clientToken: string;
  readonly site: string;
  readonly service: string;
  readonly version: string;
  /** percent of the sessions */
  readonly sampleRate: number;
  readonly trackInteractions: boolean;
  readonly trackResources: boolean;
}

/** Browser monitoring: errors, loading times and requests as a user met them. */
export abstract class Monitoring {
  abstract start(options: MonitoringOptions): void;
  abstract setUser(user: { id: number; email: string; plan: unknown }): void;
}

export class DatadogMonitoring extends Monitoring {
  private sdk?: Promise<typeof import('@datadog/browser-rum')>;

  start(options: MonitoringOptions): void {
    void this.load().then(({ datadogRum }) =>
      datadogRum.init({
        applicationId: options.applicationId,
        clientToken: options.clientToken,
        site: options.site,
        service: options.service,
        version: options.version,
        sessionSampleRate: options.sampleRate,
        trackUserInteractions: options.trackInteractions,
        trackResources: options.trackResources,
        // What is tapped may be a customer's name: only the kind of element is reported.
        defaultPrivacyLevel: 'mask',
        enablePrivacyForActionName: true,
        sessionReplaySampleRate: 0,
        beforeSend: (event) => {
          // What caused an error can't be changed, only be kept back with all of it.
          const isSafe = event.type !== 'error' || !cutQueries({ causes: event.error.causes });
          cutQueries(event);
          return isSafe;
        },
      }),
    );
  }

  setUser({ id, email, plan }: { id: number; email: string; plan: unknown }): void {
    void this.load().then(({ datadogRum }) => datadogRum.setUser({ id: String(id), email, plan }));
  }

  private load(): Promise<typeof import('@datadog/browser-rum')> {
    return (this.sdk ??= import('@datadog/browser-rum'));
  }
}

/**
 * Cuts the queries out of a record's addresses, which stand in many places of an event; the client takes over
 * what may be changed. Tells whether there were any.
 */
export function cutQueries(record: object): boolean {
  let hadAny = false;
  for (const [key, value] of Object.entries(record) as [string, unknown][]) {
    if (typeof value === 'string') {
      const safe = withoutQueries(value);
      hadAny ||= safe !== value;
      Object.assign(record, { [key]: safe });
    } else if (typeof value === 'object' && value !== null) {
      hadAny = cutQueries(value) || hadAny;
    }
  }
  return hadAny;
}

export class LocalMonitoring extends Monitoring {
  private readonly simulator = inject(Simulator);

  start(options: MonitoringOptions): void {
    this.simulator.record('monitoring.start', options);
  }

  setUser(user: { id: number; email: string; plan: unknown }): void {
    this.simulator.record('monitoring.setUser', user);
  }
}
