import { computed, signal, type Signal } from '@angular/core';

const DONE = 'done';

/**
 * The dialog, sheet or popover in which a component is shown. A component that closes with a result declares its type,
 * as in `readonly overlay = inject<OverlayRef<Choice>>(OverlayRef)`. The code that opens the component then gets a
 * `Choice`.
 */
export class OverlayRef<Result = never> {
  /** Settles when the overlay is on the screen. Only then can its fields be focused. */
  readonly shown: Promise<unknown>;
  /**
   * Whether the overlay is carrying out what the user has tapped. It then closes by itself or asks the user something.
   */
  readonly isBusy = computed(() => this.work()());
  private readonly work = signal<Signal<boolean>>(signal(false));

  constructor(private readonly element: HTMLIonModalElement | HTMLIonPopoverElement) {
    this.shown = new Promise((resolve) => {
      element.addEventListener('didPresent', resolve, { once: true });
    });
  }

  /**
   * Makes the overlay busy while the signal is `true`. A scan right after a tap then finds the overlay busy already, and
   * not only after the next rendering.
   */
  beBusyWhile(work: Signal<boolean>): void {
    this.work.set(work);
  }

  /** Closes this overlay, even if others are open above it. */
  async close(result?: Result): Promise<void> {
    await this.element.dismiss(result, DONE);
  }

  /** Closes the overlay without a result, unless the function passed to `setLeaveGuard` returns `false`. */
  async cancel(): Promise<void> {
    await this.element.dismiss();
  }

  /**
   * Sets a function that decides whether the user may close the overlay without a result, for example if there is
   * unsaved work. It is called for the close button, a tap beside the overlay, a swipe and "Back", but not for `close`.
   */
  setLeaveGuard(mayLeave: () => boolean | Promise<boolean>): void {
    if (!('canDismiss' in this.element)) return;
    this.element.canDismiss = async (_result: unknown, role?: string) => role === DONE || mayLeave();
  }

  /** Sets the name that screen readers read when the overlay opens. */
  setAccessibleName(text: string): void {
    const dialog = this.element.shadowRoot?.querySelector('[role=dialog]') ?? this.element;
    dialog.ariaLabel = text;
  }
}
