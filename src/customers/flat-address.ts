import type { Customer, CustomerAddress } from '../offline/customers/customer';

type FlatAddress = Pick<
  Customer,
  'countryKey' | 'city' | 'district' | 'streetName' | 'buildingNo' | 'additionalNumber' | 'zip'
>;

/**
 * Returns the customer's address as separate fields. Customers of the newer API family have these fields in a nested
 * `address`. If a customer has both, the separate fields are used.
 */
export function flatAddress(customer: Customer): FlatAddress {
  const nested: CustomerAddress = customer.address ?? {};
  return {
    countryKey: customer.countryKey || nested.countryKey,
    city: customer.city || nested.city,
    district: customer.district || nested.district,
    streetName: customer.streetName || nested.streetName,
    buildingNo: customer.buildingNo || nested.buildingNumber,
    additionalNumber: customer.additionalNumber || nested.additionalNumber,
    zip: customer.zip || nested.zip,
  };
}
