import { Service } from '@angular/core';

/**
 * Lets every printer do one job after the other. Printers work side by side, except those that share a
 * connection. A job that fails doesn't hold up the next one.
 */
@Service()
export class PrintQueue {
  private readonly last = new Map<string, Promise<unknown>>();

  /** Settles with the job. */
  add<Result>(connection: string, job: () => Promise<Result>): Promise<Result> {
    const result = (this.last.get(connection) ?? Promise.resolve()).then(job);
    const settled = result.catch(() => undefined);
    this.last.set(connection, settled);
    void settled.then(() => {
      if (this.last.get(connection) === settled) this.last.delete(connection);
    });
    return result;
  }
}
