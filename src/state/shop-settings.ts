import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { parseJson } from '../core/storage/parse-json';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import type { Register } from '../registers/register-types';
import { filledParts, SharedState, type SharedStateModel, type ShopSettingsRecord } from './shared-state';
import {
  RestoreSettings,
  SetPosSettings,
  SetRegisterSettings,
  SetTaxes,
  SetTemplateSettings,
  SetUserPriceConfig,
  SetUserTaxation,
  SetWeightedConfiguration,
} from './shared-state-actions';

const loads = {
  posSettings: SetPosSettings,
  templateSettings: SetTemplateSettings,
  priceConfiguration: SetUserPriceConfig,
  taxConfiguration: SetUserTaxation,
  Taxes: SetTaxes,
  weightedConfiguration: SetWeightedConfiguration,
};

const salesSettings = [
  'templateSettings',
  'posSettings',
  'Taxes',
  'priceConfiguration',
  'taxConfiguration',
] as const;

/**
 * Loads the merchant's settings, such as taxes and print templates, and returns them. If a request fails, returns the
 * last known settings.
 */
@Service()
export class ShopSettings {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);

  /**
   * Returns the settings after loading them from the back end. With `fromStore`, returns the last known settings
   * without a request.
   */
  async get<Name extends keyof typeof loads>(name: Name, fromStore = false): Promise<SharedStateModel[Name]> {
    if (!fromStore) await this.load(new loads[name]());
    return this.state[name];
  }

  /**
   * Returns the register that was chosen on this device, or an empty object if the register's data isn't known. Loads
   * the latest data from the back end first, unless `fromStore` is set.
   */
  async register(fromStore = false): Promise<Partial<Register>> {
    const registerId = parseJson<number>(this.storage.getItem(LocalKey.registerId));
    if (!fromStore && registerId !== null) await this.load(new SetRegisterSettings(registerId));
    const register = this.store.selectSnapshot(SharedState.getRegisterDetails);
    // After a failed request, the state may still contain the register that was chosen before. Don't return this
    // register.
    return register.id === registerId ? register : {};
  }

  /**
   * Loads all settings that are needed for sales. Returns `false` if a request has failed. The app then continues to
   * use the last known settings.
   */
  async refresh(): Promise<boolean> {
    const before = this.state;
    // Load the settings for weighing scales in the background, so that shops without scales don't have to wait for
    // them.
    void this.get('weightedConfiguration');
    await Promise.all([this.register(), ...salesSettings.map((name) => this.get(name))]);
    const { state } = this;
    return (['register', ...salesSettings] as const).every((name) => state[name] !== before[name]);
  }

  /**
   * Returns whether the shop's tax setting has been loaded. This setting says whether prices include tax, and the app
   * can't calculate correct totals without it. If the setting is missing, this method also starts loading it.
   */
  async arePricesKnown(): Promise<boolean> {
    const isKnown = Object.keys(await this.get('priceConfiguration', true)).length > 0;
    if (!isKnown) void this.get('priceConfiguration');
    return isKnown;
  }

  /**
   * Returns the settings that the app saves at sign-out, so that the next user can sell even if the back end doesn't
   * answer. The register is left out, because each user chooses one. The subscribed apps are left out, because they are
   * loaded at each sign-in.
   */
  settingsForNextUser(): Partial<ShopSettingsRecord> {
    return filledParts({ ...this.state, register: {}, SubscribedApps: [] });
  }

  restore(settings: Partial<ShopSettingsRecord>): void {
    this.store.dispatch(new RestoreSettings(settings));
  }

  private get state(): SharedStateModel {
    return this.store.selectSnapshot(
      (state: { SharedStateModel: SharedStateModel }) => state.SharedStateModel,
    );
  }

  private async load(action: object): Promise<void> {
    await firstValueFrom(this.store.dispatch(action), { defaultValue: undefined });
  }
}
