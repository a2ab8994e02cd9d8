export abstract class BackButton {
  /**
   * Registers a handler for the Back button. Returns a function that removes the handler. If there are several
   * handlers, only the one with the highest priority runs.
   */
  abstract onPress(priority: number, handler: () => void): () => void;
}

/**
 * The priority for leaving the page. It is the lowest, because the Back button first closes what is open on the page.
 */
export const LEAVE_PAGE_PRIORITY = 10;
/** The priority of Ionic's own Back button handler, which closes the topmost dialog. */
const CLOSE_DIALOG_PRIORITY = 100;

type Dialog = HTMLElement & { dismiss(): Promise<boolean> };

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Does what the Back button can do within the page, such as closing the side menu. Returns `false` if there was nothing
 * to do.
 */
export function goBackWithinPage(): boolean {
  let step: { readonly priority: number; readonly handler?: () => void } = { priority: LEAVE_PAGE_PRIORITY };
  const register = (priority: number, handler: () => void) => {
    // Ignore Ionic's handler for dialogs. It is still registered while a dialog is closing, but does nothing.
    if (priority > step.priority && priority < CLOSE_DIALOG_PRIORITY) step = { priority, handler };
  };
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  step.handler?.();
  // Ionic can't close a side menu that is still opening. Return `true` in this case, too, so that the caller doesn't
  // leave the page.
  return step.handler !== undefined || document.querySelector('ion-menu.show-menu') !== null;
}

/** Handles the device's Back button. If a dialog is open, closes the dialog instead of calling the handler. */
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
