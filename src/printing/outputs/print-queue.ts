import { Service } from '@angular/core';

interface Turn {
  readonly begin: () => void;
  readonly isLowPriority: boolean;
}

/**
 * Runs jobs that use the same connection, for example the same network printer, one after the other. Jobs for different
 * connections run at the same time. If a job fails, the next one still runs.
 */
@Service()
export class PrintQueue {
  /** The jobs that are waiting for each connection. A connection that isn't in this map is free. */
  private readonly waiting = new Map<string, Turn[]>();

  /**
   * Runs the job when the connection is free, and returns the job's result. If several jobs are waiting for the same
   * connection, those with low priority run last.
   */
  async add<Result>(connection: string, job: () => Promise<Result>, isLowPriority = false): Promise<Result> {
    await new Promise<void>((begin) => this.enqueue(connection, { begin, isLowPriority }));
    try {
      return await job();
    } finally {
      this.startNext(connection);
    }
  }

  private enqueue(connection: string, turn: Turn): void {
    const line = this.waiting.get(connection);
    if (line) {
      line.push(turn);
      return;
    }
    this.waiting.set(connection, [turn]);
    // Don't start the first job at once: other jobs may be added at the same moment, and a job with low priority must
    // not start before them.
    queueMicrotask(() => this.startNext(connection));
  }

  private startNext(connection: string): void {
    const line = this.waiting.get(connection) ?? [];
    const next = line.find(({ isLowPriority }) => !isLowPriority) ?? line[0];
    if (!next) {
      this.waiting.delete(connection);
      return;
    }
    line.splice(line.indexOf(next), 1);
    next.begin();
  }
}
