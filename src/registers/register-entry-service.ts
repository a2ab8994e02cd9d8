import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { InactiveTabService } from '../app/inactive-tab/inactive-tab-service';
import { LayoutType } from '../core/app-enums';
import type { MerchantRecord } from '../core/merchant-record';
import { LocalKey } from '../core/storage-keys';
import { StorageService } from '../core/storage-service';
import type { Register } from './register-types';

/** What the page that opens a register is handed. */
export interface OpenRegisterNavigationState {
  readonly registerData: Register;
  /** No more than the id: the browser keeps this in the open, and the record holds tokens. */
  readonly userData: Pick<MerchantRecord, 'id'>;
  readonly layoutType: LayoutType;
  /** the list that the user was on the way to; a sell screen when missing */
  readonly activePage?: string | null;
}

/** The last step into a register, however it was reached. */
@Service()
export class RegisterEntryService {
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly session = inject(InactiveTabService);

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
    this.storage.removeItem(LocalKey.cartData);
    this.storage.removeItem(LocalKey.selectedCustomer);
  }

  async openPage(activePage?: string | null): Promise<void> {
    await this.navigation.navigateRoot(this.pageFor(activePage), { replaceUrl: true });
  }

  private pageFor(activePage: string | null | undefined): string {
    if (activePage === 'Invoices') return '/invoice-list';
    if (activePage === 'Quotations') return '/quotation-list';
    return this.storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED
      ? '/custom-sell'
      : '/classic-sell';
  }
}

/** Every layout but the grid is a list. */
export function layoutTypeOf(type: string): LayoutType {
  return type === LayoutType.CUSTOMIZED ? LayoutType.CUSTOMIZED : LayoutType.CLASSIC;
}
