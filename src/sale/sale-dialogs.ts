import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { OverlayService } from '../components/overlays/overlay-service';
import { CommonService } from '../core/common-service';
import type { CatalogProduct, ProductVariant, VariantTrack } from '../offline/catalogue/variant-types';
import { OnlineOfflineService } from '../offline/online-offline-service';
import type { CartLine } from './cart/cart-line';
import { CartRulesService } from './cart/cart-rules-service';
import { SaleCartService } from './cart/sale-cart-service';
import type { ChosenItem } from './cart/sell-item';
import { SellService } from './sell-service';

/**
 * What a sale asks the cashier. Each dialog is fetched when it opens, and again when the till has nothing
 * else to do after the sign-in, so that it opens without a network too. A dialog that is left without a
 * choice gives nothing.
 */
@Service()
export class SaleDialogs {
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly rules = inject(CartRulesService);
  private readonly cart = inject(SaleCartService);
  private readonly sell = inject(SellService);

  /** Quantity, price, discount and tracks of a line; Confirm and Delete change the cart themselves. */
  async editLine({ cartToken }: CartLine): Promise<void> {
    const { EditQuantityComponent } = await import('./edit-line/edit-quantity-component');
    const saleCart = await this.cart.snapshot();
    const selectedItem = saleCart.lines.find((line) => line.cartToken === cartToken);
    if (!selectedItem) return;
    const changeSerials = (line: CartLine) => this.changeSerials(line);
    await this.overlays.openSheet(EditQuantityComponent, {
      id: 'editQuantityComponent',
      inputs: { selectedItem, saleCart, changeSerials },
      tall: true,
    });
  }

  /** The cart before it is paid. True once it has been. */
  async showSummary(): Promise<boolean> {
    const { SummarySheetComponent } = await import('./summary/summary-sheet-component');
    const inputs = { editLine: (line: CartLine) => this.editLine(line), pay: () => this.pay() };
    return (await this.overlays.openSheet(SummarySheetComponent, { inputs })) ?? false;
  }

  /** Price list, salesman, emptying the cart: beside the tap. */
  async showOptions(event: Event): Promise<void> {
    const { PopoverComponent } = await import('./options/popover-component');
    const chosen = await this.overlays.openPopover(PopoverComponent, { event });
    if (chosen === 'salesman') await this.addSalesman();
    if (chosen === 'clearCart') await this.sell.clearCart();
  }

  async addSalesman(): Promise<void> {
    const { AddSalesmanComponent } = await import('./salesman/add-salesman-component');
    await this.overlays.openSheet(AddSalesmanComponent, { tall: true });
  }

  /** The product that the cashier has just made, already in the cart. */
  async createProduct(_searched: string): Promise<ProductVariant | undefined> {
    await this.notYet();
    return undefined;
  }

  /** Everything that is known of a product before it is sold. */
  async showDetails(variant: ProductVariant): Promise<void> {
    if (!this.connection.isOnline) {
      await this.common.warningMessage(this.translate.instant('unable_to_use') as string);
      return;
    }
    const { ItemDetailsSheet } = await import('./details/item-details-sheet');
    const rules = await this.rules.get();
    await this.overlays.openSheet(ItemDetailsSheet, { inputs: { variant, rules } });
  }

  /** Serial numbers of a variant, or of the unit in a pack. */
  async chooseSerials(_variant: ProductVariant, _product?: CatalogProduct): Promise<ChosenItem | undefined> {
    await this.notYet();
    return undefined;
  }

  /** The serial numbers that a line has after the cashier changed them. */
  async changeSerials(_line: CartLine): Promise<readonly VariantTrack[] | undefined> {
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
