import { inject, Service } from '@angular/core';
import type { ProductVariant } from '../../../products/variant-types';
import { CartMessageService } from '../cart-message-service';
import { CartRulesService } from './cart-rules-service';
import { checkVariant } from './sale-checks';

/** Checks that a screen makes before it opens a dialog for a product. The cart makes its own. */
@Service()
export class SaleValidationService {
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);

  /** Tells the cashier why not. */
  async isSelectedVariantValid(variant: ProductVariant): Promise<boolean> {
    const refusal = checkVariant(variant, await this.rules.get());
    if (refusal) void this.messages.tellRefusal(refusal);
    return !refusal;
  }
}
