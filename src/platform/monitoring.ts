/*
 * Hands the monitoring settings and a user's ID, email and plan to Datadog's browser SDK or, in
 * the local version, to the simulator's record. The Datadog version's callbacks wait on one shared
 * promise and run in the order of the calls, so call `start` before `setUser` to have the SDK
 * initialised first. Neither method tells the caller when it is done.
 */
import { inject } from '@angular/core';
import { Simulator } from './simulator';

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
      }),
    );
  }

  setUser({ id, email, plan }: { id: number; email: string; plan: unknown }): void {
    // Datadog expects the ID as a string: 42 is sent as "42".
    void this.load().then(({ datadogRum }) => datadogRum.setUser({ id: String(id), email, plan }));
  }

  private load(): Promise<typeof import('@datadog/browser-rum')> {
    // The first call starts the import and keeps its promise. Later calls get the same promise,
    // even while the SDK is still loading.
    return (this.sdk ??= import('@datadog/browser-rum'));
  }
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
