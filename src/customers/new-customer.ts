import { toWesternDigits } from '../core/text/to-western-digits';
import type { Customer, CustomerAddress } from '../offline/customers/customer';
import { nationalNumber, nationalStart } from '../offline/customers/national-number';

/** What a cashier can tell of a new customer, in the older back end's words and order. */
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
  /** yyyy-MM-dd while it is typed, dd-MM-yyyy on its way */
  birthDate: '',
  /** "male" or "female" */
  gender: '',
  zip: '',
  vatNumber: '',
  /** such as "SA" */
  country: '',
};
export type CustomerForm = typeof emptyCustomer;

/** Somebody whom a search didn't find: by their phone number, or else by their name. */
export function searchedCustomer(text: string): CustomerForm {
  const digits = toWesternDigits(text).replace(/[\s-]/g, '');
  const isPhoneNumber = (nationalNumber(digits) ?? nationalStart(digits)) !== undefined;
  return { ...emptyCustomer, ...(isPhoneNumber ? { mobileNumber: digits } : { name: text }) };
}

/** As it is sent: without the fields that are empty. */
export type NewCustomer = Partial<CustomerForm>;

export function newCustomer(form: CustomerForm): NewCustomer {
  const birthDate = form.birthDate.split('-').reverse().join('-');
  return Object.fromEntries(
    Object.entries({ ...form, birthDate })
      .map(([field, text]) => [field, text.trim()] as const)
      .filter(([, text]) => text !== ''),
  );
}

/** What the newer back end wants to have instead. */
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
