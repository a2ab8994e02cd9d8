import type { PluginListenerHandle } from '@capacitor/core';

/**
 * Listens to an event of a device plugin. Returns a function that stops listening. After a call of this function,
 * `listener` gets no more events, even if the plugin is still being loaded.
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
