import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { UsageEvents } from '../../core/session/usage-events';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import type { LayoutCategory } from '../../registers/register-types';

/** A list of all categories in the category bar. Closes with the category that the cashier taps. */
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
  readonly overlay = inject<OverlayRef<LayoutCategory>>(OverlayRef);

  readonly categories = input.required<readonly LayoutCategory[]>();
  readonly selected = input<LayoutCategory>();

  constructor() {
    inject(UsageEvents).showScreen('CategoryList');
  }
}
