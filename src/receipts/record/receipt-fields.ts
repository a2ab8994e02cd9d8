import type { ReceiptField } from './sale-receipt';

interface CustomField {
  readonly customFieldJSON?: { readonly name?: string } | null;
  readonly value?: string | number | boolean | null;
}

/**
 * Returns the custom fields for a receipt, without the empty ones. Merchants define these fields themselves, such as
 * "Warranty" for their products. The parameter is an array of `unknown`, because the fields are stored as JSON without
 * a fixed format.
 */
export function receiptFields(fields: readonly unknown[] | null | undefined): ReceiptField[] {
  return ((fields as readonly CustomField[] | null | undefined) ?? []).flatMap(
    ({ customFieldJSON, value }) =>
      value === null || value === undefined || value === ''
        ? []
        : { name: customFieldJSON?.name ?? '', value: String(value) },
  );
}
