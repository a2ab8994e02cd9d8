import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Action, type NgxsOnInit, Selector, State, type StateContext } from '@ngxs/store';
import { catchError, EMPTY, filter, type Observable, Subject, takeUntil, tap, timeout } from 'rxjs';
import { TaxationType } from '../core/app-constants';
import { RegisterStatus } from '../core/app-enums';
import { ANSWER_LIMIT_MS } from '../core/http/answer-of';
import { isDefined } from '../core/is-defined';
import { AppService, type SubscribedApp } from '../core/settings/app-service';
import { AssignPrintersService } from '../core/settings/assign-printers-service';
import {
  type PosSetting,
  PosSettingsService,
  type WeightedProductConfiguration,
} from '../core/settings/pos-settings-service';
import type { PrintTemplate } from '../core/settings/print-template';
import {
  type PriceConfiguration,
  type Tax,
  type TaxConfiguration,
  TaxService,
} from '../core/settings/tax-service';
import { RegisterService } from '../registers/register-service';
import type { Register } from '../registers/register-types';
import {
  ResetSharedState,
  RestoreSettings,
  SetPosSettings,
  SetRegisterSettings,
  SetSubscribedApps,
  SetTaxes,
  SetTemplateSettings,
  SetUserPriceConfig,
  SetUserTaxation,
  SetWeightedConfiguration,
  UpdatePosSettings,
  UpdateRegister,
} from './shared-state-actions';

/** The merchant's settings that several pages need. The app loads them from the back end. */
export interface SharedStateModel {
  /** An empty object until a register is chosen. */
  readonly register: Partial<Register>;
  readonly posSettings: readonly PosSetting[];
  readonly templateSettings: readonly PrintTemplate[];
  readonly priceConfiguration: PriceConfiguration;
  readonly taxConfiguration: TaxConfiguration;
  readonly Taxes: readonly Tax[];
  readonly weightedConfiguration: WeightedProductConfiguration;
  readonly SubscribedApps: readonly SubscribedApp[];
}

/** The settings that are the same for all registers and for all users of the shop. */
export type ShopSettingsRecord = Omit<SharedStateModel, 'register' | 'SubscribedApps'>;

const defaults: SharedStateModel = {
  register: {},
  posSettings: [],
  templateSettings: [],
  priceConfiguration: {},
  taxConfiguration: {},
  Taxes: [],
  weightedConfiguration: {},
  SubscribedApps: [],
};

/**
 * The parts of the state that every sale needs, such as the taxes and the print templates. If one of these parts can't
 * be loaded, the app continues with the last known value.
 */
const slicesKeptOnFailure: readonly (keyof SharedStateModel)[] = [
  'register',
  'posSettings',
  'templateSettings',
  'priceConfiguration',
  'taxConfiguration',
  'Taxes',
];

/** The default tax setting, used if the back end has never sent one: the shop's prices don't include tax. */
const { EXCLUSIVE } = TaxationType;

@State<SharedStateModel>({ name: 'SharedStateModel', defaults })
@Injectable()
export class SharedState implements NgxsOnInit {
  private readonly registers = inject(RegisterService);
  private readonly posSettings = inject(PosSettingsService);
  private readonly printers = inject(AssignPrintersService);
  private readonly taxes = inject(TaxService);
  private readonly apps = inject(AppService);
  private readonly signedOut = new Subject<void>();

  @Selector() static getRegisterDetails(state: SharedStateModel) {
    return state.register;
  }
  @Selector() static getPosSettings(state: SharedStateModel) {
    return state.posSettings;
  }
  @Selector() static getTemplateSettings(state: SharedStateModel) {
    return state.templateSettings;
  }
  @Selector() static getUserPriceConfig(state: SharedStateModel) {
    return state.priceConfiguration;
  }
  @Selector() static getTaxes(state: SharedStateModel) {
    return state.Taxes;
  }
  @Selector() static getUserTaxation(state: SharedStateModel) {
    return state.taxConfiguration;
  }
  @Selector() static getWeightedConfiguration(state: SharedStateModel) {
    return state.weightedConfiguration;
  }
  @Selector() static getSubscribedApps(state: SharedStateModel) {
    return state.SubscribedApps;
  }

  /**
   * Keeps the register in the state up to date: whenever a page loads this register from the back end again, the new
   * data replaces the old.
   */
  ngxsOnInit(context: StateContext<SharedStateModel>) {
    const isChosenRegister = ({ id, status }: Register) =>
      id === context.getState().register.id && status === RegisterStatus.OPENED;
    this.registers.registerLoaded
      .pipe(filter(isDefined), filter(isChosenRegister))
      .subscribe((register) => context.dispatch(new UpdateRegister(register)));
  }

