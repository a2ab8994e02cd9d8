import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ListRowComponent } from '../list-row-component';
import { AmountComponent } from '../numbers/amount-component';
import { ProductPictureComponent } from './product-picture-component';

/** A product in the search results. A tap anywhere on the row adds the product to the cart. */
@Component({
  selector: 'app-product-row',
  template: `
    <app-list-row [heading]="name()" (chosen)="addToCart.emit()">
      <app-product-picture start [address]="picture()" />
      <app-amount size="sm" [value]="price() ?? 0" [struck]="!!promotionValue()" />
      @if (promotionValue(); as offer) {
        <app-amount class="offer" size="sm" [value]="offer" />
      }
      <span class="add" end>
        <span>{{ 'Add to cart' | translate }}</span>
        @if (isBusy()) {
          <ion-spinner class="busy" name="crescent" />
        }
      </span>
    </app-list-row>
  `,
  styleUrl: './busy.css',
  styles: `
    :host {
      display: block;
    }
    app-amount {
      display: block;
    }
    .offer {
      font-weight: 600;
    }
    .add {
      display: grid;
      place-items: center;
      color: var(--till-accent);
      font-size: var(--till-text-sm);
      font-weight: 600;
    }
    .add > * {
      grid-area: 1 / 1;
    }
    .busy {
      inline-size: 100%;
      background: var(--till-surface);
    }
  `,
  imports: [AmountComponent, IonSpinner, ListRowComponent, ProductPictureComponent, TranslatePipe],
})
export class ProductRowComponent {
  readonly name = input.required<string>();
  readonly picture = input<string | null>();
  readonly price = input<number | null>();
  /** The reduced price during a promotion. Missing or 0 if the product has no promotion. */
  readonly promotionValue = input<number | null>();
  /** Whether the product is being added to the cart. The row then shows a spinner. */
  readonly isBusy = input(false, { transform: booleanAttribute });

  readonly addToCart = output();
}
