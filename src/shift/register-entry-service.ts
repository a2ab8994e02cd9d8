import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injector, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Store } from '@ngxs/store';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { LayoutType, RegisterStatus } from '../core/app-enums';
import { ApiService } from '../core/back-end/api-service';
import { answerOf } from '../core/http/answer-of';
import type { MerchantRecord } from '../core/session/merchant-record';
import { MessageService } from '../core/messages/message-service';
import { UpdateRegister } from '../state/shared-state-actions';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { requireUsable } from '../registers/register-refused-error';
import { RegisterService } from '../registers/register-service';
import type { EnteredAmount, Register } from '../registers/register-types';
import { sellPageUrl } from '../registers/sell-page-url';

const MESSAGE_MS = 5_000;

/** What the page that opens a register is handed. */
export interface OpenRegisterNavigationState {
  readonly registerData: Register;
  /** No more than the id: the browser keeps this in the open, and the record holds tokens. */
  readonly userData: Pick<MerchantRecord, 'id'>;
  readonly layoutType: LayoutType;
  /** the list that the user was on the way to; a sell screen when missing */
  readonly activePage?: string | null;
}

/** The steps onto a register, however it was chosen. Whoever can't sell on it gets a `RegisterRefusedError`. */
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
  private readonly cart = inject(SaleCartService);

  /** Openings that the back end hasn't answered yet, by register. */
  private readonly openings = new Map<number, Promise<Register>>();

  /** Leads on to selling or, where the register is closed, to its opening. */
  async take(
    registerId: number,
    user: MerchantRecord | null,
    isLeft: () => boolean,
    activePage?: string | null,
  ): Promise<void> {
    if (!user) throw new Error('Nobody is signed in.');
    const register = await this.lookUp(registerId, user.id);
    const isOpened = register.status === RegisterStatus.OPENED;
    const [layoutType, mayEnter] = await Promise.all([
      this.layoutTypeOf(register),
      isOpened ? answerOf(this.api.getRegisterAuth(registerId)) : true,
    ]);
    if (isLeft()) return;
    if (!mayEnter) throw new Error('The back end keeps this user off the register.');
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

  /** The register as it is now: a list may be old. */
  async lookUp(registerId: number, userId: number): Promise<Register> {
    // Whoever went back while it was opening finds it open, and counts the cash no second time.
    await this.openings.get(registerId)?.catch(() => undefined);
    return requireUsable(await answerOf(this.registers.findRegister(registerId)), userId);
  }

  /** Begins a shift with the cash that was counted. */
  open(registerId: number, userId: number, amount: EnteredAmount): Promise<Register> {
    const opening = this.beginShift(registerId, userId, amount).finally(() =>
      this.openings.delete(registerId),
    );
    this.openings.set(registerId, opening);
    return opening;
  }

  /** From now on this device sells on the register, with an empty cart unless that is from there and from this shift. */
  async enter(register: Register, layoutType: LayoutType, activePage?: string | null): Promise<void> {
    await this.cart.recovered;
    const leftId = this.session.getRegisterByID();
    if (leftId !== null && leftId !== register.id) void this.leaveSales();
    this.storage.setItem(LocalKey.registerId, register.id);
    this.storage.setItem(LocalKey.registerName, register.name);
    this.storage.setItem(LocalKey.registerLayoutId, register.layoutId);
    this.storage.setItem(LocalKey.locationId, register.stockLocationId);
    this.storage.setItem(LocalKey.locationName, register.stockLocationName ?? '');
    this.storage.setItem(LocalKey.layoutType, layoutType);
    this.store.dispatch(new UpdateRegister(register));
    this.cart.keepOwn();
    this.session.changeRegister(leftId);
    await this.openPage(activePage);
  }

  async openPage(activePage?: string | null): Promise<void> {
    // The register may have been closed elsewhere while one of its pages was open.
    const hasRegister = this.session.getRegisterByID() !== null;
    const page = hasRegister ? this.pageFor(activePage) : '/select-location-register';
    await this.navigation.navigateRoot(page, { replaceUrl: true });
  }

  /** Payments come with the first sell page; whoever had a register has been there. */
  private async leaveSales(): Promise<void> {
    const { SalePaymentService } = await import('../payment/sale-payment-service');
    await this.injector.get(SalePaymentService).leaveAll();
  }

  private async beginShift(registerId: number, userId: number, amount: EnteredAmount): Promise<Register> {
    try {
      return await answerOf(this.registers.openRegister(registerId, { userId, amount }));
    } catch (error) {
      // Where the answer got lost on its way, the register may be open all the same.
      const register = await answerOf(this.registers.getRegister(registerId));
      if (register.status !== RegisterStatus.OPENED || register.openedByUserId !== userId) throw error;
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

  /** Every layout but the grid is a list. */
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
