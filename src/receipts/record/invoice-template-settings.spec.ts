/*
 * Checks that the template version decides how stored settings are read: version 1 as a name-value
 * list, others as a ready object.
 */
import { expect, it } from 'vitest';
import { getInvoiceTemplateSettings } from './invoice-template-settings';

it('converts the "1" and "0" in the settings of old invoices to booleans', () => {
  // `sell.on.surepay` still has dots after renaming, so it is dropped.
  const list = Object.entries({
    'pos.inv.companyLogo': '1',
    'pos.inv.textSize': '14',
    'pos.inv.includePrice': '0',
    'sell.on.b2b': '0',
    'sell.on.surepay': '1',
  }).map(([settingName, settingValue]) => ({ settingName, settingValue }));
  // Overrides the stored "0" of `includePrice`, but only for version 1.
  const always = { displaySectionC: true, includePrice: true, includeTotal: true };

  expect(getInvoiceTemplateSettings({ templateVersionNumber: 1, settings: JSON.stringify(list) })).toEqual({
    companyLogo: true,
    textSize: '14',
    sellOnB2B: false,
    ...always,
  });
  expect(getInvoiceTemplateSettings({ templateVersionNumber: 2, settings: '{"tax":true}' })).toEqual({
    tax: true,
  });
  expect(getInvoiceTemplateSettings({})).toEqual({});
});
