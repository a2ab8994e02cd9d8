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
  /** The cart's id; a new one when absent. */
  readonly id?: string;
  /** The invoice discount as a fraction, 0.1 for 10 %. It comes off after the discounts on lines. */
  readonly invoiceDiscount?: number;
  /** The offers that were granted already, as the lines have them; the cart grants its own when absent. */
  readonly promotionGroups?: readonly PromotionGroup[];
}

/** A line as the cashier sees it; what is absent is as the catalogue has it. */
export interface SellCartLine {
  readonly variant: CartVariant;
  readonly quantity: number;
  /** The line's own price for one unit, without tax, when it was raised above the list price. */
  readonly price?: number;
  readonly discount?: SellCartLineDiscount;
  /** What it was granted; counts with `promotionGroups` only. */
  readonly promotion?: PromotionDetails | null;
  /** Serial numbers already chosen. */
  readonly serials?: readonly string[];
  /** Batches with the units already chosen from each; otherwise they are used up in order. */
  readonly batches?: readonly TrackDetail[];
  /** Extras on each unit of the line. */
  readonly extras?: readonly { readonly id: number; readonly quantity: number }[];
  readonly eCards?: readonly CartECard[];
}

/** What comes off the line's price: a fraction of it, or money off each unit, without tax. */
export type SellCartLineDiscount = { readonly rate: number } | { readonly unitAmount: number };

/**
 * Makes a whole cart with one calculation, however many lines it has: one line for each given, in
 * their order, none merged. Goods that are out of stock are reported in `validationErrors`.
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

/** The promotions compare prices with tax, so both have to be right before the calculation. */
function withPrice(item: CartLineItem, price: number): CartLineItem {
  const priceWithTax = sellCartService.getTaxInclusivePrice(item.tax, price);
  return {
    ...item,
    priceTaxExclusive: { ...item.priceTaxExclusive, base: price },
    priceTaxInclusive: { ...item.priceTaxInclusive, base: priceWithTax },
  };
}

/** The calculation of the cart makes the amounts. */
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
    // An extra left out here would be given away.
    if (!offered.some((extra) => extra.id === id)) throw new ProductNotFoundInCart({ id });
  }
  return offered.map((extra) => ({ ...extra, quantity: quantities.get(extra.id) ?? 0 }));
}
