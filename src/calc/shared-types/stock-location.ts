/** A shop or warehouse of the merchant. The back end may leave out any of these fields. */
export class StockLocation {
  id?: number;
  name?: string | null;
  description?: string | null;
  isActive?: boolean;
  isDefault?: boolean;
  countryKey?: string | null;
  country?: string | null;
  city?: string | null;
  buildingNo?: string | null;
  additionalNumber?: string | null;
  zipCode?: string | null;
  streetName?: string | null;
  districtName?: string | null;
  code?: string | null;
}
