/**
 * Waits before a retry. If the retry fails as well, the next pause is twice as long, up to a limit. Starting a new
 * pause cancels the previous one.
 */
export class RetryDelay {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private pauseMs = 0;
  private endedAt = -Infinity;

  constructor(
    private readonly firstMs: number,
    private readonly limitMs: number,
  ) {}

  /** Whether a retry is scheduled. */
  get isOn(): boolean {
    return this.timer !== undefined;
  }

  /**
   * Calls `next` after a delay, which gets longer with each failure. If an earlier `next` is still waiting, it is
   * cancelled.
   */
  schedule(next: () => void): void {
    this.cancel();
    // If the last retry was long ago, this failure is probably a new problem. In this case, begin with the shortest
    // pause again.
    const isSameTrouble = performance.now() - this.endedAt < this.limitMs;
    this.pauseMs = isSameTrouble ? Math.min(this.pauseMs * 2, this.limitMs) : this.firstMs;
    this.timer = setTimeout(() => {
      this.timer = undefined;
      this.endedAt = performance.now();
      next();
    }, this.pauseMs);
  }

  /** Starts a pause, and resolves when it ends. If another pause starts in the meantime, the promise never resolves. */
  wait(): Promise<void> {
    return new Promise((resolve) => this.schedule(resolve));
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
