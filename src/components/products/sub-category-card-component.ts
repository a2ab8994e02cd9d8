import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { albumsOutline } from 'ionicons/icons';

/**
 * A tile for a subcategory, shown among the tiles for products. It has no output for taps, so the parent component
 * listens for the `click` event.
 */
@Component({
  selector: 'app-sub-category-card',
  template: `
    <button type="button" class="tap-area">
      <span class="name" dir="auto">{{ data()?.name }}</span>
      <span class="kind">
        <ion-icon [icon]="icons.subCategory" aria-hidden="true" /> {{ 'Subcategory' | translate }}
      </span>
    </button>
  `,
  styleUrls: ['../tap-area.css', './tile.css', './sub-category-card-component.css'],
  imports: [IonIcon, TranslatePipe],
})
export class SubCategoryCardComponent {
  readonly data = input<{ readonly name?: string | null } | null>();

  protected readonly icons = { subCategory: albumsOutline };
}
