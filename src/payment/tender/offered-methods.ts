import { PaymentMethodType } from '../../core/app-constants';
import type { Register } from '../../registers/register-types';

/** A way to pay; paying later has no id. */
export interface PaymentMethod {
  readonly id?: number;
  readonly name: string;
  readonly type: PaymentMethodType;
}

export interface TillConditions {
  readonly isSplit: boolean;
  readonly hasCustomer: boolean;
  /** The phone itself takes cards, once it has a network: neither an iPhone nor a payment device. */
  readonly hasPhoneTerminal: boolean;
}

/** Sells on credit. */
const postPay: PaymentMethod = { name: 'Post', type: PaymentMethodType.POST };

/** The register’s methods in its order; paying later comes last, for users who may grant it. */
export function methodsOf(register: Partial<Register>, mayPostPay: boolean): readonly PaymentMethod[] {
  const methods = (register.PaymentMethodToRegisters ?? []).map(({ PaymentMethod: method }) => method);
  return mayPostPay ? [...methods, postPay] : methods;
}

export function isOffered({ type }: PaymentMethod, conditions: TillConditions): boolean {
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