  @Action(SetRegisterSettings)
  setRegisterSettings(context: StateContext<SharedStateModel>, { registerId }: SetRegisterSettings) {
    return this.load(context, 'register', this.registers.getRegister(registerId));
  }

  @Action(UpdateRegister)
  updateRegister(context: StateContext<SharedStateModel>, { register }: UpdateRegister) {
    context.patchState({ register });
  }

  @Action(SetPosSettings)
  setPosSettings(context: StateContext<SharedStateModel>) {
    return this.load(context, 'posSettings', this.posSettings.getSettings());
  }

  @Action(SetTemplateSettings)
  setTemplateSettings(context: StateContext<SharedStateModel>) {
    return this.load(context, 'templateSettings', this.printers.getTemplates());
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  @Action(UpdatePosSettings)
  updatePosSettings(context: StateContext<SharedStateModel>, { settings }: UpdatePosSettings) {
    context.patchState({ posSettings: settings });
  }

  @Action(SetUserPriceConfig)
  setUserPriceConfig(context: StateContext<SharedStateModel>) {
    return this.load(context, 'priceConfiguration', this.taxes.getUserPricesConfiguration(), (sent, known) =>
      sent.sellTaxStatus ? sent : { ...sent, sellTaxStatus: EXCLUSIVE, costTaxStatus: EXCLUSIVE, ...known },
    );
  }

  @Action(SetUserTaxation)
  setUserTaxation(context: StateContext<SharedStateModel>) {
    return this.load(context, 'taxConfiguration', this.taxes.getTaxConfiguration(), (sent, known) =>
      sent.sellTaxation ? sent : { ...sent, sellTaxation: EXCLUSIVE, costTaxation: EXCLUSIVE, ...known },
    );
  }

  @Action(SetTaxes)
  setTaxes(context: StateContext<SharedStateModel>) {
    return this.load(context, 'Taxes', this.taxes.getAllTaxes());
  }

  @Action(SetWeightedConfiguration)
  setWeightedConfiguration(context: StateContext<SharedStateModel>) {
    return this.load(context, 'weightedConfiguration', this.posSettings.getWeightedProductConfiguration());
  }

  @Action(SetSubscribedApps)
  setSubscribedApps(context: StateContext<SharedStateModel>) {
    return this.load(context, 'SubscribedApps', this.apps.getSubscribedApps());
  }

  @Action(RestoreSettings)
  restoreSettings(context: StateContext<SharedStateModel>, { settings }: RestoreSettings) {
    const state = context.getState();
    context.setState({ ...state, ...settings, ...filledParts(state) });
  }

  @Action(ResetSharedState)
  reset(context: StateContext<SharedStateModel>) {
    this.signedOut.next();
    context.setState(defaults);
  }

  /**
   * Loads one part of the state, such as the taxes. If the request fails, the old value is kept, so that the cashier
   * can go on selling. There is one exception: if the back end answers with status 400 or 500, a part that isn't needed
   * for sales is emptied, so that the app loads it again the next time it is needed.
   *
   * The returned observable never fails: after an error or a timeout, it completes without a value. `mergeAnswer`
   * combines the response with the old value.
   */
  private load<Key extends keyof SharedStateModel>(
    context: StateContext<SharedStateModel>,
    key: Key,
    answer: Observable<SharedStateModel[Key]>,
    mergeAnswer = (sent: SharedStateModel[Key], _known: SharedStateModel[Key]) => sent,
  ): Observable<unknown> {
    const replace = (value: SharedStateModel[Key]) =>
      context.setState({ ...context.getState(), [key]: value });
    return answer.pipe(
      timeout(ANSWER_LIMIT_MS),
      takeUntil(this.signedOut),
      // The back end may answer without a body if it has no data for this part of the state. The old value then stays.
      filter(isDefined),
      tap((sent) => replace(mergeAnswer(sent, context.getState()[key]))),
      catchError((error: unknown) => {
        const isRefused = error instanceof HttpErrorResponse && [400, 500].includes(error.status);
        if (isRefused && !slicesKeptOnFailure.includes(key)) replace(defaults[key]);
        return EMPTY;
      }),
    );
  }
}

/** Returns only those parts of the state that aren't empty. Empty parts haven't been loaded yet. */
export function filledParts<State extends object>(state: State): Partial<State> {
  const filled = Object.entries(state).filter(([, part]) => Object.keys(part as object).length > 0);
  return Object.fromEntries(filled) as Partial<State>;
}
