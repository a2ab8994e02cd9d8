interface Overlays {
  getTop(): Promise<{ dismiss(): Promise<boolean> } | undefined>;
}

/** Closes every overlay of a kind, the topmost first. */
export async function closeAll(overlays: Overlays): Promise<void> {
  while (await (await overlays.getTop())?.dismiss());
}
