import type { PluginListenerHandle } from '@capacitor/core';

/**
 * Listens to an event of a device plugin. Returns a function that removes the listener. The returned function also
 * works while the plugin is still being loaded.
 */
export function listenTo<T>(
  register: (listener: (event: T) => void) => Promise<PluginListenerHandle>,
  listener: (event: T) => void,
): () => void {
  let ended = false;
  const handle = register((event) => {
    if (!ended) listener(event);
  });
  return () => {
    ended = true;
    void handle.then((registered) => registered.remove());
  };
}
