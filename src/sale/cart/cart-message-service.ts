/*
 * Turns events of the cart into messages for the cashier. A refusal reaches the cashier either as
 * a message of its own, through `tellRefusal`, or as text that the caller displays, in the short
 * form of `reasonOf` or the full form of `textOf`. Both forms depend on `refusal.reason`, which
 * also decides about the beep and the kind of message. Messages about an emptied cart take a
 * separate path that waits for page changes.
 */
import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { navigationEnded } from '../../core/timing/navigation-ended';
import { playScanBeep } from '../play-scan-beep';
import type { Refusal } from './checks/refusal';
import { shortageText } from './checks/shortage-text';

@Service()
export class CartMessageService {
  /**
   * `inject` works only in an injection context, such as these field initializers, so the calls
   * can't move into the methods.
   */
  private readonly router = inject(Router);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  async tellCreated(name: string): Promise<void> {
    // The name is put in front of the translated text, so it comes first in every language.
    const text = this.text('is created and added to cart successfully');
    await this.messages.normal(`${name} ${text}`, true);
  }

  /**
   * The promise also covers the wait in `tellEmptied`, so a caller that awaits it before opening a
   * page delays that page.
   */
  tellUnreadable(): Promise<void> {
    return this.tellEmptied(
      this.text('The cart could not be read and is empty now. Please add the products again.'),
    );
  }

  tellNewShift(): Promise<void> {
    return this.tellEmptied(
      this.text(
        'The register was closed and opened again, so the cart is empty now. Please add the products again.',
      ),
    );
  }

  async tellRefusal(refusal: Refusal): Promise<void> {
    // The names of the reasons matter here: any reason that begins with "discount" is shown
    // without a beep, because it concerns an amount and not a product. A new reason gets the beep
    // unless its name begins that way.
    const isAboutProduct = !refusal.reason.startsWith('discount');
    if (isAboutProduct) playScanBeep();
    // All other reasons are shown as errors. The list is a plain array of strings, so the compiler
    // doesn't notice a misspelled or renamed reason, which would then turn from a warning into an
    // error.
    const isWarning = ['notSupported', 'unsellable', 'discountEnded'].includes(refusal.reason);
    const message = this.textOf(refusal);
    await (isWarning ? this.messages.warning(message) : this.messages.error(message));
  }

  /** Says in a few words why the cart refuses a product. The text is shown after the name of the product. */
  reasonOf(refusal: Refusal): string {
    switch (refusal.reason) {
      case 'notSupported':
        return this.text('not supported yet');
      case 'unsellable':
        return this.text('not for sale');
      case 'outOfStock':
      case 'soldOut':
        return this.text('out of stock');
      case 'moreThanAvailable':
        return this.text('not enough in stock');
      case 'belowCost':
      case 'belowCostAfterPromotion':
        return this.text('price below cost');
      case 'notQuoted':
        return this.text('not in the quotation');
      case 'paymentUnderWay':
        return this.text('payment still under way');
      // Reasons without a short form, such as `negativePrice` or the discount reasons, use the
      // full sentence. A new reason also ends up here without a compiler error.
      default:
        return this.textOf(refusal);
    }
  }

  /**
   * This switch has no default case on purpose of completeness: with strict null checks, a new
   * reason without a case here fails to compile, because the method could then return undefined.
   * Each case also narrows the type of `refusal`, which gives access to fields such as `left` and
   * `cost`.
   */
  textOf(refusal: Refusal): string {
    switch (refusal.reason) {
      case 'notSupported':
        return this.text('Selling this product is not supported yet');
      case 'unsellable':
        return `${this.text('You cannot sell')} ${refusal.name} ${this.text('because it’s unsellable')}`;
      case 'outOfStock':
        return this.text('This product is currently out of stock and unavailable');
      case 'soldOut':
        return this.text('This product is out of stock');
      case 'moreThanAvailable':
        // `shortageText` returns the arguments for `text` as a list, so they have to be spread.
        return this.text(...shortageText(refusal.name, refusal.left));
      case 'quantityNotPositive':
        return this.text('You can not sell quantity negative or zero');
      case 'serialNotAvailable':
        return this.text('The entered Serial is not exist');
      case 'negativePrice':
        return this.text('Item price can’t be less than 0');
      case 'belowCost':
        return `${this.text('You can’t sell')} ${refusal.name} ${this.text('it has cost > price in the location.')}`;
      case 'negativeAfterPromotion':
        return this.text('PriceValidationAfterPromotion.LessThanZero', { productName: refusal.name });
      // The sentence is joined from separately translated pieces in a fixed order: the opening,
      // the product, the limit, the cost and the currency. The cost is inserted as it is, without
      // rounding.
      case 'belowCostAfterPromotion': {
        const change = this.text('PriceValidationAfterPromotion.cantChangePrice');
        const limit = this.text('PriceValidationAfterPromotion.lessThanPriceInLocation');
        return `${change} ${refusal.name} ${limit} ${refusal.cost} ${this.text('SAR')}`;
      }
      case 'notQuoted':
        return this.text(
          'At wholesale prices you can only sell the products and quantities of the quotation',
        );
      case 'discountBelowZero':
        return this.text('Discount can’t be less than 0');
      case 'discountAboveAll':
        return this.text('Discount should be between 0 to 100');
      case 'discountAboveTotal':
        return this.text('Discount can’t be more than the total');
      case 'discountEnded':
        return this.text(
          'The discount on the cart was removed because prices changed. Enter it again if it still applies.',
        );
      case 'paymentUnderWay':
        return this.text('This cart is being paid for. Finish the payment first.');
    }
  }

  /**
   * Tells the cashier that the app has emptied the cart. The cashier has to scan all products again and mustn't miss
   * this message, so `errorList` shows it for a long time. If the app is opening another page, the message waits until
   * that page is open. Otherwise, the message would jump to another position when the page changes.
   */
  private async tellEmptied(text: string): Promise<void> {
    await navigationEnded(this.router);
    await this.messages.errorList([text]);
  }
}
