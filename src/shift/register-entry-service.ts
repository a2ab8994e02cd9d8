import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injector, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Store } from '@ngxs/store';
import { LayoutType, RegisterStatus } from '../core/app-enums';
import { ApiService } from '../core/back-end/api-service';
import { answerOf } from '../core/http/answer-of';
import { MessageService } from '../core/messages/message-service';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { MerchantRuns } from '../offline/merchant-run';
import { requireUsable } from '../registers/register-refused-error';
import { RegisterService } from '../registers/register-service';
import type { EnteredAmount, Register } from '../registers/register-types';
import { sellPageUrl } from '../registers/sell-page-url';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { UpdateRegister } from '../state/shared-state-actions';
import { SHIFT_CHANGE } from './shift-change';

const MESSAGE_MS = 5_000;

/** The data that `RegisterEntryService` passes to `OpenRegisterPage` in the router's navigation state. */
export interface OpenRegisterNavigationState {
  readonly registerData: Register;
  /**
   * Only the user's ID, not the whole record. This object is passed in the navigation state, which the browser stores
   * unencrypted, and the record contains tokens.
   */
  readonly userData: Pick<MerchantRecord, 'id'>;
  readonly layoutType: LayoutType;
  /** The page that opens after the shift has started: "Invoices" or "Quotations". The default is the sell page. */
  readonly activePage?: string | null;
}

/**
 * Opens a register for the user: loads it, starts its shift if necessary, and opens the sell page. Throws a
 * `RegisterRefusedError` if the user may not use this register.
 */
@Service()
export class RegisterEntryService {
  private readonly injector = inject(Injector);
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly api = inject(ApiService);
  private readonly session = inject(InactiveTabService);
  private readonly registers = inject(RegisterService);
  private readonly runs = inject(MerchantRuns);
  private readonly cart = inject(SaleCartService);

  /** While a register is being opened, this map contains its ID and the running request. */
  private readonly openings = new Map<number, Promise<Register>>();

  /**
   * Opens the page on which the user continues after choosing a register. For a closed register, this is the page for
   * starting a shift. For an open register, this is the sell page, unless `activePage` names the list of invoices or
   * quotations. Opens no page if `isLeft` returns `true`, because the user has gone to another page in the meantime.
   */
  async openOrEnter(
    registerId: number,
    user: MerchantRecord | null,
    isLeft: () => boolean,
    activePage?: string | null,
  ): Promise<void> {
    if (!user) throw new Error('No user is signed in.');
    const register = await this.lookUp(registerId, user.id);
    const isOpened = register.status === RegisterStatus.OPENED;
    const [layoutType, mayEnter] = await Promise.all([
      this.layoutTypeOf(register),
      isOpened ? answerOf(this.api.getRegisterAuth(registerId)) : true,
    ]);
    if (isLeft()) return;
    if (!mayEnter) throw new Error('The back end does not allow this user to use the register.');
    if (isOpened) {
      await this.enter(register, layoutType, activePage);
    } else {
      const state: OpenRegisterNavigationState = {
        registerData: register,
        userData: { id: user.id },
        layoutType,
        activePage,
      };
      await this.navigation.navigateForward('/open-register', { state });
    }
  }

  /** Loads the register again, because its status may have changed since the list of registers was loaded. */
  async lookUp(registerId: number, userId: number): Promise<Register> {
    // The user may have left the page while the register was being opened, so the request to open it may still be
    // running. Wait for the response. Otherwise the register would still look closed, and the user would have to count
    // the cash again.
    await this.openings.get(registerId)?.catch(() => undefined);
    return requireUsable(await answerOf(this.registers.findRegister(registerId)), userId);
  }

  /** Opens the register for a new shift. `amount` is the cash in the register, as counted by the user. */
  open(registerId: number, userId: number, amount: EnteredAmount): Promise<Register> {
    const opening = this.beginShift(registerId, userId, amount).finally(() =>
      this.openings.delete(registerId),
    );
    this.openings.set(registerId, opening);
    return opening;
  }

  /**
   * Switches this device to the register, and opens `activePage`, or the sell page if `activePage` is missing. Empties
   * the cart if it belongs to another register or to an earlier shift.
   */
  async enter(register: Register, layoutType: LayoutType, activePage?: string | null): Promise<void> {
    await this.cart.recovered;
    const leftId = this.session.getRegisterByID();
    if (leftId !== null && leftId !== register.id) void this.queueUnansweredSales();
    this.storage.setItem(LocalKey.registerId, register.id);
    this.storage.setItem(LocalKey.registerName, register.name);
    this.storage.setItem(LocalKey.registerLayoutId, register.layoutId);
    this.storage.setItem(LocalKey.locationId, register.stockLocationId);
    this.storage.setItem(LocalKey.locationName, register.stockLocationName ?? '');
    this.storage.setItem(LocalKey.layoutType, layoutType);
    this.store.dispatch(new UpdateRegister(register));
    this.cart.emptyIfForeign();
    this.session.changeRegister(leftId);
    await this.openPage(activePage);
  }

  async openPage(activePage?: string | null): Promise<void> {
    // Another device may have closed the register in the meantime, for example while the user was on the page for
    // closing the register. The app has then deleted the register's ID from this device, so the user has to choose a
    // register again.
    const hasRegister = this.session.getRegisterByID() !== null;
    const page = hasRegister ? this.pageFor(activePage) : '/select-location-register';
    await this.navigation.navigateRoot(page, { replaceUrl: true });
  }

  /**
   * Moves sales that the back end hasn't confirmed yet into the queue for offline sales. Imports the payment service on
   * demand, so that the pages for choosing a register open faster.
   */
  private async queueUnansweredSales(): Promise<void> {
    const { SalePaymentService } = await import('../payment/sale-payment-service');
    await this.injector.get(SalePaymentService).queueOpenSales();
  }

  private async beginShift(registerId: number, userId: number, amount: EnteredAmount): Promise<Register> {
    try {
      const run = await this.runs.begin();
      return await run.runExclusively(SHIFT_CHANGE, () =>
        answerOf(this.registers.openRegister(registerId, { userId, amount })),
      );
    } catch (error) {
      // Check whether the register is open after all. The request may have reached the back end even though it failed
      // here, for example if only the response was lost. Another user may also have opened the register in the meantime.
      const register = requireUsable(await answerOf(this.registers.findRegister(registerId)), userId);
      if (register.status !== RegisterStatus.OPENED) throw error;
      const isRefused = error instanceof HttpErrorResponse && error.status >= 400 && error.status < 500;
      if (isRefused) {
        void this.messages.warning(
          this.text(
            'This register was already open. Its first opening amount counts, not the one you entered.',
          ),
          MESSAGE_MS,
        );
      }
      return register;
    }
  }

  /**
   * Returns the layout of the register's sell page: `CUSTOMIZED` for tiles, `CLASSIC` for a list. Unknown values from
   * the back end count as `CLASSIC`.
   */
  private async layoutTypeOf({ layoutId }: Register): Promise<LayoutType> {
    const { type } = await answerOf(this.registers.getLayouts(layoutId));
    return type === LayoutType.CUSTOMIZED ? LayoutType.CUSTOMIZED : LayoutType.CLASSIC;
  }

  private pageFor(activePage: string | null | undefined): string {
    if (activePage === 'Invoices') return '/invoice-list';
    if (activePage === 'Quotations') return '/quotation-list';
    return sellPageUrl(this.storage);
  }
}
