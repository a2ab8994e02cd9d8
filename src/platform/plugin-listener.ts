import type { PluginListenerHandle } from '@capacitor/core';

/**
 * Listens to a device plugin that may still be loading. Returns the function that ends it, after which the
 * listener is never called again.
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
