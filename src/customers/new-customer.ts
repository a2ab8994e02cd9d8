import { toWesternDigits } from '../core/text/to-western-digits';
import type { Customer, CustomerAddress } from '../offline/customers/customer';
import { nationalNumber, nationalPrefix } from '../offline/customers/national-number';

/**
 * All fields that a cashier can fill in for a new customer. The field names are the same as in requests to the back
 * end's older API.
 */
export const emptyCustomer = {
  code: '',
  name: '',
  email: '',
  mobileNumber: '',
  buildingNo: '',
  city: '',
  district: '',
  streetName: '',
  additionalNumber: '',
  notes: '',
  /** The format is yyyy-MM-dd in the form, and dd-MM-yyyy in the request that saves the customer. */
  birthDate: '',
  /** "male", "female" or empty. */
  gender: '',
  zip: '',
  vatNumber: '',
  /** The code of the country, such as "SA". */
  country: '',
};
export type CustomerForm = typeof emptyCustomer;

/**
 * Returns the initial values of the form for a new customer. `text` is the search text for which no customer was found.
 * If `text` looks like a phone number, it becomes the customer's phone number, otherwise the name.
 */
export function searchedCustomer(text: string): CustomerForm {
  const digits = toWesternDigits(text).replace(/[\s-]/g, '');
  const isPhoneNumber = (nationalNumber(digits) ?? nationalPrefix(digits)) !== undefined;
  return { ...emptyCustomer, ...(isPhoneNumber ? { mobileNumber: digits } : { name: text }) };
}

/** The data of a new customer that the app sends to the back end. Empty fields are left out. */
export type NewCustomer = Partial<CustomerForm>;

export function newCustomer(form: CustomerForm): NewCustomer {
  const birthDate = form.birthDate.split('-').reverse().join('-');
  return Object.fromEntries(
    Object.entries({ ...form, birthDate })
      .map(([field, text]) => [field, text.trim()] as const)
      .filter(([, text]) => text !== ''),
  );
}

/** The data of a new customer in the format of the back end's newer API. */
export type RebornCustomerRequest = Omit<Partial<Customer>, 'id' | 'address'> & {
  readonly address: CustomerAddress;
};

export function newerCustomerRequest(customer: NewCustomer): RebornCustomerRequest {
  const { buildingNo, streetName, city, district, zip, country, additionalNumber, gender, ...person } =
    customer;
  return {
    ...person,
    gender: gender && gender.charAt(0).toUpperCase() + gender.slice(1),
    address: {
      buildingNumber: buildingNo,
      streetName,
      city,
      district,
      zip,
      countryKey: country,
      source: 'POS',
      additionalNumber,
    },
  };
}
