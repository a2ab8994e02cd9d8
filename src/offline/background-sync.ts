import { DestroyRef, inject } from '@angular/core';
import type { Subscription } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { SessionEvents } from '../core/session/session-events';
import { TaskQueue } from '../platform/task-queue';
import { MerchantLeftError, type MerchantRun, MerchantRuns } from './merchant-run';
import { repeatPass } from './repeat-pass';

/**
 * Syncs one kind of data, such as the merchant's products, between the back end and the device. The first sync begins
 * when `start` is called. The sync is then repeated until the merchant signs out.
 *
 * Create instances only in the fields or the constructor of a service, because the constructor uses `inject`.
 */
export class BackgroundSync {
  private readonly runs = inject(MerchantRuns);
  private readonly connection = inject(OnlineOfflineService);
  private readonly starts = new TaskQueue();
  private passes: Subscription | undefined;
  /** The merchant whose data is being synced now. `undefined` while no sync is in progress. */
  private current: MerchantRun | undefined;

  constructor(
    private readonly name: string,
    private readonly interval: number,
    private readonly pass: (run: MerchantRun) => Promise<void>,
  ) {
    const stop = () => this.passes?.unsubscribe();
    inject(SessionEvents).signedOut.subscribe(stop);
    inject(DestroyRef).onDestroy(stop);
  }

  get isRunning(): boolean {
    return this.current !== undefined;
  }

  /**
   * Runs a sync immediately, and then again every `interval` milliseconds. If a sync is in progress when this method is
   * called, the call has no effect.
   */
  start(): Promise<void> {
    return this.starts
      .add(() => this.restart())
      .catch((error: unknown) => {
        if (!(error instanceof MerchantLeftError))
          console.warn(`The sync of ${this.name} could not be started.`, error);
      });
  }

  private async restart(): Promise<void> {
    const goesOn = this.current && !this.passes?.closed && !(await this.current.isOver());
    if (goesOn) return;
    const run = await this.runs.begin();
    this.passes?.unsubscribe();
    this.passes = repeatPass(
      () => this.runPass(run),
      this.connection.connectionChanged,
      this.interval,
    ).subscribe();
  }

  private async runPass(run: MerchantRun): Promise<void> {
    this.current = run;
    try {
      await run.runExclusively(this.name, () => this.pass(run));
    } finally {
      if (this.current === run) this.current = undefined;
    }
  }
}
