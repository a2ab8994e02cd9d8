import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline } from 'ionicons/icons';
import { BadgeComponent } from '../badge-component';
import { AmountComponent } from '../numbers/amount-component';
import type { Tone } from '../tone';
import { ProductPictureComponent } from './product-picture-component';

/** A short text on a cart line about a promotion or discount that lowers the price. */
export interface CartLineChip {
  readonly text: string;
  readonly tone?: Tone;
}

/** An extra that the customer has added to a product, such as cheese on a burger. */
export interface CartLineExtra {
  readonly name: string;
  readonly quantity?: number;
  readonly amount?: number;
}

/** A line of the cart. A tap anywhere on it emits `chosen`. All texts have to be translated by the parent component. */
@Component({
  selector: 'app-cart-line',
  templateUrl: './cart-line-component.html',
  styleUrls: ['../tap-area.css', './cart-line-component.css'],
  imports: [AmountComponent, BadgeComponent, IonIcon, ProductPictureComponent],
  host: { '[class.refused]': '!!error()' },
})
export class CartLineComponent {
  readonly name = input.required<string>();
  readonly picture = input<string | null>();
  readonly quantity = input.required<number>();
  /** The price of one unit before any promotion or discount. The shop's settings decide whether it includes tax. */
  readonly price = input.required<number>();
  /**
   * The price of all units after the line's promotion or discount, without extras. The prices of the extras are in
   * `extras`.
   */
  readonly total = input.required<number>();
  /** The price of all units before the line's promotion or discount, shown crossed out. Missing if there is neither. */
  readonly struckTotal = input<number | null>();
  readonly chips = input<readonly CartLineChip[]>([]);
  readonly extras = input<readonly CartLineExtra[]>([]);
  /** The reason why the line can't be sold. Missing if the line can be sold. */
  readonly error = input<string | null>();

  readonly chosen = output();

  protected readonly icons = { error: alertCircleOutline };
}
