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
    let interrupted = false;
    source.onmessage = ({ data }: MessageEvent<string>) =>
      this.listeners.get(data)?.forEach((tell) => tell());
    source.onerror = () => (interrupted = true);
    source.onopen = () => {
      // Whatever changed during the interruption was announced to nobody.
      if (interrupted) this.listeners.forEach((topic) => topic.forEach((tell) => tell()));
      interrupted = false;
    };
    return source;
  }
}
