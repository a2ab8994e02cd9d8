import { Service } from '@angular/core';
import type {
  Promotion,
  PromotionDetails,
  PromotionLineItem,
} from '../calc/pos-core/promotion/promotion-types';
import { SellType, TaxationType } from '../core/app-constants';
import { PrecisionMath } from '../core/money/precision-math';
import type { PriceConfiguration, TaxConfiguration } from '../core/settings/tax-service';
import type { ProductVariant } from '../offline/catalogue/variant-types';
import type { CategoryRecord } from '../registers/category-model';
import type { SellingPoint } from './stock-availability';
import { getPriceBySellType, isMoneyDiscount, withoutTax } from './unit-price';

/** What a promotion writes into a cart line; empty texts where there is none. */
export interface PromotedLine {
  readonly variant: ProductVariant;
  promotion?: string;
  promotionId?: number | '';
  promotionAmount?: number | '';
  promotionDiscountType?: string;
  promotionStartDate?: string | null;
  promotionEndDate?: string | null;
  /** units under the promotion */
  promotionQuantity?: number | '';
  promotionPayload?: PromotionDetails | null | '';
  hasPromotion?: PromotionDetails | Promotion | false;
  didHavePromotion?: boolean;
  retailPrice?: number;
  retailPriceAfterPromotion?: number;
}

/** What the promotion engine needs to know of a cart line. */
export interface PromotableLine {
  readonly variant: ProductVariant;
  readonly price: number | string;
  readonly quantity: number | string;
  readonly taxDetails?: { readonly rate: number } | null;
}

/** Carries promotions between the cart's lines and the promotion engine. */
@Service()
export class SalePromoService {
  calculatePromotionAmount(discountType: string, price: number, quantity: number, amount: number): number {
    if (isMoneyDiscount(discountType)) return PrecisionMath.multiply(amount, quantity);
    return PrecisionMath.multiply(PrecisionMath.multiply(PrecisionMath.divide(amount, 100), price), quantity);
  }

  /** Leaves a line alone that has no promotion, so that a price changed by hand stays. */
  removePromotionFromCartItem(line: PromotedLine, register: SellingPoint): void {
    if (line.promotionPayload) this.resetPromotion(line, register);
  }

  resetPromotion(line: PromotedLine, register: SellingPoint): void {
    const retailPrice = getPriceBySellType(line, register, SellType.Retail);
    Object.assign(line, {
      promotion: '',
      promotionId: '',
      promotionAmount: '',
      promotionDiscountType: '',
      promotionStartDate: '',
      promotionEndDate: '',
      promotionQuantity: '',
      hasPromotion: false,
      promotionPayload: null,
      retailPrice,
      retailPriceAfterPromotion: retailPrice,
    } satisfies Partial<PromotedLine>);
  }

  setPromotionsToCartItem(line: PromotedLine, promotion: PromotionDetails): void {
    Object.assign(line, {
      promotion: promotion.name,
      promotionId: promotion.id,
      promotionAmount: promotion.amount,
      promotionDiscountType: promotion.discountType,
      promotionStartDate: promotion.startDate,
      promotionEndDate: promotion.endDate,
      promotionQuantity: promotion.applicableQuantity,
      promotionPayload: promotion,
      hasPromotion: promotion,
      didHavePromotion: true,
    } satisfies Partial<PromotedLine>);
  }

  mapProductToLineItem(
    { variant, price, quantity, taxDetails }: PromotableLine,
    lineItemId: number,
    priceConfiguration: PriceConfiguration,
    categories: readonly CategoryRecord[],
    taxConfiguration: TaxConfiguration,
  ): PromotionLineItem {
    return {
      lineItemId,
      categoryIds: this.getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories),
      price: Number(price),
      priceExclusive: this.isTaxInclusive(priceConfiguration)
        ? withoutTax(price, taxDetails?.rate)
        : Number(price),
      promotion: variant.promotion,
      quantity: Number(quantity),
      taxType: taxConfiguration.sellTaxation,
      variantId: variant.id,
    };
  }

  isTaxInclusive({ sellTaxStatus }: PriceConfiguration): boolean {
    return sellTaxStatus === TaxationType.INCLUSIVE;
  }

  /** The category and those above it, nearest first: a promotion on any of them counts. */
  getAllCategoryIdsOfVariant(
    categoryId: number | null | undefined,
    categories: readonly CategoryRecord[],
  ): number[] {
    if (!categoryId) return [];
    const category = categories.find(({ id }) => id === categoryId);
    return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
  }
}
