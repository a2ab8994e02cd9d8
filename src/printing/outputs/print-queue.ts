import { Service } from '@angular/core';

interface Turn {
  readonly begin: () => void;
  readonly isLowPriority: boolean;
}

/** Runs jobs for the same connection one after the other, for example all jobs for the same network printer. */
@Service()
export class PrintQueue {
  /** The jobs that are waiting for each connection. A connection that isn't in this map is free. */
  private readonly waiting = new Map<string, Turn[]>();

  /** Runs the job when the connection is free, and returns the job's result. Jobs with low priority run last. */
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
    // Don't start the first job at once. A job with a higher priority may be added at the same moment.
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
