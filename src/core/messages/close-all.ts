interface Overlays {
  getTop(): Promise<{ dismiss(): Promise<boolean> } | undefined>;
}

/**
 * Closes all open overlays of one kind, such as all alerts, beginning with the topmost. The code that opened an overlay
 * gets no result, as if the user had tapped outside the overlay.
 */
export async function closeAll(overlays: Overlays): Promise<void> {
  while (await (await overlays.getTop())?.dismiss());
}
