const RETRY_MS = 1_000;

/** Says what changed in the local cloud, over one connection for the whole page. */
export class LocalCloudEvents {
  private readonly listeners = new Map<string, Set<() => void>>();
  private source?: EventSource;

  /** Calls back when `topic` changed: ask again then. */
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
      // The browser connects again by itself, but not after a refusal such as a gateway's 502.
      if (source.readyState === EventSource.CLOSED) setTimeout(() => (this.source = this.open()), RETRY_MS);
    };
    // Whatever changed before, or during an interruption, was announced to nobody.
    source.onopen = () => this.listeners.forEach((topic) => topic.forEach((tell) => tell()));
    return source;
  }
}
