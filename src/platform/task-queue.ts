/** Runs tasks one after the other, in the order in which they were added. */
export class TaskQueue {
  private lastTask: Promise<unknown> = Promise.resolve();

  /** Runs the task when all earlier tasks have ended. Resolves or rejects with the result of the task. */
  add<Result>(task: () => Promise<Result>): Promise<Result> {
    const done = this.lastTask.then(task);
    // Run the next task even if this task fails. The caller still gets the error through `done`.
    this.lastTask = done.catch(() => undefined);
    return done;
  }
}
