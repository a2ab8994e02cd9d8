import { DOCUMENT, inject, Service } from '@angular/core';

/** The side menu comes a moment after the first page. Who taps its button before that gets it then. */
@Service()
export class EarlyMenuTap {
  private readonly page = inject(DOCUMENT);
  private isWaiting = false;

  tapped(): void {
    this.isWaiting = !this.page.querySelector('ion-menu');
  }

  /** Whether somebody has tapped; told once. */
  take(): boolean {
    const { isWaiting } = this;
    this.isWaiting = false;
    return isWaiting;
  }
}
