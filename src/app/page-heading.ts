import { Service } from '@angular/core';

/**
 * Tells screen readers which page is open. The heading of the page is also the title of the document, and gets the focus
 * when the focused element has disappeared.
 */
@Service()
export class PageHeading {
  /** Notices a new heading on the same page, for example after the user has changed the language. */
  private readonly changes = new MutationObserver(() => this.updateTitle());

  /** Call this whenever a page has opened. */
  announce(): void {
    this.changes.disconnect();
    const place = this.find()?.parentElement;
    if (place) this.changes.observe(place, { characterData: true, childList: true, subtree: true });
    this.updateTitle();
    this.takeLostFocus();
  }

  /**
   * Focuses the heading if the focused element is no longer on the screen, because its page or the side menu has closed.
   * Don't focus a button instead, because the Enter of a barcode scanner would press this button.
   */
  takeLostFocus(): void {
    const focused = document.activeElement;
    if (focused !== document.body && focused?.checkVisibility()) return;
    const heading = this.find();
    if (!heading) return;
    heading.tabIndex = -1;
    heading.focus({ preventScroll: true });
  }

  private updateTitle(): void {
    const heading = this.find()?.textContent.trim();
    if (heading) document.title = `${heading} – Velmo POS`;
  }

  private find(): HTMLElement | null {
    return document.querySelector(
      '#main-content > :not(.ion-page-hidden) :is(h1, [role="heading"][aria-level="1"])',
    );
  }
}
