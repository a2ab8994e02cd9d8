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
  /** The jobs that are waiting, by connection. A connection without an entry is free. */
  private readonly waiting = new Map<string, Turn[]>();

  /**
   * Runs the job when the connection is free, and resolves or rejects with it. A patient job lets all others in the
   * queue go first.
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
    // Wait until all jobs of this moment are in the queue, so that a patient job doesn't start before the others.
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
