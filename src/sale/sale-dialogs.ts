import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { CommonService } from '../core/common-service';
import type { CatalogProduct, ProductVariant } from '../offline/catalogue/variant-types';
import type { CartLine } from './cart/cart-line';
import type { ChosenItem } from './cart/sell-item';

/**
 * What a sale asks the cashier. Each dialog is fetched when it opens, and again when the till has nothing
 * else to do after the sign-in, so that it opens without a network too. A dialog that is left without a
 * choice gives nothing.
 */
@Service()
export class SaleDialogs {
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  /** Quantity, price, discount and tracks of a line; Confirm and Delete change the cart themselves. */
  editLine(_line: CartLine): Promise<void> {
    return this.notYet();
  }

  /** The cart before it is paid. True once it has been. */
  async showSummary(): Promise<boolean> {
    await this.notYet();
    return false;
  }

  /** Price list, salesman, emptying the cart: beside the tap. */
  showOptions(_event: Event): Promise<void> {
    return this.notYet();
  }

  addSalesman(): Promise<void> {
    return this.notYet();
  }

  /** The product that the cashier has just made, already in the cart. */
  async createProduct(_searched: string): Promise<ProductVariant | undefined> {
    await this.notYet();
    return undefined;
  }

  /** Everything that is known of a product before it is sold. */
  showDetails(_variant: ProductVariant): Promise<void> {
    return this.notYet();
  }

  /** Serial numbers of a variant, or of the unit in a pack. */
  async chooseSerials(_variant: ProductVariant, _product?: CatalogProduct): Promise<ChosenItem | undefined> {
    await this.notYet();
    return undefined;
  }

  async chooseExtras(_variant: ProductVariant, _product?: CatalogProduct): Promise<ChosenItem | undefined> {
    await this.notYet();
    return undefined;
  }

  /** One of a product's variants with its extras, or packs of it. */
  async chooseVariant(_product: CatalogProduct, _packs = false): Promise<readonly ChosenItem[]> {
    await this.notYet();
    return [];
  }

  async choosePacks(_product: CatalogProduct): Promise<readonly ChosenItem[]> {
    await this.notYet();
    return [];
  }

  /** Charges the cart as it is now. True once the sale is stored. */
  async pay(): Promise<boolean> {
    await this.notYet();
    return false;
  }

  private notYet(): Promise<void> {
    return this.common.warningMessage(this.translate.instant('This is not available yet') as string);
  }
}
