/*
 * Finds a setting by its exact key. The first match wins, and a missing setting gives undefined.
 */
import type { PosSettingKey } from '../app-constants';
import type { PosSetting } from './pos-settings-service';

export function settingValueOf(settings: readonly PosSetting[], name: PosSettingKey): string | undefined {
  return settings.find(({ settingName }) => settingName === name)?.settingValue;
}
