/*
 * Checks that complete or unfinished phone numbers fill `mobileNumber`, other text fills `name`,
 * and the remaining fields stay empty.
 */
import { expect, it } from 'vitest';
import { emptyCustomer, searchedCustomer } from './new-customer';

it.each([
  ['٠٥١٢ ٣٤٥ ٦٧٨', { mobileNumber: '0512345678' }],
  ['+9665123', { mobileNumber: '+9665123' }],
  ['Ali 5', { name: 'Ali 5' }],
])('uses the search text as the customer’s phone number or name: "%s" becomes %j', (searched, known) => {
  expect(searchedCustomer(searched)).toEqual({ ...emptyCustomer, ...known });
});
