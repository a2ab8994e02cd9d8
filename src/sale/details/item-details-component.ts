import { Component, computed, inject, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, of, switchMap } from 'rxjs';
import { isTablet } from '../../components/page/is-tablet';
import { VariantType } from '../../core/app-constants';
import { formatAmount } from '../../core/money/money-helpers';
import {
  findStockRow,
  getCompositeAvailableQuantity,
  type SellingPoint,
} from '../../products/stock/stock-availability';
import type { ProductVariant } from '../../products/variant-types';
import type { CartRules } from '../cart/sale-cart';
import { type VariantLocationStock, VariantStockService } from './variant-stock-service';

/** The maximum number of locations to show. The cashier wouldn't read a longer list. */
const MAX_LOCATIONS = 100;
const NOTHING = '-';

/**
 * Shows the details of a product, and its stock and prices at each location. This data comes from the back end, so
 * pages only show this component while the device is online.
 */
@Component({
  selector: 'app-item-details',
  templateUrl: './item-details-component.html',
  styleUrls: ['../../components/folding.css', './item-details-component.css'],
  imports: [TranslatePipe],
})
export class ItemDetailsComponent {
  private readonly stock = inject(VariantStockService);

  readonly variant = input.required<ProductVariant>();
  readonly rules = input.required<Pick<CartRules, 'taxes' | 'register'>>();

  protected readonly isTablet = isTablet();
  private readonly isComposite = computed(() => this.variant().type === VariantType.Composite);
  protected readonly quantityLabel = computed(() => (this.isComposite() ? 'Max to sell' : 'Available Qty'));

  /**
   * The details from the back end. `undefined` until they are loaded, and also if the request fails. There is no error
   * message, because the cashier can't do anything about the failure.
   */
  private readonly details = toSignal(
    toObservable(this.variant).pipe(
      switchMap(({ id }) =>
        this.stock.getVariantStockLocation({
          variantId: id,
          locationId: this.rules().register.stockLocationId,
          limit: MAX_LOCATIONS,
        }),
      ),
      catchError(() => of(undefined)),
    ),
  );

  protected readonly facts = computed(() => {
    const { barCode, categoryName, brandName, type } = this.details() ?? {};
    return [
      { label: 'Barcode', value: barCode || NOTHING },
      { label: 'Category', value: categoryName || NOTHING },
      { label: 'Brand', value: brandName || NOTHING },
      { label: 'Product type', value: type || NOTHING },
    ];
  });
  protected readonly locations = computed(() =>
    (this.details()?.locations ?? []).map((location) => ({
      id: location.id,
      name: location.name || NOTHING,
      quantity: this.getMaxtosellorQuantity(location),
      retailPrice: priceOf(location.retailPrice),
      wholesalePrice: priceOf(location.wholesalePrice || null),
      taxType: this.rules().taxes.find(({ id }) => id === location.taxId)?.name ?? NOTHING,
    })),
  );

  /**
   * Returns the quantity to show for a location. For most products, this is the quantity from the back end. For a
   * composite product, it is the number of units that can be made from the parts in stock at this location.
   */
  private getMaxtosellorQuantity({ id, quantity }: VariantLocationStock): number | string {
    const variant = this.variant();
    if (this.isComposite() && !variant.Product) return NOTHING;
    const location = { stockLocationId: id };
    if (!this.isComposite() || !knowsPartsAt(location, variant)) return quantity ?? NOTHING;
    const makeable = getCompositeAvailableQuantity(location, variant);
    return makeable === Infinity ? '∞' : makeable;
  }
}

function knowsPartsAt(location: SellingPoint, { Product: product }: ProductVariant): boolean {
  const parts = product?.VariantToComposites?.flatMap(({ ProductVariant: part }) => part ?? []) ?? [];
  const counted = parts.filter(({ manageStockLevel }) => manageStockLevel);
  return counted.length === 0 || counted.some((part) => findStockRow(location, part));
}

function priceOf(price: number | null | undefined): string {
  return price === null || price === undefined ? NOTHING : formatAmount(price);
}
