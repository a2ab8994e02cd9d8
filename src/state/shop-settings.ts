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

/** Every sale is made by them. */
const salesSettings = [
  'templateSettings',
  'posSettings',
  'Taxes',
  'priceConfiguration',
  'taxConfiguration',
] as const;

/** Loads the merchant's settings into the shared state. A load that fails gives what was known before. */
@Service()
export class ShopSettings {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);

  /** `fromStore` asks no back end. */
  async get<Name extends keyof typeof loads>(name: Name, fromStore = false): Promise<SharedStateModel[Name]> {
    if (!fromStore) await this.load(new loads[name]());
    return this.state[name];
  }

  /** The one that was chosen on this device. */
  async register(fromStore = false): Promise<Partial<Register>> {
    const registerId = parseJson<number>(this.storage.getItem(LocalKey.registerId));
    if (!fromStore && registerId !== null) await this.load(new SetRegisterSettings(registerId));
    const register = this.store.selectSnapshot(SharedState.getRegisterDetails);
    // A failed load leaves what was there: perhaps the register before this one.
    return register.id === registerId ? register : {};
  }

  /** Asks for all that sales are made by. False when something had no answer: there the last known ones hold. */
  async refresh(): Promise<boolean> {
    const before = this.state;
    // Not every shop has scales.
    void this.get('weightedConfiguration');
    await Promise.all([this.register(), ...salesSettings.map((name) => this.get(name))]);
    const { state } = this;
    return (['register', ...salesSettings] as const).every((name) => state[name] !== before[name]);
  }

  /**
   * Whether totals can be right: after a sign-in the device hasn't heard yet whether prices include their tax. Asks
   * for the next time.
   */
  async arePricesKnown(): Promise<boolean> {
    const isKnown = Object.keys(await this.get('priceConfiguration', true)).length > 0;
    if (!isKnown) void this.get('priceConfiguration');
    return isKnown;
  }

  /** What the next user can sell by. The register is theirs to choose, and the sign-in brings the apps. */
  known(): Partial<ShopSettingsRecord> {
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
