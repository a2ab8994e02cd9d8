import { signal } from '@angular/core';

const DONE = 'done';

/**
 * The dialog, sheet or popover that a component lies in. A component that closes with a result says so:
 * `readonly overlay = inject<OverlayRef<Choice>>(OverlayRef)`, and whoever opens it gets a `Choice`.
 */
export class OverlayRef<Result = never> {
  /** Settles when it is on the screen, where a field can take the focus. */
  readonly shown: Promise<unknown>;
  /** It does what was tapped and ends by itself, or goes on to ask something else. */
  readonly isBusy = signal(false);

  constructor(private readonly element: HTMLIonModalElement | HTMLIonPopoverElement) {
    this.shown = new Promise((resolve) => {
      element.addEventListener('didPresent', resolve, { once: true });
    });
  }

  /** Closes this one, whatever has been opened above it. */
  async close(result?: Result): Promise<void> {
    await this.element.dismiss(result, DONE);
  }

  /** Leaves it without a result, unless `askBeforeLeaving` keeps it. */
  async leave(): Promise<void> {
    await this.element.dismiss();
  }

  /** Asked when the close button, a tap beside it, a swipe or "back" would leave it, such as with unsaved work. */
  askBeforeLeaving(mayLeave: () => boolean | Promise<boolean>): void {
    if (!('canDismiss' in this.element)) return;
    this.element.canDismiss = async (_result: unknown, role?: string) => role === DONE || mayLeave();
  }

  /** What a screen reader calls it. */
  name(text: string): void {
    const dialog = this.element.shadowRoot?.querySelector('[role=dialog]') ?? this.element;
    dialog.ariaLabel = text;
  }
}
