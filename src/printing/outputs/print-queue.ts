import { Service } from '@angular/core';

interface Turn {
  readonly begin: () => void;
  readonly isLowPriority: boolean;
}

/**
 * Runs the print jobs of each connection one after the other. Jobs of different connections run at the same time. A
 * failed job doesn't stop the next one.
 */
@Service()
export class PrintQueue {
  /** The jobs that are waiting for each connection. A connection without an entry is free. */
  private readonly waiting = new Map<string, Turn[]>();

  /**
   * Runs the job when the connection is free, and returns the job's result. A job with low priority has to wait for all
   * other jobs in the queue.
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
