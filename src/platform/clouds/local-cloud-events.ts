const RETRY_MS = 1_000;

/** Tells listeners when data in the simulated cloud has changed. All listeners share one server connection. */
export class LocalCloudEvents {
  private readonly listeners = new Map<string, Set<() => void>>();
  private source?: EventSource;

  /**
   * Calls `listener` when data in the simulated cloud has changed. `topic` says which data, such as "flags" or "push".
   * The listener has to request the new data itself. Returns a function that removes the listener.
   */
  on(topic: string, listener: () => void): () => void {
    this.source ??= this.open();
    const listeners = this.listeners.get(topic) ?? new Set();
    this.listeners.set(topic, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  private open(): EventSource {
    const source = new EventSource('/cloud/events');
    source.onmessage = ({ data }: MessageEvent<string>) =>
      this.listeners.get(data)?.forEach((tell) => tell());
    source.onerror = () => {
      // The browser reconnects by itself after a lost connection, but not after an error status such as 502.
      if (source.readyState === EventSource.CLOSED) setTimeout(() => (this.source = this.open()), RETRY_MS);
    };
    // Changes that happened before this connection was open, or while it was interrupted, weren't reported. So let all
    // listeners request their data again.
    source.onopen = () => this.listeners.forEach((topic) => topic.forEach((tell) => tell()));
    return source;
  }
}
