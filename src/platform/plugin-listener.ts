import type { PluginListenerHandle } from '@capacitor/core';

/**
 * Listens to the events of a device plugin, which may still be loading. Returns the function that ends this. After that
 * call, the listener gets no more events, even if the plugin is still being loaded.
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
