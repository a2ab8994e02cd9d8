export abstract class BackButton {
  /**
   * Registers a handler for the Back button. Returns a function that removes the handler. If there are several
   * handlers, only the one with the highest priority runs.
   */
  abstract onPress(priority: number, handler: () => void): () => void;
}

/**
 * The Back button handler with this priority leaves the page. It is only called if no handler with a higher priority is
 * registered, such as the one that closes the side menu.
 */
export const LEAVE_PAGE_PRIORITY = 10;
/**
 * The priority of Ionic's own Back button handler, which closes the topmost dialog. `goBackWithinPage` must not call
 * this handler: Ionic registers it even while the dialog is already closing, and the user's press on the button would
 * then have no effect.
 */
const CLOSE_DIALOG_PRIORITY = 100;

type Dialog = HTMLElement & { dismiss(): Promise<boolean> };

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Does what the device's Back button would do on this page, such as closing the side menu or the search. Call this only
 * if no dialog is open. Returns `false` if there was nothing to close, so that the caller can leave the page.
 */
export function goBackWithinPage(): boolean {
  let step: { readonly priority: number; readonly handler?: () => void } = { priority: LEAVE_PAGE_PRIORITY };
  const register = (priority: number, handler: () => void) => {
    if (priority > step.priority && priority < CLOSE_DIALOG_PRIORITY) step = { priority, handler };
  };
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  step.handler?.();
  // Ionic can't close a side menu that is still opening. Return `true` in this case, too, so that the caller doesn't
  // leave the page.
  return step.handler !== undefined || document.querySelector('ion-menu.show-menu') !== null;
}

/**
 * Handles the device's Back button. Each press triggers only one action, the first in this list that is possible:
 * - Ionic closes an open menu, or a dialog that the user can also close with a tap outside it.
 * - This class closes any other dialog. An alert stays open, because the user has to answer it.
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
