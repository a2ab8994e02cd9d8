import { DOCUMENT, inject, Service } from '@angular/core';

/**
 * Remembers that the user has tapped the menu button before the side menu was loaded. The menu then opens as soon as it
 * is loaded.
 */
@Service()
export class EarlyMenuTap {
  private readonly page = inject(DOCUMENT);
  private isWaiting = false;

  tapped(): void {
    this.isWaiting = !this.page.querySelector('ion-menu');
  }

  /**
   * Returns whether the user tapped the menu button before the menu had loaded, and forgets the tap. The menu calls
   * this once it has loaded, to open itself if necessary.
   */
  consumeTap(): boolean {
    const { isWaiting } = this;
    this.isWaiting = false;
    return isWaiting;
  }
}
