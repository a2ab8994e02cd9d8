/*
 * Derives a whole customer from the ID alone, with no random values. The ID picks the two names,
 * the code and the mobile number, and its range or divisibility then decides which extra fields
 * are added.
 */
import type { Customer } from './customer-book';

const firstNames = [
  'محمد',
  'نورة',
  'عبدالله',
  'سارة',
  'خالد',
  'هدى',
  'فهد',
  'ريم',
  'سلطان',
  'منى',
  'تركي',
  'Layla',
  'Adam',
];
const familyNames = [
  'العتيبي',
  'القحطاني',
  'الغامدي',
  'الحربي',
  'الشهري',
  'الدوسري',
  'الزهراني',
  'المطيري',
  'Haddad',
];

/** Creates a demo customer. The same ID always gives the same customer. */
export function demoCustomer(id: number): Customer {
  const first = firstNames[id % firstNames.length] ?? '';
  // The family name moves on only after all 13 first names have been used. ID 14 takes first name
  // 14 % 13 = 1 and family name floor(14 / 13) = 1, so pairs repeat after 13 × 9 = 117 IDs.
  const family = familyNames[Math.floor(id / firstNames.length) % familyNames.length] ?? '';
  const person = { id, code: String(1000 + id), name: `${first} ${family}`, mobileNumber: mobileNumber(id) };
  if (id === 1) return { ...person, ...company };
  // This check comes before the one for multiples of 4, so IDs 4, 8 and 12 get a VAT number but no
  // email.
  if (id > 2 && id <= 12) return { ...person, vatNumber: `3100000${String(id).padStart(5, '0')}003` };
  return id % 4 === 0
    ? { ...person, email: `customer${id}@example.com`, city: 'Riyadh', countryKey: 'SA' }
    : person;
}

function mobileNumber(id: number): string {
  return `+9665${String(id).padStart(8, '0')}`;
}

const company: Partial<Customer> = {
  name: 'شركة النور للتجارة',
  email: 'accounts@alnoor.example.com',
  vatNumber: '310123456700003',
  commercialRegisterNumber: '1010987654',
  countryKey: 'SA',
  city: 'Riyadh',
  district: 'Al Malaz',
  streetName: 'Jarir Street',
  buildingNo: '4410',
  additionalNumber: '6621',
  zip: '12836',
  notes: 'Pays at the end of the month',
  customFields: [{ name: 'Contract number', value: 'C-2041' }],
};
