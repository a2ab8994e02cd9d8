import { expect, it } from 'vitest';
import { emptyCustomer, searchedCustomer } from './new-customer';

it.each([
  ['٠٥١٢ ٣٤٥ ٦٧٨', { mobileNumber: '0512345678' }],
  ['+9665123', { mobileNumber: '+9665123' }],
  ['Ali 5', { name: 'Ali 5' }],
])('uses the search text "%s" as the phone number or name of a new customer', (searched, known) => {
  expect(searchedCustomer(searched)).toEqual({ ...emptyCustomer, ...known });
});
