import { copyRecord } from '../copy-record';
import { DiscountTypeConstant } from '../enums/cart-enums';
import { AmountTypeConstant } from '../enums/common-enums';
import { promotionEngineService } from '../promotion/promotion-engine-service';
import { promotionService } from '../promotion/promotion-service';
import type { PromotionGroup, PromotionLineItem } from '../promotion/promotion-types';
import { promotionsOfLines } from '../promotion/promotions-of-lines';
import type {
  AmountSummary,
  Cart,
  CartDiscount,
  CartLineItem,
  DiscountSummary,
  TaxSummaryEntry,
} from './cart-types';
import { cartValidationService } from './cart-validation-service';
import { LineCalculationService } from './line-calculation-service';
import { resetCart } from './new-cart';
import { withPromotion } from './with-promotion';

interface CartSummaries {
  readonly amountSummary: AmountSummary;
  readonly discountSummary: DiscountSummary;
  readonly taxSummary: readonly TaxSummaryEntry[];
  readonly promotionSummary: readonly CartDiscount[];
}

type PromoteLineItems = (lines: readonly CartLineItem[]) => Pick<Cart, 'lineItems' | 'promotionGroups'>;

export class CartTotalsService extends LineCalculationService {
  /**
   * Recalculates all amounts of a cart from its prices, quantities and discounts. By default, the promotions of the
   * lines are also chosen again. A caller that has already chosen the promotions passes a `promote` function, which
   * returns the lines with these promotions.
   */
  calculateCart(
    cart: Cart,
    promote: PromoteLineItems = (lines) => this.applyPromotionsToLineItems(lines),
  ): Cart {
    const copy = resetCart(cart, { ...cart, lineItems: [] });
    const promoted = promote(cart.lineItems.map(copyInputs));
    const lineItems = this.calculateLineItems(
      promoted.lineItems.map((line) => this.updateExtrasTotal(line)),
      copy.discount,
      copy.priceMode,
      copy.taxMode,
    );
    const discount = this.calculateDiscount(copy.discount, this.calculateCartSubtotal(lineItems));

    const calculated: Cart = {
      ...copy,
      promotionGroups: promoted.promotionGroups,
      lineItems,
      discount,
      ...this.calculateSummaries(lineItems, discount),
    };
    return { ...calculated, validationErrors: cartValidationService.validateCart(calculated) };
  }

  /** Finds the promotion of each line, and the number of units that the promotion applies to. */
  applyPromotionsToLineItems(lines: readonly CartLineItem[]): {
    lineItems: CartLineItem[];
    promotionGroups: PromotionGroup[];
  } {
    const granted = promotionEngineService.applyPromotionsToLineItems(
      promotionService.getUniqueLineItems(
        lines.map((line, position) => this.mapCartLineItemToPromotionLineItem(line, position)),
      ),
    );
    const promotionsByLine = promotionsOfLines(lines, granted);
    const lineItems = lines.map((line, position) => withPromotion(line, promotionsByLine[position]));
    return { lineItems, promotionGroups: granted.promotionGroups };
  }

  mapCartLineItemToPromotionLineItem(line: CartLineItem, position: number): PromotionLineItem {
    return {
      lineItemId: position,
      categoryIds: line.categoryIds,
      price: line.priceTaxInclusive.base,
      priceExclusive: line.priceTaxExclusive.base,
      promotion: line.promotions[0],
      quantity: line.quantity,
      taxType: 'Exclusive',
      variantId: line.variantId,
    };
  }

  calculateSummaries(lines: readonly CartLineItem[], invoiceDiscount: CartDiscount): CartSummaries {
    const afterInvoiceDiscount = (amount: number): number =>
      this.calculateDiscountedPrice(amount, invoiceDiscount.rate, AmountTypeConstant.Percentage);
    const sumOf = (amounts: readonly number[]): number =>
      amounts.reduce((sum, amount) => this.add(sum, amount), 0);

    const taxSummary = this.sumTaxes(lines).map((tax) => ({
      ...tax,
      total: afterInvoiceDiscount(tax.total),
      taxLines: tax.taxLines.map((taxLine) => ({ ...taxLine, total: afterInvoiceDiscount(taxLine.total) })),
    }));
    const discountSummary = this.sumDiscounts(lines);

    return {
      amountSummary: {
        total: afterInvoiceDiscount(sumOf(lines.map((line) => line.total))),
        subtotal: sumOf(lines.map((line) => line.subtotal)),
        totalTax: sumOf(taxSummary.map((tax) => tax.total)),
        totalDiscounts: discountSummary.Invoice + discountSummary.Product + discountSummary.Promotion,
        totalWithoutTax: afterInvoiceDiscount(sumOf(lines.map((line) => line.totalWithoutTax))),
        subtotalWithTax: sumOf(lines.map((line) => line.subtotalWithTax)),
      },
      discountSummary,
      taxSummary,
      promotionSummary: this.sumPromotions(lines),
    };
  }

