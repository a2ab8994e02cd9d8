/** A customer of the merchant. Only the ID is always known. The app doesn't show customers without a name. */
export interface Customer {
  readonly id: number;
  readonly name?: string | null;
  /**
   * A code that the merchant has given to the customer. No two customers have the same code or the same mobile number.
   */
  readonly code?: string | null;
  readonly mobileNumber?: string | null;
  readonly email?: string | null;
  readonly vatNumber?: string | null;
  /** The number of the customer's company in the commercial register. It always has ten characters. */
  readonly commercialRegisterNumber?: string | null;
  readonly nationalId?: string | null;
  /** The date of birth in the format dd-MM-yyyy. */
  readonly birthDate?: string | null;
  readonly gender?: string | null;
  readonly notes?: string | null;
  readonly zip?: string | null;
  readonly countryKey?: string | null;
  readonly city?: string | null;
  readonly district?: string | null;
  readonly streetName?: string | null;
  readonly buildingNo?: string | null;
  readonly additionalNumber?: string | null;
  readonly address?: CustomerAddress | null;
  readonly CustomFieldsData?: readonly {
    readonly value?: string | null;
    readonly customFieldJSON?: { readonly name: string };
  }[];
}

/**
 * The customer's address in the back end's newer API. In the older API, the fields of the address are directly in
 * `Customer`.
 */
export interface CustomerAddress {
  readonly countryKey?: string | null;
  readonly city?: string | null;
  readonly district?: string | null;
  readonly streetName?: string | null;
  readonly buildingNumber?: string | null;
  readonly additionalNumber?: string | null;
  readonly zip?: string | null;
  readonly source?: string | null;
}
