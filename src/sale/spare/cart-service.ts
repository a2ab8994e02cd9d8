import { computed, Service, signal } from '@angular/core';
import type {
  Cart,
  CartLineItem,
  CartVariant,
  InvoiceVariant,
  LineItemSearch,
  PriceMode,
  TaxMode,
  TrackDetail,
  ValidationSettings,
} from '../../calc/pos-core/cart/cart-types';
import { newCart, noChecks } from '../../calc/pos-core/cart/new-cart';
import { returnCartService } from '../../calc/pos-core/cart/return-cart-service';
import { sellCartService } from '../../calc/pos-core/cart/sell-cart-service';
import type { AmountTypeConstant } from '../../calc/pos-core/enums/common-enums';
import type { Customer } from '../../offline/customers/customer';
import type { CategoryRecord } from '../../products/category-model';
import type { OfflineProductVariant } from '../../products/variant-types';
import { mapVariantToCartVariant } from '../cart/adding/to-cart-variant';
import type { AssignedSalesman } from '../salesman/salesman';

/**
 * An extra for a new cart line, such as cheese on a burger. `quantity` is the number for each unit of the product, such
 * as 2 for a burger with double cheese.
 */
export interface ExtraQuantity {
  readonly findBy: LineItemSearch;
  readonly quantity: number;
}

/** An empty cart with a total of 0. `CartService` reports these values until its caller has started a real cart. */
const nothing = newCart('Retail', 'Exclusive', [], noChecks);

/**
 * Holds a cart in the format of the calculation library (`src/calc/pos-core`), for code that works directly with this
 * library. If the library refuses a change, the cart stays unchanged. The app itself uses `SaleCartService` instead.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
@Service()
export class CartService {
  private readonly cart = signal<Cart | null>(null);
  private readonly shown = computed(() => this.cart() ?? nothing);
  private categories: readonly CategoryRecord[] = [];
  private weightUnit = '';

  readonly lineItemsChange = computed(() => this.shown().lineItems);
  readonly amountSummaryChange = computed(() => this.shown().amountSummary);
  readonly discountSummaryChange = computed(() => this.shown().discountSummary);
  readonly promotionSummaryChange = computed(() => this.shown().promotionSummary);
  readonly invoiceDiscountChange = computed(() => this.shown().discount);
  readonly taxSummaryChange = computed(() => this.shown().taxSummary);
  readonly cartValidationErrors = computed(() => this.shown().validationErrors);
  readonly cartValidations = computed(() => this.shown().validationSettings);
  readonly priceModeChange = computed(() => this.cart()?.priceMode ?? null);
  readonly noteChange = computed(() => this.cart()?.note ?? null);
  readonly salesmanChange = signal<AssignedSalesman | undefined>(undefined);
  readonly customerChange = signal<Customer | undefined>(undefined);

  newCart(
    priceMode: PriceMode,
    taxMode: TaxMode,
    categories: readonly CategoryRecord[],
    weightUnit: string,
    settings: ValidationSettings,
  ): void {
    this.categories = categories;
    this.weightUnit = weightUnit;
    this.begin(newCart(priceMode, taxMode, categories, settings));
  }

  resetCart(overrides?: Partial<Cart>): void {
    this.begin(sellCartService.resetCart(this.getCart(), overrides));
  }

  getCart(): Cart {
    const cart = this.cart();
    if (!cart) throw new Error('No cart has been started.');
    return cart;
  }

  /**
   * Adds a variant to the cart. If the variant has no extras and is already in the cart, raises the quantity of its
   * line. Otherwise, adds a new line at the top of the cart.
   */
  addLineItem(variant: OfflineProductVariant, quantity = 1, serials: readonly string[] = []): void {
    const sold = this.toCartVariant(variant);
    this.cart.set(sellCartService.addSellLineItem(this.getCart(), sold, quantity, serials));
  }

  addLineItemWithExtras(
    variant: OfflineProductVariant,
    quantity = 1,
    extras: readonly ExtraQuantity[] = [],
  ): void {
    const added = sellCartService.addSellLineItem(this.getCart(), this.toCartVariant(variant), quantity);
    this.cart.set(
      extras.reduce(
        (cart, extra) =>
          sellCartService.updateLineItemExtraQuantity(cart, { index: 0 }, extra.findBy, extra.quantity),
        added,
      ),
    );
  }

  addReturnLineItem(sold: InvoiceVariant, quantity = 1, merge = true, lineId?: string): void {
    this.cart.set(returnCartService.addReturnLineItem(this.getCart(), sold, quantity, merge, lineId));
  }

  getMergedLineItems(cart: Cart): CartLineItem[] {
    return returnCartService.getMergedLineItems(cart);
  }

  removeLineItem(search: LineItemSearch): void {
    this.cart.set(sellCartService.removeLineItem(this.getCart(), search));
  }

  updateLineItemQuantity(quantity: number, search: LineItemSearch): void {
    this.cart.set(sellCartService.updateLineItemQuantity(this.getCart(), search, quantity));
  }

  updateLineItemExtraQuantity(search: LineItemSearch, extra: LineItemSearch, quantity: number): void {
    this.cart.set(sellCartService.updateLineItemExtraQuantity(this.getCart(), search, extra, quantity));
  }

  updateSerialNumbersForLineItems(serials: readonly string[], search: LineItemSearch): void {
    this.cart.set(sellCartService.updateSerialNumbersForLineItems(this.getCart(), serials, search));
  }

  /** Sets the discount of a line. For a percentage, `value` is a fraction, such as 0.1 for 10 %. */
  updateLineItemDiscount(value: number, search: LineItemSearch, amountType: AmountTypeConstant): void {
    this.cart.set(sellCartService.updateLineItemDiscount(this.getCart(), value, amountType, search));
  }

  updateLineItemPrice(price: number, search: LineItemSearch): void {
    this.cart.set(sellCartService.updateLineItemPrice(this.getCart(), price, search));
  }

  updatePriceMode(priceMode: PriceMode): void {
    this.cart.set(sellCartService.updatePriceMode(this.getCart(), priceMode));
  }

  /** Sets the discount on the whole cart. For a percentage, `value` is a fraction, such as 0.1 for 10 %. */
  updateInvoiceDiscount(value: number, amountType: AmountTypeConstant): void {
    this.cart.set(sellCartService.updateInvoiceDiscount(this.getCart(), value, amountType));
  }

  updateNote(note: string): void {
    this.cart.set({ ...this.getCart(), note });
  }

  updateSalesman(salesman: AssignedSalesman | undefined): void {
    this.salesmanChange.set(salesman);
  }

  updateCustomer(customer: Customer | undefined): void {
    this.customerChange.set(customer);
  }

  getTaxMode(): TaxMode {
    return this.getCart().taxMode;
  }

  getPriceMode(): PriceMode {
    return this.getCart().priceMode;
  }

  getLineItems(): readonly CartLineItem[] {
    return sellCartService.getLineItems(this.getCart());
  }

  getSerials(search: LineItemSearch): readonly TrackDetail[] {
    return sellCartService.getSerials(this.getCart(), search);
  }

  private begin(cart: Cart): void {
    this.cart.set(cart);
    this.updateSalesman(undefined);
    this.updateCustomer(undefined);
  }

  private toCartVariant(variant: OfflineProductVariant): CartVariant {
    const [row] = variant.productVariantToStockLocations;
    if (!row) throw new Error(`The variant with SKU ${variant.sku} has no stock record for this location.`);
    return mapVariantToCartVariant(variant, row, this.categories, this.weightUnit);
  }
}