  /**
   * Recalculates the price of all extras on one unit of the line. This price must be up to date before the lines are
   * calculated, because it decides how the invoice discount is divided among the lines.
   */
  private updateExtrasTotal(line: CartLineItem): CartLineItem {
    const extrasTotal = line.extras.reduce(
      (sum, extra) => sum + this.multiply(extra.quantity, extra.priceTaxExclusive.base),
      0,
    );
    return { ...line, priceTaxExclusive: { ...line.priceTaxExclusive, extrasTotal } };
  }

  /**
   * Adds up the taxes of all lines. The result has one entry for each tax, in the order in which the taxes first
   * appear.
   */
  private sumTaxes(lines: readonly CartLineItem[]): TaxSummaryEntry[] {
    const entries = new Map<number | undefined, TaxSummaryEntry>();
    for (const { tax, totalWithoutTax } of lines) {
      const entry = entries.get(tax.id);
      entries.set(
        tax.id,
        entry
          ? {
              ...entry,
              total: this.add(entry.total, tax.total),
              taxableAmount: this.add(entry.taxableAmount, totalWithoutTax),
              taxLines: entry.taxLines.map((taxLine, position) => ({
                ...taxLine,
                total: this.add(taxLine.total, tax.taxLines[position]?.total),
              })),
            }
          : {
              total: tax.total,
              id: tax.id,
              name: tax.name,
              rate: tax.rate,
              code: tax.code,
              taxableAmount: totalWithoutTax,
              taxLines: tax.taxLines.map(({ total, id, name, rate, taxId, type }) => ({
                total,
                id,
                name,
                rate,
                taxId,
                type,
              })),
            },
      );
    }
    return [...entries.values()];
  }

  private sumDiscounts(lines: readonly CartLineItem[]): DiscountSummary {
    const summary = { Invoice: 0, Product: 0, Promotion: 0 };
    for (const { type, total } of lines.flatMap((line) => line.discounts)) {
      summary[type] = this.add(summary[type], total);
    }
    return summary;
  }

  /**
   * Adds up the promotion discounts of all lines, with one entry for each promotion. The rate of an entry is its total
   * discount divided by the full price of the discounted units.
   */
  private sumPromotions(lines: readonly CartLineItem[]): CartDiscount[] {
    const entries = new Map<number | undefined, CartDiscount>();
    for (const discount of lines.flatMap((line) => line.discounts)) {
      if (discount.type !== DiscountTypeConstant.Promotion) continue;

      const entry = entries.get(discount.id);
      if (!entry) {
        entries.set(discount.id, { ...discount });
        continue;
      }
      const discountedPrices = this.add(
        this.divideOrZero(entry.total, entry.rate),
        this.divideOrZero(discount.total, discount.rate),
      );
      const total = this.add(entry.total, discount.total);
      entries.set(discount.id, { ...entry, total, rate: this.divideOrZero(total, discountedPrices) });
    }
    return [...entries.values()];
  }
}

/**
 * Copies a line, so that the new cart shares no objects with the old cart. Objects with calculated amounts don't have
 * to be copied, because the calculation replaces them.
 */
function copyInputs(line: CartLineItem): CartLineItem {
  const { quantity, priceTaxExclusive, categoryIds, promotions, trackDetails, composites, packs, eCards } =
    line;
  return {
    ...line,
    ...copyRecord({
      quantity,
      priceTaxExclusive,
      discounts: line.discounts.filter(({ type }) => type === DiscountTypeConstant.Product),
      categoryIds,
      promotions,
      trackDetails,
      composites,
      packs,
      eCards,
    }),
    extras: line.extras.map((extra) => ({
      ...extra,
      ...copyRecord({ quantity: extra.quantity, packs: extra.packs }),
    })),
  };
}
