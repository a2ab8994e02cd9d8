interface Overlays {
  getTop(): Promise<{ dismiss(): Promise<boolean> } | undefined>;
}

/**
 * Closes all overlays of one kind, from the topmost down. The code that opened them gets no result, as if the user had
 * tapped outside the overlay.
 */
export async function closeAll(overlays: Overlays): Promise<void> {
  while (await (await overlays.getTop())?.dismiss());
}
