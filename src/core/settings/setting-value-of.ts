import type { PosSettingKey } from '../app-constants';
import type { PosSetting } from './pos-settings-service';

/** Undefined for a setting that the merchant doesn’t have. */
export function settingValueOf(settings: readonly PosSetting[], name: PosSettingKey): string | undefined {
  return settings.find(({ settingName }) => settingName === name)?.settingValue;
}
