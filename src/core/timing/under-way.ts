import { signal } from '@angular/core';

/** Work that was begun by a tap, under a name for what was tapped. The same tap again meanwhile doesn't count. */
export class UnderWay {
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
