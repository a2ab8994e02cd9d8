/** A field that the merchant added to products or customers. */
export interface CustomFieldData {
  readonly value?: string | null;
  readonly customFieldJSON?: {
    readonly name?: string | null;
    readonly addToReceiptOption?: boolean;
  } | null;
}

/** The fields that the merchant prints on receipts, reduced to what is printed. */
export function receiptFields(fields: readonly CustomFieldData[] = []): CustomFieldData[] {
  return fields
    .filter(({ customFieldJSON }) => customFieldJSON?.addToReceiptOption)
    .map(({ value, customFieldJSON }) => ({
      value: value ?? null,
      customFieldJSON: { name: customFieldJSON?.name ?? '' },
    }));
}
