import { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import { CommonCalculationService } from '../calculation/common-calculation-service';
import { DiscountTypeConstant, TaxMethodConstant } from '../enums/cart-enums';
import { AmountTypeConstant, SaleTypeConstant } from '../enums/common-enums';
import { isFixedAmount } from '../promotion/is-fixed-amount';
import type { PromotionDetails } from '../promotion/promotion-types';
import type {
  Cart,
  CartDiscount,
  CartLineItem,
  CartLineItemExtra,
  LineItemTax,
  LinePrices,
  PriceMode,
  Tax,
  TaxLine,
  TaxMode,
} from './cart-types';

type CartModes = Pick<Cart, 'priceMode' | 'taxMode'>;

export class LineCalculationService extends CommonCalculationService {
  calculateLineItems(
    lines: readonly CartLineItem[],
    invoiceDiscount: CartDiscount,
    priceMode: PriceMode,
    taxMode: TaxMode = TaxTypeConstant.Exclusive,
  ): CartLineItem[] {
    const cartSubtotal = this.calculateCartSubtotal(lines);
    const modes = { priceMode, taxMode };
    return lines.map((line) => this.calculateLineItem(line, invoiceDiscount, cartSubtotal, modes));
  }

  private calculateLineItem(
    line: CartLineItem,
    invoiceDiscount: CartDiscount,
    cartSubtotal: number,
    modes: CartModes,
  ): CartLineItem {
    const { quantity } = line;
    const { base } = line.priceTaxExclusive;

    const promotions = this.calculatePromotionDiscounts(line, modes);
    const productDiscounts = line.discounts
      .filter((discount) => discount.type === DiscountTypeConstant.Product)
      .map((discount) => this.calculateDiscount(discount, base, quantity));
    const promotionTotal = this.sumOfTotals(promotions);
    const productTotal = this.sumOfTotals(productDiscounts);
    // Each discount is calculated from the base price, and not from the price after the previous discount. For example,
    // a promotion of 60 % and a product discount of 60 % take 120 % off, so the final price is negative. This function
    // doesn't correct a negative price. `validateCart` can report the line, because its price is below the cost.
    const final = [...promotions, ...productDiscounts].reduce(
      (price, discount) => this.subtract(price, discount.unitAmount),
      base,
    );

    const extras = this.calculateExtras(line.extras, invoiceDiscount, cartSubtotal);
    const extrasUnit = extras.reduce((sum, extra) => sum + extra.subtotal, 0);
    const extrasUnitWithTax = extras.reduce((sum, extra) => sum + extra.subtotalWithTax, 0);

    // Only the line's share of the invoice discount is stored here. The discount itself is taken off the cart's totals.
    const discountedUnit = this.add(final, extrasUnit);
    const invoiceShare = this.calculateInvoiceShare(invoiceDiscount, cartSubtotal, discountedUnit, quantity);

    const priceTaxExclusive = { ...line.priceTaxExclusive, final, extrasTotal: extrasUnit };
    const totalWithoutTax = this.calculateTotalWithoutTax(
      priceTaxExclusive,
      quantity,
      promotionTotal,
      productTotal,
    );
    const tax = this.calculateLineItemTax(line.tax, discountedUnit, totalWithoutTax);

    const gross = this.multiply(quantity, base);
    const grossWithTax = this.calculateTaxInclusivePrice(gross, line.tax.rate);

    return {
      ...line,
      priceTaxExclusive,
      priceTaxInclusive: this.addTaxToPrices(tax, priceTaxExclusive, extrasUnitWithTax),
      discounts: [...promotions, ...productDiscounts, ...invoiceShare],
      tax,
      totalTax: tax.total,
      subtotal: this.add(gross, this.multiply(extrasUnit, quantity)),
      subtotalWithTax: this.add(grossWithTax, this.multiply(extrasUnitWithTax, quantity)),
      totalWithoutTax,
      total: this.add(totalWithoutTax, tax.total),
      totalDiscount: this.add(productTotal, promotionTotal),
      extras,
    };
  }

  /**
   * Calculates the amounts of the extras on one unit of the line. The caller multiplies these amounts by the quantity
   * of the line.
   */
  calculateExtras(
    extras: readonly CartLineItemExtra[],
    invoiceDiscount: CartDiscount,
    cartSubtotal: number,
  ): CartLineItemExtra[] {
    return extras.map((extra) => {
      const { quantity } = extra;
      const price = extra.priceTaxExclusive.base;
      const discounts = this.calculateInvoiceShare(invoiceDiscount, cartSubtotal, price, quantity);

      const priceTaxExclusive = { ...extra.priceTaxExclusive, final: price };
      const totalWithoutTax = this.calculateTotalWithoutTax(
        priceTaxExclusive,
        quantity,
        0,
        discounts[0]?.total ?? 0,
      );
      const tax = this.calculateLineItemTax(extra.tax, price, totalWithoutTax);

      return {
        ...extra,
        priceTaxExclusive,
        priceTaxInclusive: this.addTaxToPrices(tax, priceTaxExclusive, 0),
        discounts,
        tax,
        totalDiscount: 0,
        totalTax: tax.total,
        subtotal: this.multiply(quantity, price),
        subtotalWithTax: this.calculateTaxInclusivePrice(price, extra.tax.rate, quantity),
        totalWithoutTax,
        total: this.add(totalWithoutTax, tax.total),
      };
    });
  }

  /**
   * Calculates the taxes on a line. A compound tax is charged on the price plus all simple taxes, whatever the order of
   * the taxes in the list.
   */
  calculateLineItemTax(tax: Tax, unitBase: number, totalBase: number): LineItemTax {
    let unitAmount = 0;
    let total = 0;
    let compoundPosition = -1;

    const taxLines = tax.taxLines.map((taxLine, position): TaxLine => {
      if (taxLine.type !== TaxMethodConstant.Simple) {
        compoundPosition = position;
        return { unitAmount: 0, total: 0, ...taxLine };
      }
      const charged = {
        ...taxLine,
        unitAmount: this.multiply(unitBase, taxLine.rate),
        total: this.multiply(totalBase, taxLine.rate),
      };
      unitAmount = this.add(charged.unitAmount, unitAmount);
      total = this.add(total, charged.total);
      return charged;
    });

    const compound = taxLines[compoundPosition];
    if (compound) {
      const charged = {
        ...compound,
        unitAmount: this.multiply(this.add(unitAmount, unitBase), compound.rate),
        total: this.multiply(this.add(total, totalBase), compound.rate),
      };
      taxLines[compoundPosition] = charged;
      unitAmount = this.add(charged.unitAmount, unitAmount);
      total = this.add(charged.total, total);
    }
    return { ...tax, taxLines, unitAmount, total };
  }

  /**
   * Calculates the discount on `quantity` units that cost `price` each. The discount per unit can't be higher than
   * `price`.
   */
  calculateDiscount(discount: CartDiscount, price: number, quantity = 1): CartDiscount {
    const isPercentage = discount.amountType === AmountTypeConstant.Percentage;
    const amount = this.calculateDiscountAmount(
      price,
      isPercentage ? discount.rate : discount.unitAmount,
      discount.amountType,
    );
    const unitAmount = Math.max(0, Math.min(amount, price));
    return {
      ...discount,
      // Calculate the rate from the discount that the cashier entered, not from the amount that is actually taken off,
      // so that `validateCart` notices a discount above the shop's limit. The rate can therefore be more than 1: for a
      // discount of 15 SAR on a price of 10 SAR, it is 1.5, although only 10 SAR are taken off.
      rate: isPercentage ? discount.rate : this.divideOrZero(discount.unitAmount, price),
      unitAmount,
      total: this.multiply(unitAmount, quantity),
    };
  }

  calculateCartSubtotal(lines: readonly CartLineItem[]): number {
    return lines.reduce(
      (subtotal, { priceTaxExclusive: { base, extrasTotal }, quantity }) =>
        this.add(subtotal, this.multiply(this.add(base, extrasTotal), quantity)),
      0,
    );
  }

  calculateTotalWithoutTax(
    prices: LinePrices,
    quantity: number,
    promotionTotal: number,
    productDiscountTotal: number,
  ): number {
    const subtotal = this.multiply(this.add(prices.base, prices.extrasTotal), quantity);
    return this.subtract(this.subtract(subtotal, promotionTotal), productDiscountTotal);
  }

  getTaxInclusivePrice(tax: Tax, price: number): number {
    return this.calculateTaxInclusivePrice(price, tax.rate);
  }

  /** Calculates a preliminary tax for a new cart line or extra. `calculateCart` replaces this tax later. */
  mapTaxToLineItemTax(tax: Tax, price: number): LineItemTax {
    return this.calculateLineItemTax(tax, price, price);
  }

  protected divideOrZero(dividend: number, divisor: number): number {
    return divisor === 0 ? 0 : this.divide(dividend, divisor);
  }

  /**
   * Converts the promotions of a line into discounts. `unitAmount` is the discount on one unit. `total` is the discount
   * on all units that the promotion applies to. A promotion can apply to only some units of the line.
   */
  private calculatePromotionDiscounts(line: CartLineItem, { priceMode, taxMode }: CartModes): CartDiscount[] {
    if (priceMode !== SaleTypeConstant.Retail) return [];

    let applicableQuantity = 0;
    return line.promotionDetails.map((promotion) => {
      applicableQuantity += promotion.applicableQuantity;
      return this.calculateDiscount(
        this.mapPromotionToDiscount(promotion, taxMode === TaxTypeConstant.Inclusive ? line.tax.rate : 0),
        line.priceTaxExclusive.base,
        applicableQuantity,
      );
    });
  }

  /**
   * Converts a promotion into a discount without tax. If the shop shows prices with tax, a fixed amount also includes
   * tax, which has to be removed. `shownTaxRate` is 0 if the shop shows prices without tax.
   */
  private mapPromotionToDiscount(promotion: PromotionDetails, shownTaxRate: number): CartDiscount {
    const isFixed = isFixedAmount(promotion.discountType);
    return {
      id: promotion.id,
      name: promotion.name,
      rate: isFixed ? 1 : this.divide(promotion.amount, 100),
      amountType: isFixed ? AmountTypeConstant.Fixed : AmountTypeConstant.Percentage,
      type: DiscountTypeConstant.Promotion,
      unitAmount: isFixed
        ? this.calculateTaxExclusiveFromTaxInclusive(promotion.amount, shownTaxRate)
        : promotion.amount,
      total: 0,
    };
  }

  /**
   * Returns the line's share of the discount on the whole invoice, as a list with one discount. The list is empty if
   * the invoice has no discount. For example, 30 SAR off a cart of 300 SAR is 10 %, so a line that costs 100 SAR gets
   * 10 SAR off.
   */
  private calculateInvoiceShare(
    invoiceDiscount: CartDiscount,
    cartSubtotal: number,
    price: number,
    quantity: number,
  ): CartDiscount[] {
    const isFixed =
      invoiceDiscount.type === DiscountTypeConstant.Invoice &&
      invoiceDiscount.amountType === AmountTypeConstant.Fixed;
    const rate = isFixed ? this.divideOrZero(invoiceDiscount.unitAmount, cartSubtotal) : invoiceDiscount.rate;
    if (!(rate > 0)) return [];

    const share = { ...invoiceDiscount, rate, amountType: AmountTypeConstant.Percentage };
    return [this.calculateDiscount(share, price, quantity)];
  }

  private addTaxToPrices(tax: Tax, prices: LinePrices, extrasTotal: number): LinePrices {
    return {
      base: this.getTaxInclusivePrice(tax, prices.base),
      retail: this.getTaxInclusivePrice(tax, prices.retail),
      wholesale: this.getTaxInclusivePrice(tax, prices.wholesale),
      final: this.getTaxInclusivePrice(tax, prices.final),
      extrasTotal,
    };
  }

  private sumOfTotals(discounts: readonly CartDiscount[]): number {
    return discounts.reduce((sum, discount) => this.add(discount.total, sum), 0);
  }
}
