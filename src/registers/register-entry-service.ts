import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { InactiveTabService } from '../app/inactive-tab/inactive-tab-service';
import { LayoutType, RegisterStatus } from '../core/app-enums';
import { answerOf } from '../core/http/answer-of';
import type { MerchantRecord } from '../core/merchant-record';
import { LocalKey } from '../core/storage-keys';
import { StorageService } from '../core/storage-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { RegisterService } from './register-service';
import type { Register } from './register-types';
import { sellPageUrl } from './sell-page-url';

/** What the page that opens a register is handed. */
export interface OpenRegisterNavigationState {
  readonly registerData: Register;
  /** No more than the id: the browser keeps this in the open, and the record holds tokens. */
  readonly userData: Pick<MerchantRecord, 'id'>;
  readonly layoutType: LayoutType;
  /** the list that the user was on the way to; a sell screen when missing */
  readonly activePage?: string | null;
}

/** A register as it is now, and how it sells. */
export interface ChosenRegister {
  readonly register: Register;
  readonly layoutType: LayoutType;
}

/** The last steps into a register, however it was reached. */
@Service()
export class RegisterEntryService {
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly session = inject(InactiveTabService);
  private readonly registers = inject(RegisterService);
  private readonly cart = inject(SaleCartService);

  /** The list may be old, so the register is fetched again. Undefined when somebody else has opened it. */
  async lookUp(listed: Register, userId: number | undefined): Promise<ChosenRegister | undefined> {
    const register = await answerOf(this.registers.getRegister(listed.id));
    if (listed.status === RegisterStatus.OPENED && register.openedByUserId !== userId) return undefined;
    const { type } = await answerOf(this.registers.getLayouts(register.layoutId));
    // Every layout but the grid is a list.
    const layoutType = type === LayoutType.CUSTOMIZED ? LayoutType.CUSTOMIZED : LayoutType.CLASSIC;
    return { register, layoutType };
  }

  /** Leads on to the page that begins a shift on a closed register. */
  async goToOpening(
    { register, layoutType }: ChosenRegister,
    { id }: MerchantRecord,
    activePage?: string | null,
  ): Promise<void> {
    const state: OpenRegisterNavigationState = {
      registerData: register,
      userData: { id },
      layoutType,
      activePage,
    };
    await this.navigation.navigateForward('/open-register', { state });
  }

  /** From now on this device sells on the register, beginning with an empty cart. */
  enter(register: Register, layoutType: LayoutType): void {
    if (this.storage.getItem(LocalKey.registerId) !== String(register.id))
      this.session.isScreenInUse.set(false);

    this.storage.setItem(LocalKey.registerId, register.id);
    this.storage.setItem(LocalKey.registerName, register.name);
    this.storage.setItem(LocalKey.registerLayoutId, register.layoutId);
    this.storage.setItem(LocalKey.locationId, register.stockLocationId);
    this.storage.setItem(LocalKey.locationName, register.stockLocationName ?? '');
    this.storage.setItem(LocalKey.layoutType, layoutType);
    this.cart.beginAnew();
    this.storage.removeItem(LocalKey.selectedCustomer);
  }

  async openPage(activePage?: string | null): Promise<void> {
    await this.navigation.navigateRoot(this.pageFor(activePage), { replaceUrl: true });
  }

  private pageFor(activePage: string | null | undefined): string {
    if (activePage === 'Invoices') return '/invoice-list';
    if (activePage === 'Quotations') return '/quotation-list';
    return sellPageUrl(this.storage);
  }
}
