/** Runs tasks one after the other, in the order in which they were added. */
export class TaskQueue {
  private lastTask: Promise<unknown> = Promise.resolve();

  /** Runs the task when all earlier ones have ended. Resolves or rejects with the result of the task. */
  add<Result>(task: () => Promise<Result>): Promise<Result> {
    const done = this.lastTask.then(task);
    // A failed task must not stop the next one. The caller still gets the error through `done`.
    this.lastTask = done.catch(() => undefined);
    return done;
  }
}
