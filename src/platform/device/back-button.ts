export abstract class BackButton {
  /**
   * Registers a handler for the Back button. Returns a function that removes the handler. If there are several
   * handlers, only the one with the highest priority runs.
   */
  abstract onPress(priority: number, handler: () => void): () => void;
}

/**
 * The priority of the Back button handler that leaves the page. This is the lowest priority, because the Back button
 * first has to close what is open on the page, such as the side menu.
 */
export const LEAVE_PAGE_PRIORITY = 10;
/**
 * The priority of Ionic's own Back button handler, which closes the topmost dialog. `OverlayService` already does that,
 * so `goBackWithinPage` only runs handlers with a lower priority than this.
 */
const CLOSE_DIALOG_PRIORITY = 100;

type Dialog = HTMLElement & { dismiss(): Promise<boolean> };

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Handles the browser's Back button while no dialog is open. Does what the device's Back button would do within the
 * page, such as closing the side menu. Returns `false` if there was nothing to do, so that the browser can leave the
 * page.
 */
export function goBackWithinPage(): boolean {
  let step: { readonly priority: number; readonly handler?: () => void } = { priority: LEAVE_PAGE_PRIORITY };
  const register = (priority: number, handler: () => void) => {
    if (priority > step.priority && priority < CLOSE_DIALOG_PRIORITY) step = { priority, handler };
  };
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  step.handler?.();
  // Return `true` to stop the browser from leaving the page. This is necessary if a handler has dealt with the Back
  // button, and also while a side menu is still opening, because Ionic can't close the menu yet.
  return step.handler !== undefined || document.querySelector('ion-menu.show-menu') !== null;
}

/**
 * Handles the device's Back button. Each press triggers only one action, the first in this list that is possible:
 * - Ionic closes an open menu, or a dialog that the user can also close with a tap outside it.
 * - This class closes any other dialog. If an alert is open, the press does nothing: the user has to answer the alert.
 * - This class calls the handler that was passed to `onPress`.
 */
export class IonicBackButton extends BackButton {
  onPress(priority: number, handler: () => void): () => void {
    const goBack = () => {
      if (!closeTopDialog()) handler();
    };
    const offer = (event: Event) => (event as BackButtonEvent).detail.register(priority, goBack);
    document.addEventListener('ionBackButton', offer);
    return () => document.removeEventListener('ionBackButton', offer);
  }
}

/**
 * Closes the topmost dialog. An alert stays open, because the user has to answer it. Returns `true` if a dialog or an
 * alert was open.
 */
function closeTopDialog(): boolean {
  const dialogs = document.querySelectorAll<Dialog>('ion-modal, ion-alert');
  const uppermost = Array.from(dialogs).at(-1);
  if (uppermost?.matches('ion-modal')) void uppermost.dismiss();
  return uppermost !== undefined;
}
