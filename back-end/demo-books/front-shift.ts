/*
 * Fills the current shift of register 1 with ten sales and then two returns, in order of time.
 * `sellOnFront` passes each sale to the till and keeps the stored results, because the returns
 * need them. The shift must exist before the call.
 */
import { paymentMethods } from '../registers/demo-registers';
import { one, type DemoSale } from '../sales/demo-sale';
import type { Shift } from '../state';
import type { DemoTill } from './till';

const { cash, mada, transfer, velmoPay } = paymentMethods;

type FrontSale = Omit<DemoSale, 'registerId'>;

/**
 * The demo sales on the register "Front" since the start of the current shift. `sellOnFront` stores these sales and
 * adds two returns.
 */
const sales: readonly FrontSale[] = [
  { lines: [one('9070'), one('9045')], paidWith: [cash] },
  { lines: [one('1001')], paidWith: [cash] },
  { lines: [one('2010')], paidWith: [transfer] },
  { lines: [one('6201')], paidWith: [mada] },
  { lines: [{ sku: '2009', quantity: 2 }], invoiceDiscount: 0.1, paidWith: [cash] },
  { lines: [{ sku: '9050', quantity: 2 }], paidWith: [cash], unpaid: 40, customerId: 14 },
  { lines: [one('6101')], paidWith: [cash], unpaid: 'everything', customerId: 21 },
  { lines: [{ sku: '9070', quantity: 6 }, one('9040')], paidWith: [cash, [velmoPay, 400]] },
  { lines: [one('2009')], paidWith: [mada] },
  { lines: [one('100')], paidWith: [cash] },
];

export function sellOnFront(till: DemoTill, shifts: readonly Shift[]): void {
  const shift = shifts.find(({ registerId }) => registerId === 1);
  if (!shift) throw new Error('The demo register "Front" has no open shift.');
  const start = shift.openedAt.getTime();
  // Ten sales and two returns take positions 1 to 12 of 13 equal steps, so nothing falls on the
  // opening time or on the present. If the shift opened 130 minutes ago, one step is 10 minutes
  // and the last return was 10 minutes ago.
  const step = (Date.now() - start) / (sales.length + 3);
  const at = (position: number) => new Date(start + step * position);
  const stored = sales.map((sale, index) => till.sell('older', at(index + 1), { ...sale, registerId: 1 }));
  // These indexes depend on the order of `sales`, so inserting or moving a sale above them changes
  // what is returned.
  const [groceries, clock] = [stored[0], stored[8]];
  if (!groceries || !clock) throw new Error('The demo sales for the returns are missing.');
  till.returnProducts('older', at(11), groceries, cash, { lines: [{ units: 0 }, { units: 1 }] });
  till.returnEverything('older', at(12), clock, mada);
}
