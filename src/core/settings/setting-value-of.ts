import type { PosSettingKey } from '../app-constants';
import type { PosSetting } from './pos-settings-service';

/** Returns `undefined` if the merchant doesn't have this setting. */
export function settingValueOf(settings: readonly PosSetting[], name: PosSettingKey): string | undefined {
  return settings.find(({ settingName }) => settingName === name)?.settingValue;
}
