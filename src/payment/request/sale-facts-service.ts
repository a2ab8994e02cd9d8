import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { SignedInUser } from '../../core/session/signed-in-user';
import type { PrintTemplate } from '../../core/settings/print-template';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import type { Register } from '../../registers/register-types';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SellService } from '../../sale/sell-service';
import { SharedState } from '../../state/shared-state';
import type { SaleFacts } from './sale-facts';

/**
 * The part of a sale's data that is loaded when the payment page opens. The rest, such as the customer and the
 * payments, is added when the cashier taps Pay.
 */
export type RegisterFacts = Pick<SaleFacts, 'register' | 'user' | 'templates' | 'salesman'>;

@Service()
export class SaleFactsService {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly user = inject(SignedInUser);
  private readonly sell = inject(SellService);
  private readonly cart = inject(SaleCartService);

  /**
   * The print templates that the app has loaded so far. This getter doesn't load any templates, because the sell page
   * loads them in the background.
   */
  get templates(): readonly PrintTemplate[] {
    return this.store.selectSnapshot(SharedState.getTemplateSettings);
  }

  async get(): Promise<RegisterFacts> {
    const [register, merchant] = await Promise.all([this.register(), this.user.get()]);
    // The merchant's data was stored at the sign-in and may not contain a logo. If so, use the logo that was loaded for
    // the receipts.
    const logoUrl = merchant.logoUrl ?? (this.storage.getItem(LocalKey.logoUrl) || undefined);
    return {
      register,
      templates: this.templates,
      user: { ...merchant, logoUrl },
      salesman: this.cart.salesman(),
    };
  }

  /** Returns the selected register. Loads the register first if the sell page hasn't done so yet. */
  private async register(): Promise<Register> {
    const known = this.store.selectSnapshot(SharedState.getRegisterDetails);
    const isOurs = String(known.id) === this.storage.getItem(LocalKey.registerId);
    const register = isOurs ? known : await this.sell.setRegisterById(false);
    if (!isWhole(register)) throw new Error('The selected register could not be loaded.');
    return register;
  }
}

function isWhole(register: Partial<Register>): register is Register {
  return register.id !== undefined && register.stockLocationId !== undefined;
}
