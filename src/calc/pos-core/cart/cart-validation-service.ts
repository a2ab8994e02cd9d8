import { CommonCalculationService } from '../calculation/common-calculation-service';
import { DiscountTypeConstant, ErrorCodes } from '../enums/cart-enums';
import { AmountTypeConstant } from '../enums/common-enums';
import { ProductTypesConstant } from '../enums/offline-pos-enums';
import type { Cart, CartLineItem, CartValidationErrors, CartVariant, LineItemErrors } from './cart-types';

const { DiscountLimitExceeded, CostGreaterThanPrice, InsufficientStock } = ErrorCodes;

/** Units of one variant that the whole cart takes, and how many there are. */
interface Demand {
  quantity: number;
  readonly availableQuantity: number;
}

/**
 * The shop's rules for a cart. A broken rule is reported, never thrown: the caller decides what it
 * means for the sale.
 */
export class CartValidationService extends CommonCalculationService {
  validateCart({ lineItems, discount, validationSettings }: Cart): CartValidationErrors {
    const { discountLimit, allowCostGreaterThanPrice, allowInsufficientStock } = validationSettings;
    // A cart that was copied or stored may hold null in place of a limit that is no number.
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

  /** Serials and batches can't be chosen for the parts of a composite or for extras. */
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

  /** Every line of a variant reports what the whole cart takes of it. */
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

  /** What the cart takes of each variant, directly or within extras, packages and composites. */
  private getDemands(lines: readonly CartLineItem[]): Map<number, Demand> {
    const demands = new Map<number, Demand>();
    const take = (variantId: number, quantity: number, availableQuantity: number): void => {
      const demand = demands.get(variantId);
      if (demand) demand.quantity += quantity;
      else demands.set(variantId, { quantity, availableQuantity });
    };

    for (const { quantity, ...line } of lines) {
      // An e-card is sold as a code, so the codes are its stock.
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
        // A composite holds as many of a package as its part says, a package line is the package.
        const part = line.composites.find(({ variantId }) => variantId === pack.id);
        const packages = this.multiply(quantity, part?.rate ?? 1);
        take(pack.variantId, this.multiply(packages, pack.rate ?? 1), pack.availableQuantity);
      }
    }
    return demands;
  }
}

export const cartValidationService = new CartValidationService();
