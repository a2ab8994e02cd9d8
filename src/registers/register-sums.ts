import { PrecisionMath } from '../core/money/precision-math';

export interface RegisterLogsReport {
  readonly registers: readonly LoggedRegister[];
  readonly report: readonly {
    readonly registerId: number;
    readonly paymentMethodId: number;
    readonly paymentSum?: number;
  }[];
}

export interface LoggedRegister {
  readonly id: number;
  readonly name: string;
  /** "Opened", "Closed" or "Inactive". */
  readonly status: string;
  readonly username?: string;
  readonly openedAt: string | null;
  readonly closedAt: string | null;
  readonly openingAmount?: number;
  readonly paymentMethods?: readonly LoggedPaymentMethod[];
}

export interface LoggedPaymentMethod {
  readonly id: number;
  readonly name: string;
  readonly expenses?: number;
  readonly additions?: number;
  readonly withdrawals?: number;
  /**
   * Whether the sum for this payment method includes the money that was in the register at the start of the shift.
   * Usually, this is only the case for cash.
   */
  readonly isCashManagement?: boolean;
}

export interface RegisterSums extends LoggedRegister {
  readonly sums: readonly { readonly id: number; readonly name: string; readonly sum: number }[];
  readonly total: number;
}

/**
 * Calculates how much money each register should contain for each payment method: the opening amount, plus payments and
 * other money that was put in, minus expenses and other money that was taken out.
 */
export function registerSums({ registers, report }: RegisterLogsReport): RegisterSums[] {
  return registers.map((register) => {
    const sums = (register.paymentMethods ?? []).map((method) => {
      const taken = report.find(
        ({ registerId, paymentMethodId }) => registerId === register.id && paymentMethodId === method.id,
      );
      const opening = method.isCashManagement ? register.openingAmount : 0;
      const added = [taken?.paymentSum, method.additions].reduce<number>(PrecisionMath.add, opening ?? 0);
      const sum = [method.withdrawals, method.expenses].reduce<number>(PrecisionMath.subtract, added);
      return { id: method.id, name: method.name, sum };
    });
    return { ...register, sums, total: sums.reduce((total, { sum }) => PrecisionMath.add(total, sum), 0) };
  });
}
