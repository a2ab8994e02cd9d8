interface Overlays {
  getTop(): Promise<{ dismiss(): Promise<boolean> } | undefined>;
}

/**
 * Closes every overlay of a kind, the topmost first. Whoever opened one gets no result, as after a tap
 * beside it, and changes nothing.
 */
export async function closeAll(overlays: Overlays): Promise<void> {
  while (await (await overlays.getTop())?.dismiss());
}
