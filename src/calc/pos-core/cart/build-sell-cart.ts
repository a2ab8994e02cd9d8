import { TrackTypeConstant } from '../../shared-types/product-enums';
import { DiscountTypeConstant } from '../enums/cart-enums';
import { AmountTypeConstant, SaleTypeConstant } from '../enums/common-enums';
import { ProductNotFoundInCart } from '../errors/cart-errors';
import type { PromotionDetails, PromotionGroup } from '../promotion/promotion-types';
import type {
  Cart,
  CartDiscount,
  CartECard,
  CartLineItem,
  CartLineItemExtra,
  CartVariant,
  PriceMode,
  TaxMode,
  TrackDetail,
  ValidationSettings,
} from './cart-types';
import { newCart, noInvoiceDiscount } from './new-cart';
import { sellCartService } from './sell-cart-service';
import { withPromotion } from './with-promotion';

export interface SellCartInput {
  readonly priceMode: PriceMode;
  readonly taxMode: TaxMode;
  readonly validationSettings: ValidationSettings;
  /** The ID of the cart. Without it, the cart gets a new random ID. */
  readonly id?: string;
  /**
   * The discount on the whole invoice as a fraction, such as 0.1 for 10 %. It is taken off the total that remains after
   * the discounts on the lines.
   */
  readonly invoiceDiscount?: number;
  /**
   * The promotions in the cart, if the caller has already chosen them. By default, `buildSellCart` chooses the
   * promotions.
   */
  readonly promotionGroups?: readonly PromotionGroup[];
}

export interface SellCartLine {
  readonly variant: CartVariant;
  readonly quantity: number;
  /**
   * The price of one unit without tax, if the cashier typed a price above the list price. The default is the list
   * price. If the cashier typed a lower price, set `discount` instead.
   */
  readonly price?: number;
  readonly discount?: SellCartLineDiscount;
  /**
   * The promotion for this line. It is used only together with `SellCartInput.promotionGroups`. If `promotionGroups` is
   * missing, `buildSellCart` ignores this field and chooses the promotions itself.
   */
  readonly promotion?: PromotionDetails | null;
  readonly serials?: readonly string[];
  /**
   * The batches that the cashier has chosen, with the number of units from each. By default, the units come from the
   * first batch in `variant.trackDetails`. When the first batch is used up, the next batch follows.
   */
  readonly batches?: readonly TrackDetail[];
  /**
   * The extras that the customer has chosen. `quantity` is per unit of the product. For example, `quantity` is 1 for 2
   * pizzas with 1 extra cheese each.
   */
  readonly extras?: readonly { readonly id: number; readonly quantity: number }[];
  readonly eCards?: readonly CartECard[];
}

/** A discount on a line: either a fraction of its price, or an amount without tax that is taken off each unit. */
export type SellCartLineDiscount = { readonly rate: number } | { readonly unitAmount: number };

/**
 * Builds a whole cart with a single calculation instead of one for each line. Each entry of `lines` becomes one cart
 * line, in the same order. Lines of the same variant aren't merged. If a product is out of stock, its line is still
 * added, and `validationErrors` contains an error.
 */
export function buildSellCart(input: SellCartInput, lines: readonly SellCartLine[]): Cart {
  const { priceMode, taxMode, validationSettings, invoiceDiscount = 0, promotionGroups } = input;
  const empty = newCart(priceMode, taxMode, [], validationSettings);
  const cart: Cart = {
    ...empty,
    id: input.id ?? empty.id,
    discount: { ...noInvoiceDiscount(AmountTypeConstant.Percentage), rate: invoiceDiscount },
    lineItems: lines.map((line) => buildLineItem(line, priceMode)),
  };
  return promotionGroups
    ? sellCartService.calculateCart(cart, (lineItems) => ({
        lineItems: lineItems.map((item, position) => withPromotion(item, lines[position]?.promotion)),
        promotionGroups,
      }))
    : sellCartService.calculateCart(cart);
}

function buildLineItem(line: SellCartLine, priceMode: PriceMode): CartLineItem {
  const { variant, quantity, price, discount } = line;
  const item = sellCartService.mapVariantToLineItem(variant, priceMode, { quantity });
  return {
    ...(price === undefined ? item : withPrice(item, price)),
    promotions: priceMode === SaleTypeConstant.Wholesale ? [] : variant.promotions,
    discounts: discount ? [toProductDiscount(discount)] : [],
    trackDetails: chooseTracks(line),
    extras: chooseExtras(item.extras, line.extras),
    eCards: line.eCards ?? variant.eCards,
  };
}

/**
 * Sets the price of a line, with and without tax. The price with tax must be set before the cart is calculated, because
 * promotions use it to find the cheapest units.
 */
function withPrice(item: CartLineItem, price: number): CartLineItem {
  const priceWithTax = sellCartService.getTaxInclusivePrice(item.tax, price);
  return {
    ...item,
    priceTaxExclusive: { ...item.priceTaxExclusive, base: price },
    priceTaxInclusive: { ...item.priceTaxInclusive, base: priceWithTax },
  };
}

/**
 * Converts the discount into a `CartDiscount`. Calculated amounts, such as `total`, are 0 until the cart is calculated.
 */
function toProductDiscount(discount: SellCartLineDiscount): CartDiscount {
  const given =
    'rate' in discount
      ? { amountType: AmountTypeConstant.Percentage, rate: discount.rate, unitAmount: 0 }
      : { amountType: AmountTypeConstant.Fixed, rate: 0, unitAmount: discount.unitAmount };
  return { name: '', type: DiscountTypeConstant.Product, total: 0, ...given };
}

function chooseTracks({ variant, quantity, serials = [], batches }: SellCartLine): readonly TrackDetail[] {
  if (variant.trackDetails.length === 0) return batches ?? [];
  switch (variant.trackType) {
    case TrackTypeConstant.Batch:
      return (
        batches ??
        sellCartService.getBatchTrackDetails(
          variant.trackDetails,
          sellCartService.countContent(variant, quantity),
        )
      );
    case TrackTypeConstant.Serial:
      return sellCartService.getSerialTrackDetails(variant.trackDetails, serials);
    default:
      return variant.trackDetails;
  }
}

function chooseExtras(
  offered: readonly CartLineItemExtra[],
  chosen: SellCartLine['extras'] = [],
): readonly CartLineItemExtra[] {
  const quantities = new Map(chosen.map(({ id, quantity }) => [id, quantity]));
  for (const id of quantities.keys()) {
    // Throw an error if the variant doesn't offer the extra. Otherwise, the extra would be missing from the cart, and
    // the customer would get it for free.
    if (!offered.some((extra) => extra.id === id)) throw new ProductNotFoundInCart({ id });
  }
  return offered.map((extra) => ({ ...extra, quantity: quantities.get(extra.id) ?? 0 }));
}
