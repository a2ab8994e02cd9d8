import { Service } from '@angular/core';

interface Turn {
  readonly begin: () => void;
  readonly isPatient: boolean;
}

/**
 * Lets every printer do one job after the other. Printers work side by side, except those that share a
 * connection. A job that fails doesn't hold up the next one.
 */
@Service()
export class PrintQueue {
  /** Who waits for each connection in use. */
  private readonly lines = new Map<string, Turn[]>();

  /** Settles with the job. A patient one lets all others go first. */
  async add<Result>(connection: string, job: () => Promise<Result>, isPatient = false): Promise<Result> {
    await new Promise<void>((begin) => this.lineUp(connection, { begin, isPatient }));
    try {
      return await job();
    } finally {
      this.callNext(connection);
    }
  }

  private lineUp(connection: string, turn: Turn): void {
    const line = this.lines.get(connection);
    if (line) {
      line.push(turn);
      return;
    }
    this.lines.set(connection, [turn]);
    // Of all that come in the same moment a patient one isn't the first.
    queueMicrotask(() => this.callNext(connection));
  }

  private callNext(connection: string): void {
    const line = this.lines.get(connection) ?? [];
    const next = line.find(({ isPatient }) => !isPatient) ?? line[0];
    if (!next) {
      this.lines.delete(connection);
      return;
    }
    line.splice(line.indexOf(next), 1);
    next.begin();
  }
}
