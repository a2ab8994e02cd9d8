import { inject, Service } from '@angular/core';
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import type { ProductVariant } from '../../products/variant-types';
import { RegisterService } from '../../registers/register-service';
import { CartMessageService } from '../../sale/cart/cart-message-service';
import { CartRulesService } from '../../sale/cart/checks/cart-rules-service';
import { findScarceStock } from '../../sale/cart/checks/cart-stock';

/** The message with which the back end refuses a sale if a product is short. */
const shortage = /^product '(.+)' with sku: '(.+)' doesn't have enough quantity/;

/** Tells the cashier which product is short if the back end has refused a sale because of the stock. */
@Service()
export class ShortageService {
  private readonly registers = inject(RegisterService);
  private readonly rules = inject(CartRulesService);
  private readonly messages = inject(CartMessageService);

  /**
   * Translates the back end's message if it says that a product is short, and adds how many units are left. Returns
   * other messages unchanged.
   */
  async explain(message: string): Promise<string> {
    const [, name, sku] = shortage.exec(message) ?? [];
    if (name === undefined || sku === undefined) return message;
    return this.messages.textOf({ reason: 'moreThanAvailable', name, ...(await this.findStock(sku)) });
  }

  /**
   * Asks the back end for the current stock. The stock on this device must be out of date, because the cart would
   * otherwise have refused the product.
   */
  private async findStock(sku: string) {
    const { register } = await this.rules.get();
    try {
      const variant = await answerOf(
        this.registers.getVariantByScannerCode(sku, register.stockLocationId),
        OPTIONAL_ANSWER_LIMIT_MS,
      );
      const isFound = (answer: Partial<ProductVariant>): answer is ProductVariant => answer.sku === sku;
      return isFound(variant)
        ? findScarceStock({ variant, quantity: 1, extras: [] }, [], register)
        : undefined;
    } catch (error) {
      console.warn('The stock of a refused product could not be loaded.', error);
      return undefined;
    }
  }
}
