import { paymentMethods } from '../registers/demo-registers';
import type { Family } from '../returns/refund-of';
import { one, type DemoSale } from '../sales/demo-sale';
import type { DemoTill, Returned } from './till';

const { cash, mada, velmoPay } = paymentMethods;

interface Example {
  readonly sale: Omit<DemoSale, 'registerId'>;
  readonly returned?: Returned;
}

/**
 * Returns a list of demo sales for the older or the newer API of the back end. The two lists contain different serial
 * numbers and gift cards, because each of these can be sold only once.
 */
function examplesFor(family: Family): readonly Example[] {
  const isOlder = family === 'older';
  const [phones, inPacks] = isOlder
    ? [
        ['PH-1006', 'PH-1007', 'PH-1008'],
        ['PH-0901', 'PH-0902', 'PH-0903', 'PH-0904'],
      ]
    : [
        ['PH-1005', 'PH-0909', 'PH-0910'],
        ['PH-0905', 'PH-0906', 'PH-0907', 'PH-0908'],
      ];
  const back = { units: 1 };
  return [
    { sale: { lines: [one('9070'), one('9045')], paidWith: [cash] } },
    { sale: { lines: [{ sku: '9050', quantity: 2 }], paidWith: [cash], unpaid: 40, customerId: 14 } },
    { sale: { lines: [one('2009')], paidWith: [cash], unpaid: 'everything', customerId: 21 } },
    { sale: { lines: [{ sku: '2011', quantity: 3 }], paidWith: [cash] }, returned: { lines: [back] } },
    { sale: { lines: [one('2014')], paidWith: [mada] }, returned: { lines: [back] } },
    // With the promotion "buy two, get one free", two of the six muffins are free. The customer returns three muffins,
    // of which one was free.
    {
      sale: { lines: [{ sku: '6403', quantity: 6 }], paidWith: [cash] },
      returned: { lines: [{ units: 2, cheaper: 1 }], groups: 1 },
    },
    {
      sale: { lines: [{ sku: '5001', quantity: 3, serials: phones }], paidWith: [mada] },
      returned: { lines: [{ units: 1, tracks: phones.slice(0, 1) }] },
    },
    {
      sale: {
        lines: [
          {
            sku: '5101',
            quantity: 15,
            batches: [
              { id: 1, trackNo: 'Y-01', availableQuantity: 5, quantity: 5 },
              { id: 2, trackNo: 'Y-02', availableQuantity: 10, quantity: 10 },
            ],
          },
        ],
        paidWith: [cash],
      },
    },
    { sale: { lines: [{ sku: '5002', quantity: 2, serials: inPacks }], paidWith: [mada] } },
    {
      sale: {
        lines: [{ sku: '6001', quantity: 2, extras: [{ id: 2, quantity: 2 }], discount: { rate: 0.2 } }],
        paidWith: [cash],
      },
    },
    { sale: { lines: [one('2009'), one('9030')], invoiceDiscount: 0.1, paidWith: [cash] } },
    { sale: { lines: [one('2014'), { ...one('2014'), discount: { rate: 0.25 } }], paidWith: [cash] } },
    {
      sale: {
        lines: [
          { sku: '03001', quantity: 1.25 },
          {
            ...one('8001'),
            eCards: [isOlder ? { id: 1, code: '8001-15838' } : { id: 3, code: '8001-31676' }],
          },
          one('7001'),
        ],
        paidWith: [cash],
      },
    },
    { sale: { lines: [{ sku: '2013', quantity: 4 }, one('2011'), one('2012')], paidWith: [cash] } },
    { sale: { lines: [{ sku: '9070', quantity: 2 }], paidWith: [cash, [velmoPay, 100]] } },
    {
      sale: {
        lines: [one('1001'), one('2001')],
        paidWith: [cash],
        salesman: { id: 3, name: 'Huda' },
        notes: 'Gift: please leave the price off',
      },
    },
  ];
}

/**
 * Makes one sale of each kind, such as a sale on credit, a sale with a return and an offline sale. The demo data then
 * has an example of everything that the app and the receipts show differently.
 */
export function sellOneOfEachKind(till: DemoTill, family: Family, opening: Date): void {
  const times = Array.from(
    { length: 30 },
    (_, index) => new Date(opening.getTime() + (index + 1) * 20 * 60_000),
  );
  const next = () => times.shift() ?? opening;
  for (const { sale, returned } of examplesFor(family)) {
    const stored = till.sell(family, next(), { ...sale, registerId: 1 });
    if (returned) till.returnProducts(family, next(), stored, sale.paidWith[0], returned);
  }
  const plain: DemoSale = { registerId: 1, lines: [one('2009'), one('2011')], paidWith: [cash] };
  till.sellOffline(family, next(), plain);
  if (family === 'newer') return;
  till.sell(family, next(), plain, { printLayout: 'A4' });
  till.sell(family, next(), plain, { printLanguage: 'en' });
  till.sellBeforeTemplates(next(), plain);
}
