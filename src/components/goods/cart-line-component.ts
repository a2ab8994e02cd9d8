import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline } from 'ionicons/icons';
import { BadgeComponent } from '../badge-component';
import { AmountComponent } from '../numbers/amount-component';
import type { Tone } from '../tone';
import { ProductPictureComponent } from './product-picture-component';

/** What lowers the price of a line: a promotion, a discount. */
export interface CartLineChip {
  readonly text: string;
  readonly tone?: Tone;
}

/** What is sold with a line, such as extra cheese. */
export interface CartLineExtra {
  readonly name: string;
  readonly quantity?: number;
  readonly amount?: number;
}

/** A line of a cart or an invoice; a tap anywhere opens it. Its texts come translated. */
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
  /** for one */
  readonly price = input.required<number>();
  /** What the customer pays for the line. */
  readonly total = input.required<number>();
  /** What the line would cost without its promotion or discount. */
  readonly struckTotal = input<number | null>();
  readonly chips = input<readonly CartLineChip[]>([]);
  readonly extras = input<readonly CartLineExtra[]>([]);
  /** Why the line can't be sold as it is. */
  readonly error = input<string | null>();

  readonly chosen = output();

  protected readonly icons = { error: alertCircleOutline };
}
