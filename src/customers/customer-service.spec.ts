/*
 * Tests `CustomerService` on a test device that is opened, signed in and closed again for each
 * test. The tests call the service as the app does and then check `device.requests` to see which
 * API was used, if any. One test runs the same steps against both APIs, and the other searches
 * offline.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerOf } from '../core/http/answer-of';
import { LocalKey } from '../core/storage/storage-keys';
import { TestDevice } from '../offline/device.testing';
import { CustomerService } from './customer-service';
import { emptyCustomer, newCustomer } from './new-customer';

let device: TestDevice;
let customers: CustomerService;

beforeEach(async () => {
  device = await TestDevice.open();
  await device.signIn('manager@example.com');
  customers = TestBed.inject(CustomerService);
});
afterEach(async () => {
  // Otherwise, the simulated offline state of `navigator.onLine` would carry over into later
  // tests.
  vi.restoreAllMocks();
  await device.close();
});

const find = async (query: string) =>
  (await answerOf(customers.getCustomers({ query, limit: 10, offset: 0 }))).result;

it('a customer who was just added can be found by code, phone number or name, with the older and the newer API', async () => {
  // The names contain "&", "+" and "=", which have a special meaning in a URL, so the search finds
  // them only if they are encoded. The gender differs because `newerCustomerRequest` changes
  // "female" to "Female".
  for (const [isNewer, name, mobileNumber, gender] of [
    [false, 'R&D + 1', '+966511111111', 'female'],
    [true, 'R&D = 2', '+966522222222', 'Female'],
  ] as const) {
    localStorage.setItem(LocalKey.posReborn, String(isNewer));
    // Forget the requests of the sign-in and the previous round, so that the check at the end of
    // the loop covers this round only.
    device.requests.length = 0;
    const { code } = await answerOf(customers.autoGenerateCustomerCode());
    expect(await answerOf(customers.getCustomerByCode(code))).toBeNull();

    // The spaces around the name and the order of the date test `newCustomer`, which trims each
    // field and turns 1990-05-31 into 31-05-1990.
    const typed = { code, mobileNumber, name: ` ${name} `, gender: 'female', birthDate: '1990-05-31' };
    const address = { buildingNo: '4410', country: 'SA' };
    const { customer } = await answerOf(
      customers.createCustomer(newCustomer({ ...emptyCustomer, ...typed, ...address })),
    );
    expect(customer).toMatchObject({ code, name, gender, birthDate: '31-05-1990' });
    expect(customer).toMatchObject({ address: { buildingNumber: '4410', countryKey: 'SA' } });

    const { id } = customer;
    expect(await answerOf(customers.getCustomerByCode(code))).toMatchObject({ id });
    const national = mobileNumber.replace('+966', '');
    // For +966511111111, these are also 0511111111, 00966511111111 and 511111111.
    for (const spelling of [mobileNumber, `0${national}`, `00966${national}`, national])
      expect(await answerOf(customers.getCustomerByMobile(spelling))).toMatchObject({ id });
    expect(await answerOf(customers.getCustomerByMobile('0599999999'))).toBeNull();
    // Search for the phone number as cashiers type it: without the country code, and with Arabic digits.
    const said = mobileNumber
      .replace('+966', '0')
      .replace(/\d/g, (digit) => String.fromCharCode(0x660 + Number(digit)));
    // The last query is only the start of the number, 051111 in Arabic digits, as when the cashier
    // is still typing.
    for (const query of [name.toLowerCase(), said, said.slice(0, 6)])
      expect(await find(query)).toMatchObject([{ id }]);
    // This checks both directions: each path contains the segment with the newer API, and none
    // does with the older API.
    expect(device.requests.every((path) => path.includes('/vostane/') === isNewer)).toBe(true);
  }
});

it('while offline, finds customers that are stored on the device', async () => {
  const database = await device.signIn('manager@example.com');
  await database.customers.put({ id: 7, name: 'Nora', code: 'N-7' });
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  expect(await find('nor')).toMatchObject([{ id: 7 }]);
  // Without a request, the customer can only have come from the device's database.
  expect(device.requests).toEqual([]);
});
