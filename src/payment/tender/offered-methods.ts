import { PaymentMethodType } from '../../core/app-constants';
import type { Register } from '../../registers/register-types';

/** A payment method that the cashier can choose. The method "Post" has no ID. It means that the customer pays later. */
export interface PaymentMethod {
  readonly id?: number;
  readonly name: string;
  readonly type: PaymentMethodType;
}

export interface OfferConditions {
  readonly isSplit: boolean;
  readonly hasCustomer: boolean;
  /**
   * Whether this phone or tablet can be turned into a card terminal. The app doesn't support this on iPhones, and
   * devices with a built-in card terminal don't need it.
   */
  readonly hasPhoneTerminal: boolean;
}

/** The payment method for selling on credit: the customer pays later. */
const postPay: PaymentMethod = { name: 'Post', type: PaymentMethodType.POST };

/**
 * Returns the payment methods of a register. The method for paying later comes last, and is only included if the user
 * may sell on credit.
 */
export function methodsOf(register: Partial<Register>, mayPostPay: boolean): readonly PaymentMethod[] {
  const methods = (register.PaymentMethodToRegisters ?? []).map(({ PaymentMethod: method }) => method);
  return mayPostPay ? [...methods, postPay] : methods;
}

export function isOffered({ type }: PaymentMethod, conditions: OfferConditions): boolean {
  const { isSplit, hasCustomer, hasPhoneTerminal } = conditions;
  switch (type) {
    case PaymentMethodType.CASH:
    case PaymentMethodType.CARD:
    case PaymentMethodType.OTHER:
      return true;
    case PaymentMethodType.SOFTPOS:
      return hasPhoneTerminal;
    case PaymentMethodType.POST:
      return !isSplit || hasCustomer;
    case PaymentMethodType.CREDIT:
    case PaymentMethodType.DEBIT:
      return isSplit && hasCustomer;
  }
}
