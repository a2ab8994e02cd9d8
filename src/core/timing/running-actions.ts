import { signal } from '@angular/core';

/**
 * Keeps track of the actions that are in progress, by name. Starting an action again while it is still running has no
 * effect.
 */
export class RunningActions {
  private readonly names = signal<readonly string[]>([]);

  has(name: string): boolean {
    return this.names().includes(name);
  }

  async run(name: string, work: () => Promise<void>): Promise<void> {
    if (this.has(name)) return;
    this.names.update((names) => [...names, name]);
    try {
      await work();
    } finally {
      this.names.update((names) => names.filter((other) => other !== name));
    }
  }
}
