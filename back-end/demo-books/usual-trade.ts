import { paymentMethods } from '../registers/demo-registers';
import type { DemoCartLine } from '../sales/demo-cart';
import type { DemoSale } from '../sales/demo-sale';
import type { Merchant } from '../state';
import type { DemoTill } from './till';

const skus = [
  ...['1001', '100', '12', '112', 'A&B/1 x', '2009', '2011', '2013', '2014', '2012'],
  ...['4001', '4006', '6001', '6101', '6104', '6201', '6401', '6402', '6403', '7002'],
  ...['9010', '9022', '9035', '9048', '9061', '9070'],
];
const { cash, mada, transfer, storeCredit, velmoPay } = paymentMethods;
const methods = [cash, mada, cash, velmoPay, mada, transfer, cash, storeCredit];
/** The registers with random demo sales, and whether each register uses the older or the newer API of the back end. */
const tills = [
  [1, 'older'],
  [8, 'newer'],
  [6, 'older'],
  [9, 'newer'],
] as const;
/** The IDs of customers who buy on credit. */
const debtors = [14, 21, 35];

/**
 * Makes one or two random sales for a day. The random numbers depend only on `day`, so the back end creates the same
 * sales whenever it starts.
 */
export function sellOnDay(till: DemoTill, { staff }: Merchant, day: number, opening: Date): void {
  const random = randomNumbers(1000 - day);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)] as T;
  const salesmen = staff.filter(({ status }) => status === 'Active');
  const count = 1 + Math.floor(random() * 2);
  for (let index = 0; index < count; index += 1) {
    const [registerId, family] = tills[(index * 2 - day) % tills.length] ?? tills[0];
    const at = new Date(opening.getTime() + (index + random()) * 6 * 60 * 60 * 1000);
    const lines = Array.from({ length: 1 + Math.floor(random() * 3) }, (): DemoCartLine => ({
      sku: pick(skus),
      quantity: 1 + Math.floor(random() * 3),
    }));
    const isOnCredit = random() < 0.06;
    const { id, name } = pick(salesmen);
    const method = pick(methods);
    const sale: DemoSale = {
      registerId,
      lines: lines.filter(({ sku }, position) => lines.findIndex((line) => line.sku === sku) === position),
      paidWith: [method],
      salesman: { id, name },
      // Store credit always needs a customer. The next two lines may replace this customer with a random one.
      ...(method === storeCredit && { customerId: 100 }),
      ...(random() < 0.3 && { customerId: 100 + Math.floor(random() * 100) }),
      ...(isOnCredit && { customerId: pick(debtors), unpaid: 'everything' }),
    };
    const stored = till.sell(family, at, sale);
    if (day % 9 === 0) Object.assign(stored, { orderReference: `W-${900 - day}` });
    if (random() < 0.1) {
      till.returnEverything(family, new Date(at.getTime() + 60 * 60 * 1000), stored, method);
    }
  }
}

/** Returns a generator of pseudo-random numbers between 0 and 1. The same seed always gives the same numbers. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
