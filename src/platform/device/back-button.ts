/** The device's hardware back button. */
export abstract class BackButton {
  /** Of several handlers only the one with the highest priority runs. */
  abstract onPress(priority: number, handler: () => void): () => void;
}

type Dialog = HTMLElement & { dismiss(): Promise<boolean> };

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Takes part in the screen toolkit's own round for each press, in which menus, and dialogs that a tap beside them
 * closes, have priorities of 99 and more. The others come before the page, too.
 */
export class IonicBackButton extends BackButton {
  onPress(priority: number, handler: () => void): () => void {
    const goBack = () => {
      if (!leaveDialog()) handler();
    };
    const offer = (event: Event) => (event as BackButtonEvent).detail.register(priority, goBack);
    document.addEventListener('ionBackButton', offer);
    return () => document.removeEventListener('ionBackButton', offer);
  }
}

/** As by its close button. A question waits for its answer. */
function leaveDialog(): boolean {
  const dialogs = document.querySelectorAll<Dialog>('ion-modal, ion-alert');
  const uppermost = Array.from(dialogs).at(-1);
  if (uppermost?.matches('ion-modal')) void uppermost.dismiss();
  return uppermost !== undefined;
}
