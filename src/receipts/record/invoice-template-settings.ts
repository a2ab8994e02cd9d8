import { PosSettingV1Name, SETTING_VALUE_OFF, SETTING_VALUE_ON } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import type { TemplateSettings } from '../../core/settings/print-template';
import { parseJson } from '../../core/storage/parse-json';
import type { LegacyPosInvoice } from './legacy-pos-invoice';

const PREFIX = 'pos.inv.';

/**
 * Returns the settings for the receipt of an invoice, as they were when the invoice was created. So a receipt that is
 * printed again looks like the original.
 */
export function getInvoiceTemplateSettings(
  invoice: Pick<LegacyPosInvoice, 'settings' | 'templateVersionNumber'>,
): TemplateSettings {
  const text = invoice.settings ?? null;
  return invoice.templateVersionNumber === 1
    ? fromPosSettings(parseJson<PosSetting[]>(text) ?? [])
    : (parseJson<TemplateSettings>(text) ?? {});
}

/**
 * Reads the settings of old invoices, which were created before receipt templates existed. These settings are a list of
 * names and values. A value is "1", "0" or another string.
 */
function fromPosSettings(list: readonly PosSetting[]): TemplateSettings {
  const entries = list
    .map(({ settingName, settingValue }) => [flatName(settingName), valueOf(settingValue)] as const)
    .filter(([name]) => !name.includes('.'));
  // Switch on prices and totals, whatever the stored settings say. Receipts of old invoices have always shown both.
  const always = { displaySectionC: true, includePrice: true, includeTotal: true };
  return { ...Object.fromEntries(entries), ...always };
}

function flatName(name: string): string {
  const renamed: Readonly<Record<string, string>> = PosSettingV1Name;
  return renamed[name] ?? name.replace(PREFIX, '');
}

function valueOf(value: string): boolean | string {
  return value === SETTING_VALUE_ON || (value === SETTING_VALUE_OFF ? false : value);
}
