/**
 * Waits before a retry. Each failure in a row doubles the pause, up to a limit. Only one pause is in progress at a
 * time: a new one replaces the old one.
 */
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

  /**
   * Calls `next` after the pause. If an earlier call of this method is still waiting for its pause, that call is
   * cancelled.
   */
  schedule(next: () => void): void {
    this.cancel();
    // If the last retry was longer ago than the longest pause, this failure is a new problem, so begin with the
    // shortest pause again.
    const isSameTrouble = performance.now() - this.endedAt < this.limitMs;
    this.pauseMs = isSameTrouble ? Math.min(this.pauseMs * 2, this.limitMs) : this.firstMs;
    this.timer = setTimeout(() => {
      this.timer = undefined;
      this.endedAt = performance.now();
      next();
    }, this.pauseMs);
  }

  /** Resolves at the end of the pause. Never resolves if another pause starts before that. */
  wait(): Promise<void> {
    return new Promise((resolve) => this.schedule(resolve));
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
