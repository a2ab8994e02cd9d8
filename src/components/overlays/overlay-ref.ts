import { computed, signal, type Signal } from '@angular/core';

const DONE = 'done';

/**
 * Controls the dialog, sheet or popover in which a component is shown. A component that returns a result has to declare
 * the type of the result, for example `readonly overlay = inject<OverlayRef<Choice>>(OverlayRef)`. The code that opens
 * the component then receives a `Choice`.
 */
export class OverlayRef<Result = never> {
  /** Settles when the overlay has appeared. Before that, the fields in the overlay can't get the focus. */
  readonly shown: Promise<unknown>;
  /**
   * `true` while the overlay is working on the user's last action, such as a payment. `false` while it waits for the
   * user.
   */
  readonly isBusy = computed(() => this.work()());
  private readonly work = signal<Signal<boolean>>(signal(false));

  constructor(private readonly element: HTMLIonModalElement | HTMLIonPopoverElement) {
    this.shown = new Promise((resolve) => {
      element.addEventListener('didPresent', resolve, { once: true });
    });
  }

  /**
   * Holds back scanned products while `work` is true, for example during a payment. Afterwards, the app adds them to
   * the cart if the overlay has closed. If the overlay is still open, the app doesn't change the cart behind it, but
   * tells the user that the products weren't added.
   */
  beBusyWhile(work: Signal<boolean>): void {
    this.work.set(work);
  }

  /** Closes this overlay, even if other overlays are open above it. */
  async close(result?: Result): Promise<void> {
    await this.element.dismiss(result, DONE);
  }

  /** Closes the overlay without a result, unless the function passed to `setLeaveGuard` returns `false`. */
  async cancel(): Promise<void> {
    await this.element.dismiss();
  }

  /**
   * Sets a function that decides whether the user may close the overlay without a result. Use it to protect unsaved
   * work. The function is called when the user taps the close button, taps outside the overlay, swipes the overlay away
   * or presses "Back". It isn't called when the component closes the overlay with `close`.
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
