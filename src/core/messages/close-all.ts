interface Overlays {
  getTop(): Promise<{ dismiss(): Promise<boolean> } | undefined>;
}

/** Closes all open overlays of one kind, such as all alerts. */
export async function closeAll(overlays: Overlays): Promise<void> {
  while (await (await overlays.getTop())?.dismiss());
}
