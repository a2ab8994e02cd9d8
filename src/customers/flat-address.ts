import type { Customer, CustomerAddress } from '../offline/customers/customer';

type FlatAddress = Pick<
  Customer,
  'countryKey' | 'city' | 'district' | 'streetName' | 'buildingNo' | 'additionalNumber' | 'zip'
>;

/** Newer customers have their address in a record of its own. Their flat fields count first. */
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
