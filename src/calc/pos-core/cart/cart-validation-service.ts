import { CommonCalculationService } from '../calculation/common-calculation-service';
import { DiscountTypeConstant, ErrorCodes } from '../enums/cart-enums';
import { AmountTypeConstant } from '../enums/common-enums';
import { ProductTypesConstant } from '../enums/offline-pos-enums';
import type { Cart, CartLineItem, CartValidationErrors, CartVariant, LineItemErrors } from './cart-types';

const { DiscountLimitExceeded, CostGreaterThanPrice, InsufficientStock } = ErrorCodes;

/** How many units of one variant the whole cart needs, and how many are in stock. */
interface Demand {
  quantity: number;
  readonly availableQuantity: number;
}

/**
 * Checks a cart against the shop's rules. Broken rules are returned and not thrown as errors, so that the caller can
 * decide whether the sale may go on.
 */
export class CartValidationService extends CommonCalculationService {
  validateCart({ lineItems, discount, validationSettings }: Cart): CartValidationErrors {
    const { discountLimit, allowCostGreaterThanPrice, allowInsufficientStock } = validationSettings;
    // `NaN` means that there is no limit. If the cart was copied or stored as JSON, `NaN` has become `null`, although
    // the type says `number`. `Number.isFinite` returns `false` for both values.
    const limitsDiscounts = Number.isFinite(discountLimit) && discountLimit < 1;
    const isInvoiceDiscountTooHigh = limitsDiscounts && discount.rate > discountLimit;

    const discountErrors =
      limitsDiscounts && !isInvoiceDiscountTooHigh
        ? this.getLineItemDiscountErrors(lineItems, discountLimit)
        : [];
    const costErrors = allowCostGreaterThanPrice ? [] : this.getCostGreaterThanPriceErrors(lineItems);
    const stockErrors = allowInsufficientStock ? [] : this.getInsufficientStockErrors(lineItems);

    const cartError = isInvoiceDiscountTooHigh
      ? { discount: discount.rate, discountLimit }
      : discountErrors[0]?.[DiscountLimitExceeded];
    return {
      lineItemErrors: this.mergeLineItemErrors(lineItems, discountErrors, costErrors, stockErrors),
      ...(cartError && { [DiscountLimitExceeded]: { ...cartError } }),
    };
  }

  isItemInStock({
    manageStockLevel,
    availableQuantity,
  }: Pick<CartLineItem, 'manageStockLevel' | 'availableQuantity'>): boolean {
    return !manageStockLevel || availableQuantity > 0;
  }

  /**
   * Whether the variant can be sold. A composite product or a variant with extras can't be sold if it has serial
   * numbers or batches, because the cart doesn't support this combination.
   */
  isSellable({ trackDetails, productType, extras, isSellable }: CartVariant): boolean {
    const isTracked = trackDetails.length > 0;
    if (isTracked && (productType === ProductTypesConstant.Composite || extras.length > 0)) return false;
    return Boolean(isSellable);
  }

  getLineItemDiscountErrors(lines: readonly CartLineItem[], discountLimit: number): LineItemErrors[] {
    return lines.map(({ discounts }) => {
      const product = discounts.find(({ type }) => type === DiscountTypeConstant.Product);
      return product && product.rate > discountLimit
        ? { [DiscountLimitExceeded]: { discount: product.rate, discountLimit } }
        : {};
    });
  }

  getCostGreaterThanPriceErrors(lines: readonly CartLineItem[]): LineItemErrors[] {
    return lines.map(({ cost, discounts, priceTaxExclusive }) => {
      const invoiceRate = discounts.find(({ type }) => type === DiscountTypeConstant.Invoice)?.rate ?? 0;
      const price = this.calculateDiscountedPrice(
        priceTaxExclusive.final,
        invoiceRate,
        AmountTypeConstant.Percentage,
      );
      return typeof cost === 'number' && cost > price ? { [CostGreaterThanPrice]: { cost, price } } : {};
    });
  }

  /**
   * Finds the lines whose variant is short of stock. If several lines contain the same variant, their quantities are
   * added up first, and `quantity` in each error is this sum.
   */
  getInsufficientStockErrors(lines: readonly CartLineItem[]): LineItemErrors[] {
    const demands = this.getDemands(lines);
    return lines.map(({ variantId }) => {
      const demand = demands.get(variantId);
      return demand && demand.quantity > demand.availableQuantity
        ? { [InsufficientStock]: { ...demand } }
        : {};
    });
  }

  mergeLineItemErrors(
    lines: readonly CartLineItem[],
    ...findings: readonly (readonly LineItemErrors[])[]
  ): LineItemErrors[] {
    return lines.map((_, position) =>
      findings.reduce<LineItemErrors>((errors, finding) => ({ ...errors, ...finding[position] }), {}),
    );
  }

  /**
   * Adds up how many units of each variant the cart needs, including extras and the content of packs and composite
   * products.
   */
  private getDemands(lines: readonly CartLineItem[]): Map<number, Demand> {
    const demands = new Map<number, Demand>();
    const take = (variantId: number, quantity: number, availableQuantity: number): void => {
      const demand = demands.get(variantId);
      if (demand) demand.quantity += quantity;
      else demands.set(variantId, { quantity, availableQuantity });
    };

    for (const { quantity, ...line } of lines) {
      // The stock of a digital gift card is the number of its unsold codes.
      take(
        line.variantId,
        quantity,
        line.productType === 'ecard' ? line.eCards.length : line.availableQuantity,
      );

      for (const extra of line.extras) {
        if (!extra.isPartOfOtherProduct) continue;
        take(extra.variantId, this.multiply(quantity, extra.quantity), extra.availableQuantity ?? 0);
      }
      for (const part of line.composites) {
        take(part.variantId, this.multiply(quantity, part.rate ?? 1), part.availableQuantity);
      }
      for (const pack of line.packs) {
        // Count the boxes first, then the cans in them. A gift basket with 2 boxes of 6 cans takes 2 × 6 cans from the
        // stock, and a box that is sold by itself takes 6.
        const part = line.composites.find(({ variantId }) => variantId === pack.id);
        const packages = this.multiply(quantity, part?.rate ?? 1);
        take(pack.variantId, this.multiply(packages, pack.rate ?? 1), pack.availableQuantity);
      }
    }
    return demands;
  }
}

export const cartValidationService = new CartValidationService();
