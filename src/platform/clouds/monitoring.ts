import { inject } from '@angular/core';
import { Simulator } from '../simulator';
import { withoutQueryStrings } from './without-query-strings';

export interface MonitoringOptions {
  readonly applicationId: string;
  readonly clientToken: string;
  readonly site: string;
  readonly service: string;
  readonly version: string;
  /** The percentage of user sessions that are monitored, from 0 to 100. */
  readonly sampleRate: number;
  readonly trackInteractions: boolean;
  readonly trackResources: boolean;
}

/** Reports the app's errors, loading times and network requests to the developers. */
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
        // The text of a tapped element may be a customer's name, so report only the type of the element.
        defaultPrivacyLevel: 'mask',
        enablePrivacyForActionName: true,
        sessionReplaySampleRate: 0,
        beforeSend: (event) => {
          // Remove all query strings, because they may contain customer data. The SDK doesn't allow changes to the
          // causes of an error. If the causes contain a query string, don't report the error at all.
          const isSafe = event.type !== 'error' || !removeQueryStrings({ causes: event.error.causes });
          removeQueryStrings(event);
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
 * Removes the query strings from all URLs in a monitoring event, including those in nested objects. This function
 * changes the event itself, because the SDK wouldn't send a changed copy. Returns whether there were any query strings.
 */
export function removeQueryStrings(record: object): boolean {
  let hadAny = false;
  for (const [key, value] of Object.entries(record) as [string, unknown][]) {
    if (typeof value === 'string') {
      const safe = withoutQueryStrings(value);
      hadAny ||= safe !== value;
      Object.assign(record, { [key]: safe });
    } else if (typeof value === 'object' && value !== null) {
      hadAny = removeQueryStrings(value) || hadAny;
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
