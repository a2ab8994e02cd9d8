import { Hono } from 'hono';
import { streamSSE } from 'hono/streaming';

const heartbeatMs = 15_000;

/**
 * Tells all open browser tabs of the app which kind of data has changed, such as "flags" for the feature flags. The
 * message doesn't contain the new data, because not every user may see it. Each tab requests the data itself.
 */
export class Announcements {
  private readonly listeners = new Set<(topic: string) => void>();

  announce(topic: string): void {
    for (const listener of this.listeners) listener(topic);
  }

  listen(listener: (topic: string) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }
}

export function eventRoutes(announcements: Announcements): Hono {
  const routes = new Hono();
  routes.get('/', (c) => {
    c.header('Cache-Control', 'no-store');
    return streamSSE(c, async (stream) => {
      const stopListening = announcements.listen((topic) => void stream.writeSSE({ data: topic }));
      const heartbeat = setInterval(() => void stream.write(': still here\n\n'), heartbeatMs);
      await stream.write(': connected\n\n');
      await new Promise<void>((resolve) => stream.onAbort(resolve));
      clearInterval(heartbeat);
      stopListening();
    });
  });
  return routes;
}
