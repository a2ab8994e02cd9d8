/*
 * Lists the categories it is given as buttons and hands the tapped one back through the overlay's
 * `close`. `CategoryBarComponent` opens it and waits for that result, then opens the category in
 * the browser.
 */
import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { UsageEvents } from '../../core/session/usage-events';
import type { LayoutCategory } from '../../registers/register-types';

/** A sheet with all categories of the category bar. A tap on a category closes the sheet and returns the category. */
@Component({
  selector: 'app-category-list',
  template: `
    <app-overlay-frame [heading]="'Choose category' | translate">
      <app-offline-mode />
      <div class="categories">
        @for (category of categories(); track category.id) {
          <button
            type="button"
            [attr.aria-pressed]="category.id === selected()?.id"
            (click)="overlay.close(category)"
          >
            <span dir="auto">{{ category.name && (category.name | translate) }}</span>
          </button>
        }
      </div>
    </app-overlay-frame>
  `,
  styleUrl: './category-list-component.css',
  imports: [OfflineModeComponent, OverlayFrameComponent, TranslatePipe],
})
export class CategoryListComponent {
  /**
   * The type argument is what `close` hands to the opener, so it has to match what the category
   * bar expects.
   */
  readonly overlay = inject<OverlayRef<LayoutCategory>>(OverlayRef);

  readonly categories = input.required<readonly LayoutCategory[]>();
  /**
   * The top-level category, even while a subcategory is open: in "Drinks > Tea", Drinks is marked
   * as pressed. If undefined, no button is marked. Tapping the marked one returns it too, and the
   * bar then leaves everything as it is.
   */
  readonly selected = input<LayoutCategory>();

  constructor() {
    inject(UsageEvents).showScreen('CategoryList');
  }
}
