/** The Back button of the device. */
export abstract class BackButton {
  /**
   * Registers a handler for the Back button, and returns a function that removes it. If there are several handlers,
   * only the one with the highest priority runs.
   */
  abstract onPress(priority: number, handler: () => void): () => void;
}

/** The priority of the handler that leaves the page. Handlers with a higher one go back within the page. */
export const LEAVE_PAGE_PRIORITY = 10;
/** The priority with which Ionic closes dialogs. It also offers this for a dialog that is already closing. */
const CLOSE_DIALOG_PRIORITY = 100;

type Dialog = HTMLElement & { dismiss(): Promise<boolean> };

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Goes back within the page, as the hardware back button does: closes the side menu, for example, or the search. Ignores
 * dialogs. Returns `false` if only leaving the page is left to do.
 */
export function goBackWithinPage(): boolean {
  let step: { readonly priority: number; readonly handler?: () => void } = { priority: LEAVE_PAGE_PRIORITY };
  const register = (priority: number, handler: () => void) => {
    if (priority > step.priority && priority < CLOSE_DIALOG_PRIORITY) step = { priority, handler };
  };
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  step.handler?.();
  // Ionic can't close a side menu that is still opening. Ignore the button then, instead of leaving the page.
  return step.handler !== undefined || document.querySelector('ion-menu.show-menu') !== null;
}

/**
 * Uses Ionic's own events for the Back button. Ionic itself closes menus, and all dialogs that the user can also close
 * with a tap outside of them. It does so with a priority of 99 or more. All other dialogs are closed by this class,
 * before it runs the handler of the page.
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
 * Closes the topmost dialog, as its own close button does. An alert stays open, because the user has to answer it.
 * Returns `true` if a dialog or an alert was open.
 */
function closeTopDialog(): boolean {
  const dialogs = document.querySelectorAll<Dialog>('ion-modal, ion-alert');
  const uppermost = Array.from(dialogs).at(-1);
  if (uppermost?.matches('ion-modal')) void uppermost.dismiss();
  return uppermost !== undefined;
}
