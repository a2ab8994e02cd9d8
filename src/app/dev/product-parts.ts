/*
 * Holds the sample values that the template feeds to the components for amounts, products and
 * totals. Most of them are fixed and chosen for their extremes, such as long names, large numbers
 * and missing fields. Only the signals at the end can change while the page is open.
 */
import { Component, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { BadgeComponent } from '../../components/badge-component';
import { ListRowComponent } from '../../components/list-row-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';
import { CartLineComponent } from '../../components/products/cart-line-component';
import { ProductRowComponent } from '../../components/products/product-row-component';
import { ProductTileComponent } from '../../components/products/product-tile-component';
import { SubCategoryCardComponent } from '../../components/products/sub-category-card-component';
import { SummaryPayFooterComponent } from '../../components/products/summary-pay-footer-component';
import { type TotalsRow, TotalsComponent } from '../../components/products/totals-component';

/**
 * Shows amounts, fields, tiles, cart lines and totals without the rest of the app, so that developers can check them.
 */
@Component({
  selector: 'app-product-parts',
  templateUrl: './product-parts.html',
  styleUrl: './product-parts.css',
  imports: [
    AmountComponent,
    AmountFieldComponent,
    BadgeComponent,
    CartLineComponent,
    IonButton,
    ListRowComponent,
    ProductRowComponent,
    ProductTileComponent,
    QuantityStepperComponent,
    SubCategoryCardComponent,
    SummaryPayFooterComponent,
    TotalsComponent,
  ],
})
export class ProductParts {
  /**
   * The values cover zero, a fraction, a negative number and one with more than two decimals, so
   * that signs, grouping and rounding can be seen.
   */
  readonly amounts = [0, 12.5, -1234.5, 1234567.891];
  /**
   * Without "as const" the entries would be plain strings, too wide for an input that takes only
   * certain words.
   */
  readonly sizes = ['sm', 'md', 'lg'] as const;
  readonly tones = ['neutral', 'accent', 'success', 'warning', 'danger'] as const;
  readonly longName =
    'Extra virgin olive oil, cold pressed, from hand-picked olives of the northern hills, 750 ml';
  /**
   * This name runs from right to left and has Arabic digits, so it tests direction as well as
   * length.
   */
  readonly longArabicName =
    'زيت زيتون بكر ممتاز معصور على البارد من زيتون مقطوف باليد من التلال الشمالية ٧٥٠ مل';
  readonly picture = 'assets/images/velmo_logo_login.svg';

  readonly singleUnits = [{ quantityCount: 3, rateCount: 1, isPack: false }];
  /**
   * This list builds on singleUnits and must stay below it.
   */
  readonly unitsAndPacks = [...this.singleUnits, { quantityCount: 12, rateCount: 6, isPack: true }];
  readonly chips = [{ text: 'Ramadan: two for the price of one and a half' }, { text: '-10%' }];
  /**
   * The second extra has neither quantity nor amount, which shows how a line looks without them.
   */
  readonly extras = [{ name: 'Extra cheese', quantity: 2, amount: 3 }, { name: 'بدون بصل' }];
  /**
   * The figures add up: 1234567.8 - 1234.5 + 0 = 1233333.3. Change them together to keep the
   * sample believable.
   */
  readonly rows: readonly TotalsRow[] = [
    { label: 'Subtotal', amount: 1234567.8 },
    { label: 'Discount on everything that was bought before noon', amount: -1234.5, tone: 'success' },
    { label: 'VAT 15%', amount: 0, tone: 'neutral' },
    { label: 'Total', amount: 1233333.3 },
  ];

  /**
   * The type allows null next to 0, so an empty field can be told from one that holds zero.
   */
  readonly amount = signal<number | null>(0);
  readonly quantity = signal<number | null>(1);
  readonly last = signal('');
}
