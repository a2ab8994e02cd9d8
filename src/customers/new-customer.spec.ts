import { expect, it } from 'vitest';
import { emptyCustomer, searchedCustomer } from './new-customer';

it.each([
  ['٠٥١٢ ٣٤٥ ٦٧٨', { mobileNumber: '0512345678' }],
  ['+9665123', { mobileNumber: '+9665123' }],
  ['Ali 5', { name: 'Ali 5' }],
])('uses "%s" as a new customer’s phone number if it looks like one, else as the name', (searched, known) => {
  expect(searchedCustomer(searched)).toEqual({ ...emptyCustomer, ...known });
});
