import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ChoiceRowComponent } from '../../components/choice-row-component';
import type { SellingPoint } from '../../products/stock/stock-availability';
import { getPriceBySellType } from '../../products/unit-price';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import { SaleCartService } from '../cart/sale-cart-service';
import { findVariant, listVariants, optionRows } from './product-options';

/**
 * Lets the cashier pick a variant by choosing a value for each option of the product, such as size and colour. Each
 * choice opens the row for the next option.
 */
@Component({
  selector: 'app-variant-picker',
  template: `
    @if (rows().length > 1) {
      <p class="trail">
        @for (row of rows(); track $index) {
          <span [class.active]="$index === latest()"
            ><bdi>{{ row.name }}</bdi> &gt;
          </span>
        }
      </p>
    }
    @for (row of openRows(); track $index) {
      <section>
        <h3>
          <bdi>{{ row.name }}</bdi>
        </h3>
        <app-choice-row
          look="wrapped"
          [label]="row.name"
          [choices]="row.choices"
          [chosen]="values()[$index]"
          (chosenChange)="choose($index, $event)"
        />
      </section>
    }
    @if (isUnavailable()) {
      <p class="field-error" role="alert">{{ 'Variant for this option is not available' | translate }}</p>
    }
  `,
  styleUrl: './variant-picker-component.css',
  imports: [ChoiceRowComponent, TranslatePipe],
})
export class VariantPickerComponent {
  private readonly cart = inject(SaleCartService);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly product = input.required<CatalogProduct>();
  readonly register = input.required<SellingPoint>();
  /**
   * Emits the variant that has the chosen values, such as "red" and "XL", after each tap on a value. Emits `undefined`
   * if there is no such variant, or if the cashier still has to choose a value for another option, such as the size.
   */
  readonly picked = output<ProductVariant | undefined>();

  protected readonly rows = computed(() => optionRows(this.product()));
  private readonly variants = computed(() => listVariants(this.product()));

  /** The chosen values, such as "Red" and "M", in the order of the product's options. */
  protected readonly values = signal<readonly (string | undefined)[]>([]);
  protected readonly latest = signal(0);

  /**
   * The rows of options that are visible so far, for example "Size" and then "Colour". The price depends on the whole
   * combination, so prices only appear in the row of the product's final option.
   */
  protected readonly openRows = computed(() => {
    const rows = this.rows();
    const values = this.values();
    const isOpen = (place: number) => place === 0 || values[place - 1] !== undefined;
    return rows
      .filter((_, place) => isOpen(place))
      .map((row, place) => ({
        name: row.name,
        choices: row.values.map((value) => ({
          value,
          label: value,
          price: place === rows.length - 1 ? this.priceWith(place, value) : undefined,
        })),
      }));
  });

  protected readonly isUnavailable = computed(() => this.isComplete() && !this.find(this.values()));

  protected choose(place: number, value: string): void {
    this.values.set(this.valuesWith(place, value));
    this.latest.set(place);
    this.picked.emit(this.isComplete() ? this.find(this.values()) : undefined);
    afterNextRender(() => this.showNext(place), { injector: this.injector });
  }

  /**
   * Scrolls to the next choice that the cashier has to make, for example from "Size" to "Colour", because it may be off
   * the screen. After the last choice, scrolls to whatever follows this component, such as the list of extras.
   */
  private showNext(place: number): void {
    const next = this.element.querySelectorAll('section')[place + 1] ?? this.element.nextElementSibling;
    next?.scrollIntoView({ behavior: 'smooth' });
  }

  private isComplete(): boolean {
    return this.rows().every((_, place) => this.values()[place] !== undefined);
  }

  private find(values: readonly (string | undefined)[]): ProductVariant | undefined {
    return findVariant(this.variants(), values);
  }

  private valuesWith(place: number, value: string): (string | undefined)[] {
    return this.rows().map((_, other) => (other === place ? value : this.values()[other]));
  }

  private priceWith(place: number, value: string): number | undefined {
    const variant = this.find(this.valuesWith(place, value));
    return variant && getPriceBySellType({ variant }, this.register(), this.cart.priceMode());
  }
}
