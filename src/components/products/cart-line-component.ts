import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline } from 'ionicons/icons';
import { BadgeComponent } from '../badge-component';
import { AmountComponent } from '../numbers/amount-component';
import type { Tone } from '../tone';
import { ProductPictureComponent } from './product-picture-component';

/** A note about something that lowers the price of a line, such as a promotion or a discount. */
export interface CartLineChip {
  readonly text: string;
  readonly tone?: Tone;
}

/** Something that is sold together with a line, such as extra cheese. */
export interface CartLineExtra {
  readonly name: string;
  readonly quantity?: number;
  readonly amount?: number;
}

/** A line of a cart or an invoice. A tap anywhere on the line opens it. Pass texts that are already translated. */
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
  /** The price of one unit. */
  readonly price = input.required<number>();
  /** The amount that the customer pays for the line. */
  readonly total = input.required<number>();
  /** The amount for the line without its promotion or discount. It is shown crossed out. */
  readonly struckTotal = input<number | null>();
  readonly chips = input<readonly CartLineChip[]>([]);
  readonly extras = input<readonly CartLineExtra[]>([]);
  /** The reason why the line can't be sold, if there is one. */
  readonly error = input<string | null>();

  readonly chosen = output();

  protected readonly icons = { error: alertCircleOutline };
}
