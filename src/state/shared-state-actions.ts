import type { PosSetting } from '../core/settings/pos-settings-service';
import type { Register } from '../registers/register-types';
import type { ShopSettingsRecord } from './shared-state';

/*
 * Actions for the settings that several pages need. An action without a comment loads one group of settings from the
 * back end.
 */

export class SetRegisterSettings {
  static readonly type = '[SetRegisterSettings] SetRegisterSettings';
  constructor(readonly registerId: number | string) {}
}

/**
 * Puts a register that the app has just loaded into the shared state, so that other pages don't have to request it
 * again.
 */
export class UpdateRegister {
  static readonly type = '[UpdateRegister] UpdateRegister';
  constructor(readonly register: Register) {}
}

export class SetPosSettings {
  static readonly type = '[SetPosSettings] SetPosSettings';
}

export class SetTemplateSettings {
  static readonly type = '[SetTemplateSettings] SetTemplateSettings';
}

/** Replaces the POS settings in the state without a request to the back end. */
export class UpdatePosSettings {
  static readonly type = '[UpdatePosSettings] UpdatePosSettings';
  constructor(readonly settings: readonly PosSetting[]) {}
}

/**
 * Restores the shop's settings that were saved at the last sign-out, so that the app can use them before the back end
 * has answered. Settings that are already loaded stay unchanged.
 */
export class RestoreSettings {
  static readonly type = '[RestoreSettings] RestoreSettings';
  constructor(readonly settings: Partial<ShopSettingsRecord>) {}
}

export class SetUserPriceConfig {
  static readonly type = '[SetUserPriceConfig] SetUserPriceConfig';
}

export class SetUserTaxation {
  static readonly type = '[SetUserTaxation] SetUserTaxation';
}

export class SetTaxes {
  static readonly type = '[SetTaxes] SetTaxes';
}

export class SetWeightedConfiguration {
  static readonly type = '[SetWeightedConfiguration] SetWeightedConfiguration';
}

export class SetSubscribedApps {
  static readonly type = '[SetSubscribedApps] SetSubscribedApps';
}

/** Clears the state at sign-out and cancels the running requests, so that no late response fills the state again. */
export class ResetSharedState {
  static readonly type = '[ResetSharedState] ResetSharedState';
}
