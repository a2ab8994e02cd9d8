/** A custom field that the merchant has added to products or customers, with its value. */
export interface CustomFieldData {
  readonly value?: string | null;
  readonly customFieldJSON?: {
    readonly name?: string | null;
    readonly addToReceiptOption?: boolean;
  } | null;
}

/** Returns the names and values of the custom fields that the merchant wants on receipts. */
export function receiptFields(fields: readonly CustomFieldData[] = []): CustomFieldData[] {
  return fields
    .filter(({ customFieldJSON }) => customFieldJSON?.addToReceiptOption)
    .map(({ value, customFieldJSON }) => ({
      value: value ?? null,
      customFieldJSON: { name: customFieldJSON?.name ?? '' },
    }));
}
