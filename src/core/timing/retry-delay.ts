/** Waits before a retry. The pause gets longer with each failure in a row, and a new pause replaces the one before. */
export class RetryDelay {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private pauseMs = 0;
  private endedAt = -Infinity;

  constructor(
    private readonly firstMs: number,
    private readonly limitMs: number,
  ) {}

  /** Whether a pause is in progress. */
  get isOn(): boolean {
    return this.timer !== undefined;
  }

  /** Calls `next` after the pause. If another call is still waiting for its pause, that call is cancelled. */
  schedule(next: () => void): void {
    this.cancel();
    // If more time than the longest pause has passed since the last retry, this failure is a new problem. The pauses
    // then start short again.
    const isSameTrouble = performance.now() - this.endedAt < this.limitMs;
    this.pauseMs = isSameTrouble ? Math.min(this.pauseMs * 2, this.limitMs) : this.firstMs;
    this.timer = setTimeout(() => {
      this.timer = undefined;
      this.endedAt = performance.now();
      next();
    }, this.pauseMs);
  }

  /** Resolves at the end of the pause, or never if another pause starts before that. */
  wait(): Promise<void> {
    return new Promise((resolve) => this.schedule(resolve));
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
