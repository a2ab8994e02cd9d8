import { inject, Service } from '@angular/core';
import type { ProductVariant } from '../../../products/variant-types';
import { PendingProducts } from '../adding/pending-products';
import { CartMessageService } from '../cart-message-service';
import { CartRulesService } from './cart-rules-service';
import { checkVariant } from './sale-checks';

/**
 * Checks whether a product can be sold, for example before a dialog asks the cashier for its extras or serial numbers.
 * The cart checks the product again when it is added.
 */
@Service()
export class SaleValidationService {
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);
  private readonly pendingProducts = inject(PendingProducts);

  /**
   * Returns whether the variant can be sold. If not, also shows its name and the reason in the list of products that
   * couldn't be added to the cart. `quantity` is the number of pieces in this list.
   */
  async isSelectedVariantValid(variant: ProductVariant, quantity = 1): Promise<boolean> {
    const refusal = checkVariant(variant, await this.rules.get());
    return (
      !refusal ||
      this.pendingProducts.reportMissed({ ...variant, quantity, reason: this.messages.reasonOf(refusal) })
    );
  }
}
