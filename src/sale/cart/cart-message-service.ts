import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { CommonService } from '../../core/common-service';
import { playScanBeep } from '../play-scan-beep';
import type { Refusal } from './checks/refusal';

/** Tells the cashier what became of a change to the cart. */
@Service()
export class CartMessageService {
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  async tellCreated(name: string): Promise<void> {
    const text = this.translate.instant('is created and added to cart successfully') as string;
    await this.common.normalMessage(`${name} ${text}`, true);
  }

  async tellRefusal(refusal: Refusal): Promise<void> {
    const isAboutGoods = !refusal.reason.startsWith('discount');
    if (isAboutGoods) playScanBeep();
    const isWarning = refusal.reason === 'notSupported' || refusal.reason === 'unsellable';
    const message = this.textOf(refusal);
    await (isWarning ? this.common.warningMessage(message) : this.common.errorMessage(message));
  }

  textOf(refusal: Refusal): string {
    const text = (key: string, values?: object) => this.translate.instant(key, values) as string;
    switch (refusal.reason) {
      case 'notSupported':
        return text('Selling this product is not supported yet');
      case 'unsellable':
        return `${text('You cannot sell')} ${refusal.name} ${text('because it’s unsellable')}`;
      case 'outOfStock':
        return text('This product is currently out of stock and unavailable');
      case 'soldOut':
        return text('This product is out of stock');
      case 'moreThanAvailable':
        return text('you cannot sell quantity more than available');
      case 'quantityNotPositive':
        return text('You can not sell quantity negative or zero');
      case 'serialNotAvailable':
        return text('The entered Serial is not exist');
      case 'negativePrice':
        return text('Item price can’t be less than 0');
      case 'belowCost':
        return `${text('You can’t sell')} ${refusal.name} ${text('it has cost > price in the location.')}`;
      case 'negativeAfterPromotion':
        return text('PriceValidationAfterPromotion.LessThanZero', { productName: refusal.name });
      case 'belowCostAfterPromotion': {
        const change = text('PriceValidationAfterPromotion.cantChangePrice');
        const limit = text('PriceValidationAfterPromotion.lessThanPriceInLocation');
        return `${change} ${refusal.name} ${limit} ${refusal.cost}`;
      }
      case 'discountBelowZero':
        return text('Discount can’t be less than 0');
      case 'discountAboveAll':
        return text('Discount should be between 0 to 100');
      case 'discountAboveTotal':
        return text('Discount can’t be more than the total');
      case 'paymentUnderWay':
        return text('The cart can’t be changed until the outcome of its payment is known');
    }
  }
}
