import type { Register } from '../registers/register-types';
import type { PosSetting } from '../core/settings/pos-settings-service';
import type { ShopSettingsRecord } from './shared-state';

/* Each of these fills one part of the shared state from the back end, unless said otherwise. */

export class SetRegisterSettings {
  static readonly type = '[SetRegisterSettings] SetRegisterSettings';
  constructor(readonly registerId: number | string) {}
}

/** Puts a register that has just been read in place of the one before, without asking the back end. */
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

/** Replaces the POS settings without asking the back end. */
export class UpdatePosSettings {
  static readonly type = '[UpdatePosSettings] UpdatePosSettings';
  constructor(readonly settings: readonly PosSetting[]) {}
}

/** Fills what is still empty with what was known at the last sign-out, without asking the back end. */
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

/** Forgets everything at sign-out, answers that are still on their way included. */
export class ResetSharedState {
  static readonly type = '[ResetSharedState] ResetSharedState';
}
