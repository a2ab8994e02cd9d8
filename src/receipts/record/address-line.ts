/** The parts of an address under the names that the two back ends have for them. */
export interface AddressParts {
  readonly buildingNo?: string | null;
  readonly buildingNumber?: string | null;
  readonly streetName?: string | null;
  readonly district?: string | null;
  readonly districtName?: string | null;
  readonly city?: string | null;
  readonly zip?: string | null;
  readonly zipCode?: string | null;
  readonly additionalNumber?: string | null;
  /** such as "SA" */
  readonly countryKey?: string | null;
  readonly country?: string | null;
}

/** "7542 King Fahd Rd, Olaya, Riyadh 12345, Saudi Arabia", without gaps for what is missing. */
export function addressLine(address: AddressParts | string | null | undefined, language: string): string {
  if (!address || typeof address === 'string') return address ?? '';
  return join(', ', [
    join(' ', [address.buildingNo ?? address.buildingNumber, address.streetName]),
    address.districtName ?? address.district,
    join(' ', [address.city, address.zipCode ?? address.zip]),
    address.additionalNumber,
    countryName(address, language),
  ]);
}

function join(separator: string, parts: readonly (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(separator);
}

function countryName({ countryKey, country }: AddressParts, language: string): string | null | undefined {
  // Other texts are no codes, and would be an error.
  if (!countryKey || !/^[a-z]{2}$/i.test(countryKey)) return country ?? countryKey;
  return new Intl.DisplayNames(language, { type: 'region' }).of(countryKey.toUpperCase());
}
