import { inject, signal } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { type RegisterRefusal, RegisterRefusedError } from '../../registers/register-refused-error';
import { createLeaveCheck } from './create-leave-check';

/**
 * Handles the user's taps on a list of registers. While one tap is being handled, further taps are ignored. If the user
 * can't use a register, the list shows the reason below this register.
 */
export class RegisterChoice {
  private readonly messages = inject(MessageService);
  private readonly watchLeaving = createLeaveCheck();

  /** The ID of the register that the user has tapped. `undefined` as soon as the tap has been handled. */
  readonly busyRegisterId = signal<number | undefined>(undefined);
  readonly refusals = signal<ReadonlyMap<number, RegisterRefusal>>(new Map());

  /**
   * Call this when the user taps a register. `take` does the work, such as loading the register or opening its sell
   * page. The function `isLeft` tells `take` whether the user has left the page since the tap.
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
