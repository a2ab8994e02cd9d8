/** Waits before trying something again: longer after every failure in a row, one wait at a time. */
export class GrowingPause {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private pauseMs = 0;
  private endedAt = -Infinity;

  constructor(
    private readonly firstMs: number,
    private readonly limitMs: number,
  ) {}

  /** Something waits for its end. */
  get isOn(): boolean {
    return this.timer !== undefined;
  }

  /** Calls `next` after the pause, in place of whatever still waited. */
  before(next: () => void): void {
    this.cancel();
    // What went well for longer than the longest pause fails for a new reason.
    const isSameTrouble = performance.now() - this.endedAt < this.limitMs;
    this.pauseMs = isSameTrouble ? Math.min(this.pauseMs * 2, this.limitMs) : this.firstMs;
    this.timer = setTimeout(() => {
      this.timer = undefined;
      this.endedAt = performance.now();
      next();
    }, this.pauseMs);
  }

  /** Ends with the pause; never, when another begins before. */
  over(): Promise<void> {
    return new Promise((resolve) => this.before(resolve));
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
