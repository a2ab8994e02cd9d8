import type { PaymentMethod, Register, Shift, ShiftEntry } from '../state';

export const tileLayoutId = 1;
export const listLayoutId = 2;

/** The payment methods in the order in which the app shows them. */
export const paymentMethods = {
  cash: { id: 1, name: 'Cash', type: 'Cash' },
  mada: { id: 2, name: 'Mada', type: 'Card' },
  transfer: { id: 3, name: 'Bank transfer', type: 'Other' },
  storeCredit: { id: 4, name: 'Store credit', type: 'CreditCard' },
  velmoPay: { id: 5, name: 'Velmo Pay', type: 'SoftPos' },
} as const satisfies Record<string, PaymentMethod>;

/**
 * A payment method for trying out how a register is closed without the dialog for counting notes and coins. The app
 * only offers that dialog for the payment method named "Cash". For "Cash SAR", the cashier has to type the total.
 */
export const renamedCash: PaymentMethod = { id: 6, name: 'Cash SAR', type: 'Cash' };

const hourMs = 60 * 60 * 1000;

export function demoRegisters(): { registers: Register[]; shifts: Shift[] } {
  const methods = Object.values(paymentMethods);
  const [tiles, list] = [tileLayoutId, listLayoutId];
  const registers: Register[] = [
    register(1, 'Front', 1, tiles, 1),
    register(2, 'Counter 2', 1, list, 5),
    register(3, 'Back', 1, list),
    { ...register(4, 'Old till', 1, list), status: 'Inactive' },
    register(5, 'Kiosk', 1, tiles),
    register(6, 'Express', 1, list, 3),
    { ...register(7, 'Held', 1, list, 1), sellingSession: { token: 'another-device', userId: 1 } },
    register(8, 'Olaya 1', 2, tiles, 2),
    register(9, 'Olaya 2', 2, list, 2),
    { ...register(10, 'Olaya 3', 2, list), paymentMethods: [renamedCash, ...methods.slice(1)] },
  ];
  return { registers, shifts: shiftsOf(registers, frontShift) };
}

/**
 * Creates a register. If `openedByUserId` is given, the register is open, and the ID of its shift is the same as the ID
 * of the register.
 */
export function register(
  id: number,
  name: string,
  locationId: number,
  layoutId: number,
  openedByUserId: number | null = null,
): Register {
  return {
    id,
    name,
    locationId,
    layoutId,
    paymentMethods: Object.values(paymentMethods),
    status: openedByUserId === null ? 'Closed' : 'Opened',
    openedByUserId,
    shiftId: openedByUserId === null ? null : id,
  };
}

export function shiftsOf(registers: readonly Register[], firstEntries: readonly ShiftEntry[] = []): Shift[] {
  return registers.flatMap(({ id, shiftId, openedByUserId }, index) =>
    shiftId === null || openedByUserId === null
      ? []
      : {
          id: shiftId,
          registerId: id,
          userId: openedByUserId,
          openedAt: new Date(Date.now() - 5 * hourMs),
          openingAmount: 500,
          entries: index === 0 ? [...firstEntries] : [],
        },
  );
}

/**
 * The money that was put into or taken out of the cash drawer of register "Front" today, apart from sales and returns.
 * `sellOnFront` adds the sales and returns later.
 */
const frontShift: readonly ShiftEntry[] = [
  { kind: 'addition', paymentMethodId: paymentMethods.cash.id, amount: 200 },
  { kind: 'addition', paymentMethodId: paymentMethods.cash.id, amount: 50 },
  { kind: 'withdrawal', paymentMethodId: paymentMethods.cash.id, amount: 300 },
  { kind: 'expense', paymentMethodId: paymentMethods.cash.id, amount: 45.5 },
];
