import { DOCUMENT, inject, Service } from '@angular/core';

/** Remembers a tap on the menu button if the side menu isn't loaded yet, so that the menu can open as soon as it is. */
@Service()
export class EarlyMenuTap {
  private readonly page = inject(DOCUMENT);
  private isWaiting = false;

  tapped(): void {
    this.isWaiting = !this.page.querySelector('ion-menu');
  }

  /** Returns whether the user has tapped the menu button too early, and forgets the tap. */
  consumeTap(): boolean {
    const { isWaiting } = this;
    this.isWaiting = false;
    return isWaiting;
  }
}
