import type { Customer, CustomerAddress } from '../offline/customers/customer';

type FlatAddress = Pick<
  Customer,
  'countryKey' | 'city' | 'district' | 'streetName' | 'buildingNo' | 'additionalNumber' | 'zip'
>;

/**
 * Returns the customer's address. The back end's newer API sends the fields of the address in `customer.address`, and
 * the older API sends them directly in `customer`.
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
