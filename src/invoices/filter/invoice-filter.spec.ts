/*
 * Checks how one shared filter becomes the request for the invoice list and the row of chips. No
 * test changes that filter; variants are spread copies, so the tests don't depend on their order.
 */
import { expect, it } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { chipsOf, clearFilter, type InvoiceFilter, queryOf } from './invoice-filter';

const method = (id: number, name: string, isChecked: boolean) => ({
  id,
  name,
  type: PaymentMethodType.CARD,
  isChecked,
});
/**
 * Visa must stay unticked: if all three methods were ticked, `payment` would be empty instead of
 * "1|2".
 */
const filter: InvoiceFilter = {
  date: '2024-03-05',
  productName: 'Kettle',
  customer: { id: 4, name: 'Nasser' },
  serialNumber: '',
  invoiceNumber: '',
  payments: [method(1, 'Cash', true), method(2, 'Mada', true), method(3, 'Visa', false)],
};

it('the request for the invoice list contains all filters that the cashier has set', () => {
  const query = queryOf(filter);
  expect(query).toMatchObject({ customer: 'Nasser', searchVariant: 'Kettle', payment: '1|2' });
  // Months count from 0 here, so 2 is March. Both sides use the device's time zone, so the test
  // passes in any zone.
  expect([query.fromDate, query.toDate]).toEqual([
    new Date(2024, 2, 5).toUTCString(),
    new Date(2024, 2, 6).toUTCString(),
  ]);
  const typed = queryOf({ ...filter, invoiceNumber: 'S٢٠٢٧٠١٠٢-١٥٣', serialNumber: 'PH-١٠٠١' });
  expect(typed).toMatchObject({ invoiceNumber: 'S20270102-153', serialNumber: 'PH-1001' });
  const everyMethod = filter.payments.map((each) => ({ ...each, isChecked: true }));
  expect(queryOf({ ...filter, payments: everyMethod }).payment).toBe('');
});

it('each chip above the invoice list removes only its own filter', () => {
  const chips = chipsOf(filter);
  expect(chips.map(({ text }) => text)).toEqual(['05-03-2024', 'Kettle', 'Nasser', 'Cash', 'Mada']);
  // Chips are compared by text, so the texts in `filter` must differ from each other.
  for (const [index, { rest }] of chips.entries()) {
    const others = chips.filter((_, other) => other !== index).map(({ text }) => text);
    expect(chipsOf(rest).map(({ text }) => text)).toEqual(others);
  }
  expect(chipsOf(clearFilter(filter))).toEqual([]);
});
