import { booleanAttribute, Component, computed, input, linkedSignal, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../numbers/amount-component';
import { CountedPipe } from '../../core/text/counted';

/** How much of a product the cart already holds, in single units or in packs. */
export interface TileCounter {
  readonly quantityCount: number;
  /** items per pack; 1 for single units */
  readonly rateCount: number;
  readonly isPack: boolean;
}

/** A product to tap into the cart. A button in its content, such as "Packs", keeps its own tap. */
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
  /** None for a product whose variants have their own. */
  readonly price = input<number | null>();
  /** The price after a promotion; 0 for none. */
  readonly promotionValue = input<number | null>();
  readonly counters = input<readonly TileCounter[]>([]);
  readonly variantCount = input(0);
  readonly isWeightedScale = input(false, { transform: booleanAttribute });
  readonly isTablet = input(false, { transform: booleanAttribute });
  /** It is on its way into the cart. */
  readonly isBusy = input(false, { transform: booleanAttribute });

  readonly chosen = output();

  protected readonly noBreakSpace = '\u00a0';
  protected readonly failed = linkedSignal({ source: this.picture, computation: () => false });
  protected readonly shownPicture = computed(() => (this.failed() ? null : this.picture()));

  /** A number alone means single units; beside packs, each says how many it counts. */
  protected readonly showsRates = computed(() => this.counters().length > 1 || !!this.counters()[0]?.isPack);
}
