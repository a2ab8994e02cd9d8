/**
 * The parts of an address. Some parts have two fields, such as `zip` and `zipCode`, because the back end doesn't
 * always use the same name.
 */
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
  /** The code of the country, such as "SA". */
  readonly countryKey?: string | null;
  readonly country?: string | null;
}

/**
 * Formats an address on one line, such as "7542 King Fahd Rd, Olaya, Riyadh 12345, Saudi Arabia". Missing parts are
 * left out together with their commas.
 */
export function addressLine(address: AddressParts | string | null | undefined, language: string): string {
  if (!address || typeof address === 'string') return address ?? '';
  return join(language === 'ar' ? '، ' : ', ', [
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
  // `Intl.DisplayNames` throws an error for strings that can't be a country code. In this case, return `country`
  // instead.
  if (!countryKey || !/^[a-z]{2}$/i.test(countryKey)) return country ?? countryKey;
  return new Intl.DisplayNames(language, { type: 'region' }).of(countryKey.toUpperCase());
}
