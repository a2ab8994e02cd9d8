import { inject, signal } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { type RegisterRefusal, RegisterRefusedError } from '../../registers/register-refused-error';
import { createLeaveCheck } from './create-leave-check';

/**
 * Selects the register that the user taps in a list. Further taps are ignored until the register has been loaded or
 * opened. If the user can't use the register, the reason appears below it.
 */
export class RegisterChoice {
  private readonly messages = inject(MessageService);
  private readonly watchLeaving = createLeaveCheck();

  /** The ID of the register that the user has tapped. `undefined` as soon as the tap has been handled. */
  readonly busyRegisterId = signal<number | undefined>(undefined);
  readonly refusals = signal<ReadonlyMap<number, RegisterRefusal>>(new Map());

  /**
   * Runs `take` for the register that the user has tapped, for example to load the register or to open its sell page.
   * Ignores the tap if an earlier choice is still in progress. `take` can call `isLeft` to check whether the user has
   * left the page since the tap.
   */
  async choose(registerId: number, take: (isLeft: () => boolean) => Promise<unknown>): Promise<void> {
    if (this.busyRegisterId() !== undefined) return;
    const isLeft = this.watchLeaving();
    this.setRefusal(registerId, undefined);
    this.busyRegisterId.set(registerId);
    try {
      await take(isLeft);
    } catch (error) {
      if (isLeft()) return;
      if (error instanceof RegisterRefusedError) {
        this.setRefusal(registerId, error.message);
        return;
      }
      console.error(`Register ${registerId} could not be selected.`, error);
      void this.messages.failure();
    } finally {
      this.busyRegisterId.set(undefined);
    }
  }

  setRefusal(registerId: number, refusal: RegisterRefusal | undefined): void {
    const others = [...this.refusals()].filter(([id]) => id !== registerId);
    this.refusals.set(new Map(refusal ? [...others, [registerId, refusal]] : others));
  }
}
