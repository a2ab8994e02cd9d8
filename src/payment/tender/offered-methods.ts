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

export function isOffered(method: PaymentMethod, conditions: OfferConditions): boolean {
  const { isSplit, hasCustomer, hasPhoneTerminal } = conditions;
  // If the customer pays for the whole sale later, the cashier can also add the customer after choosing this method.
  if (needsCustomer(method)) return isSplit ? hasCustomer : method.type === PaymentMethodType.POST;
  return method.type !== PaymentMethodType.SOFTPOS || hasPhoneTerminal;
}

/**
 * Whether the money goes through the customer's account in the shop, such as a debt or a store credit. Without a
 * customer, such a payment or refund would belong to no account.
 */
export function needsCustomer({ type }: Pick<PaymentMethod, 'type'>): boolean {
  switch (type) {
    case PaymentMethodType.POST:
    case PaymentMethodType.CREDIT:
    case PaymentMethodType.DEBIT:
      return true;
    case PaymentMethodType.CASH:
    case PaymentMethodType.CARD:
    case PaymentMethodType.SOFTPOS:
    case PaymentMethodType.OTHER:
      return false;
  }
}
