import type { ReceiptField } from './sale-receipt';

interface CustomField {
  readonly customFieldJSON?: { readonly name?: string; readonly addToReceiptOption?: boolean } | null;
  readonly value?: string | number | boolean | null;
}

/** The merchant's own fields that have a value. The back ends keep them as JSON, in whatever form they came. */
export function receiptFields(fields: readonly unknown[] | null | undefined): ReceiptField[] {
  return ((fields as readonly CustomField[] | null | undefined) ?? []).flatMap(
    ({ customFieldJSON, value }) =>
      value === null || value === undefined || value === ''
        ? []
        : { name: customFieldJSON?.name ?? '', value: String(value) },
  );
}
