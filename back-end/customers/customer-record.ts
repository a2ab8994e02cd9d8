/*
 * Converts a stored customer to the record in API responses. Address fields appear both at the top
 * level and in `address`, where `buildingNo` is called `buildingNumber`.
 */
import type { Customer } from './customer-book';

export function customerRecord(customer: Customer) {
  const { customFields = [], ...fields } = customer;
  const { countryKey, city, district, streetName, buildingNo, additionalNumber, zip } = customer;
  return {
    ...fields,
    CustomFieldsData: customFields.map(({ name, value }) => ({ value, customFieldJSON: { name } })),
    address: {
      countryKey,
      city,
      district,
      streetName,
      buildingNumber: buildingNo,
      additionalNumber,
      zip,
      source: 'POS',
    },
  };
}
