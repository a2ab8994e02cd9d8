import { inject, Service } from '@angular/core';
import type { ProductVariant } from '../../../products/variant-types';
import { StartedAdds } from '../adding/started-adds';
import { CartMessageService } from '../cart-message-service';
import { CartRulesService } from './cart-rules-service';
import { checkVariant } from './sale-checks';

/** Checks that a screen makes before it opens a dialog for a product. The cart makes its own. */
@Service()
export class SaleValidationService {
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);
  private readonly started = inject(StartedAdds);

  /** What isn't gets named, with the reason. */
  async isSelectedVariantValid(variant: ProductVariant): Promise<boolean> {
    const refusal = checkVariant(variant, await this.rules.get());
    return !refusal || this.started.miss({ name: variant.name, reason: this.messages.reasonOf(refusal) });
  }
}
