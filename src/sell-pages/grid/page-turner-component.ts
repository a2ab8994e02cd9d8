import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowBackOutline, arrowForwardOutline } from 'ionicons/icons';
import { CategoryBrowser } from './category-browser';

/**
 * The maximum number of dots on each side of the current page's dot. The row of dots shows which page of tiles is open.
 */
const DOTS_BESIDE = 3;

/**
 * The buttons for turning pages on a phone. In a subcategory, the button "Back" always opens the parent category, even
 * if the cashier has already turned to a later page.
 */
@Component({
  selector: 'app-page-turner',
  template: `
    <button
      id="previous-page"
      type="button"
      [disabled]="!browser.isInside() && browser.page() === 0"
      [attr.aria-label]="browser.parentName() || 'Back' | translate"
      (click)="browser.isInside() ? browser.leave() : browser.turnTo(browser.page() - 1)"
    >
      <ion-icon [icon]="icons.back" flipRtl aria-hidden="true" />
      <bdi>{{ browser.parentName() | translate }}</bdi>
    </button>
    <span class="dots" aria-hidden="true">
      @for (dot of dots(); track dot.page) {
        <span class="dot" [class.open]="dot.distance === 0" [class.far]="dot.distance >= 2"></span>
      }
    </span>
    <button
      id="next-page"
      type="button"
      [disabled]="browser.page() >= browser.pages().length - 1"
      [attr.aria-label]="'Next' | translate"
      (click)="browser.turnTo(browser.page() + 1)"
    >
      <ion-icon [icon]="icons.next" flipRtl aria-hidden="true" />
    </button>
  `,
  styleUrl: './page-turner-component.css',
  imports: [IonIcon, TranslatePipe],
})
export class PageTurnerComponent {
  protected readonly browser = inject(CategoryBrowser);
  protected readonly icons = { back: arrowBackOutline, next: arrowForwardOutline };

  protected readonly dots = computed(() => {
    const [open, count] = [this.browser.page(), this.browser.pages().length];
    if (count < 2) return [];
    return Array.from({ length: count }, (_, page) => ({ page, distance: Math.abs(page - open) })).filter(
      ({ distance }) => distance <= DOTS_BESIDE,
    );
  });
}
