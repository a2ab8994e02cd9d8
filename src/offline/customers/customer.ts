/** A customer of the merchant. Only the id is sure to be there; without a name none is ever shown. */
export interface Customer {
  readonly id: number;
  readonly name?: string | null;
  /** unique, as is the mobile number */
  readonly code?: string | null;
  readonly mobileNumber?: string | null;
  readonly email?: string | null;
  readonly vatNumber?: string | null;
  /** ten characters where it is known */
  readonly commercialRegisterNumber?: string | null;
  readonly nationalId?: string | null;
  /** dd-MM-yyyy */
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

/** The same address as the newer back end writes it. */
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
