import { type PosSettingKey, SETTING_VALUE_OFF } from '../app-constants';
import type { PosSetting } from './pos-settings-service';
import { settingValueOf } from './setting-value-of';

/** Whether a setting is on. A setting that the merchant doesn't have counts as off. */
export function isSettingOn(settings: readonly PosSetting[], name: PosSettingKey): boolean {
  return (settingValueOf(settings, name) ?? SETTING_VALUE_OFF) !== SETTING_VALUE_OFF;
}
