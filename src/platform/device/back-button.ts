/** The device's hardware back button. */
export abstract class BackButton {
  /** Of several handlers only the one with the highest priority runs. */
  abstract onPress(priority: number, handler: () => void): () => void;
}

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Takes part in the screen toolkit's own round for each press, in which open dialogs and menus have
 * priorities of 99 and more.
 */
export class IonicBackButton extends BackButton {
  onPress(priority: number, handler: () => void): () => void {
    const offer = (event: Event) => (event as BackButtonEvent).detail.register(priority, handler);
    document.addEventListener('ionBackButton', offer);
    return () => document.removeEventListener('ionBackButton', offer);
  }
}
