/*
 * Passes errors to Crashlytics in the native app, or to the simulator, depending on the subclass
 * in use. `start` switches the reports on, and `record` hands over an error without making the
 * caller wait. The Crashlytics plugin is imported only after the platform check, so a browser
 * doesn't load it.
 */
import { inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Simulator } from '../simulator';
import { withoutQueryStrings } from './without-query-strings';

export abstract class CrashReports {
  abstract start(): Promise<void>;
  abstract record(error: unknown): void;
}

/**
 * Reports errors to Crashlytics. In a browser, this class does nothing, because Crashlytics only accepts reports from
 * apps for phones and tablets.
 */
export class FirebaseCrashReports extends CrashReports {
  async start(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    const { FirebaseCrashlytics } = await import('@capacitor-firebase/crashlytics');
    await FirebaseCrashlytics.setEnabled({ enabled: true });
  }

  record(error: unknown): void {
    if (!Capacitor.isNativePlatform()) return;
    // The stack is preferred because it shows where the error arose. A thrown value that isn't an
    // `Error`, such as a string, is converted to text.
    const message = error instanceof Error ? (error.stack ?? error.message) : String(error);
    void import('@capacitor-firebase/crashlytics').then(({ FirebaseCrashlytics }) =>
      FirebaseCrashlytics.recordException({ message: withoutQueryStrings(message) }),
    );
  }
}

export class LocalCrashReports extends CrashReports {
  private readonly simulator = inject(Simulator);

  start(): Promise<void> {
    this.simulator.record('crashReports.start');
    return Promise.resolve();
  }

  record(error: unknown): void {
    this.simulator.record('crashReports.record', error);
  }
}
