import { type PosSettingKey, SETTING_VALUE_OFF } from '../app-constants';
import type { PosSetting } from './pos-settings-service';
import { settingValueOf } from './setting-value-of';

/** For what a merchant has to switch on first. */
export function isSwitchedOn(settings: readonly PosSetting[], name: PosSettingKey): boolean {
  return (settingValueOf(settings, name) ?? SETTING_VALUE_OFF) !== SETTING_VALUE_OFF;
}
