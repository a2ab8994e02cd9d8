import { booleanAttribute, Component, computed, input, linkedSignal, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { CountedPipe } from '../../core/text/counted';
import { AmountComponent } from '../numbers/amount-component';

/** How much of a product is already in the cart. Single units and packs have separate counters. */
export interface TileCounter {
  readonly quantityCount: number;
  /** The number of units in one pack, or 1 for single units. */
  readonly rateCount: number;
  readonly isPack: boolean;
}

/**
 * A product tile. A tap adds the product to the cart, unless the user taps a button inside the tile, such as "Packs".
 */
@Component({
  selector: 'app-product-tile',
  templateUrl: './product-tile-component.html',
  styleUrls: ['../tap-area.css', './busy.css', './tile.css', './product-tile-component.css'],
  imports: [AmountComponent, CountedPipe, IonSpinner, TranslatePipe],
  host: { '[class.tablet]': 'isTablet()', '[class.dark]': '!isTablet() || shownPicture()' },
})
export class ProductTileComponent {
  readonly name = input.required<string>();
  readonly picture = input<string | null>();
  /** The price. Missing if the product has variants with prices of their own. */
  readonly price = input<number | null>();
  /** The reduced price during a promotion. Missing or 0 if the product has no promotion. */
  readonly promotionValue = input<number | null>();
  readonly counters = input<readonly TileCounter[]>([]);
  readonly variantCount = input(0);
  readonly isWeightedScale = input(false, { transform: booleanAttribute });
  readonly isTablet = input(false, { transform: booleanAttribute });
  /** Whether the product is being added to the cart. The tile then shows a spinner. */
  readonly isBusy = input(false, { transform: booleanAttribute });

  readonly chosen = output();

  protected readonly noBreakSpace = '\u00a0';
  protected readonly failed = linkedSignal({ source: this.picture, computation: () => false });
  protected readonly shownPicture = computed(() => (this.failed() ? null : this.picture()));

  /**
   * Whether the tile shows pack sizes, such as "2 X 6" for two six-packs. It shows them as soon as the cart contains a
   * pack of this product. The tile then has a counter for packs, either alone or next to the counter for single units.
   */
  protected readonly showsRates = computed(() => this.counters().length > 1 || !!this.counters()[0]?.isPack);
}
