import { inject, Service } from '@angular/core';
import { type InputsOf, OverlayService } from '../components/overlays/overlay-service';
import { isTablet } from '../components/page/is-tablet';
import { PermissionKey, VariantType } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { MessageService } from '../core/messages/message-service';
import { PermissionService } from '../core/permissions/permission-service';
import { UsageEvents } from '../core/session/usage-events';
import { injectText } from '../core/text/inject-text';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { loadPaymentPage } from '../payment/page/load-payment-page';
import { toSingleVariantProduct } from '../products/to-single-variant-product';
import type { CatalogProduct, ProductVariant, VariantTrack } from '../products/variant-types';
import { QuoteCartService } from '../quotations/create/quote-cart-service';
import { PendingProducts } from '../sale/cart/adding/pending-products';
import type { ChosenItem } from '../sale/cart/adding/sell-item';
import { serialsOf } from '../sale/cart/adding/serial-numbers';
import { mapProductToCartItem } from '../sale/cart/adding/to-sell-item';
import type { CartLine } from '../sale/cart/cart-line';
import { CartQuestions } from '../sale/cart/cart-questions';
import { CartRulesService } from '../sale/cart/checks/cart-rules-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { chooseOne } from '../sale/choosers/choose-one';
import { extraOptions } from '../sale/choosers/extra-options';
import type { ProductChooserComponent } from '../sale/choosers/product-chooser-component';
import type { SerialChooserComponent } from '../sale/choosers/serial-chooser-component';
import { SellService } from '../sale/sell-service';
import { ShopSettings } from '../state/shop-settings';
import { CodeLookUpService } from './search/code-look-up-service';

const loadAddSalesman = fetchAhead(() => import('../sale/salesman/add-salesman-component'));
const loadEditQuantity = fetchAhead(() => import('../sale/edit-line/edit-quantity-component'));
const loadOptions = fetchAhead(() => import('./options/popover-component'));
const loadSummarySheet = fetchAhead(() => import('./summary/summary-sheet-component'));
const loadCreateProduct = fetchAhead(() => import('../sale/choosers/create-product-component'));
const loadProductChooser = fetchAhead(() => import('../sale/choosers/product-chooser-component'));
const loadSerialChooser = fetchAhead(() => import('../sale/choosers/serial-chooser-component'));

/**
 * Opens the dialogs in which the cashier makes choices during a sale. The code of the dialogs is loaded soon after the
 * sign-in, so that the dialogs also open without a network. If the cashier closes a dialog without choosing anything,
 * the method that opened the dialog returns `undefined`, `false` or an empty list.
 */
@Service()
export class SaleDialogs {
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);
  private readonly permissions = inject(PermissionService);
  private readonly text = injectText();
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly rules = inject(CartRulesService);
  private readonly cart = inject(SaleCartService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly sell = inject(SellService);
  private readonly settings = inject(ShopSettings);
  private readonly questions = inject(CartQuestions);
  private readonly quoting = inject(QuoteCartService);
  private readonly codes = inject(CodeLookUpService);

  /**
   * Opens the dialog in which the cashier changes a line of the cart, such as its quantity or price. First waits until
   * all scanned products are in the cart, because the dialog needs the complete cart to calculate prices and check the
   * stock.
   */
  async editLine({ cartToken }: CartLine): Promise<void> {
    const { EditQuantityComponent } = await loadEditQuantity();
    // Don't open the dialog if the cashier has just tapped "Pay" and the app is still adding scanned products to the
    // cart. The payment page opens as soon as all products are in the cart.
    if (this.pendingProducts.areAwaited()) return;
    await this.pendingProducts.whenAllAdded();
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

  /** Opens a sheet with the cart and the button "Pay". Returns `true` if the customer has paid. */
  async showSummary(): Promise<boolean> {
    const { SummarySheetComponent } = await loadSummarySheet();
    const inputs = { editLine: (line: CartLine) => this.editLine(line), pay: () => this.pay() };
    return (await this.overlays.openSheet(SummarySheetComponent, { inputs })) ?? false;
  }

  /**
   * Opens the menu with the options for the cart, next to the tapped button. In this menu, the cashier can switch
   * between retail and wholesale prices, assign a salesman, create a quotation or empty the cart.
   */
  async showOptions(event: Event): Promise<void> {
    const { PopoverComponent } = await loadOptions();
    const chosen = await this.overlays.openPopover(PopoverComponent, { event });
    if (chosen === 'salesman') await this.addSalesman();
    if (chosen === 'quotation') await this.quoting.quote();
    if (chosen === 'clearCart') await this.questions.clear();
  }

  async addSalesman(): Promise<void> {
    const { AddSalesmanComponent } = await loadAddSalesman();
    await this.overlays.openSheet(AddSalesmanComponent, { tall: true, backdropDismiss: !isTablet() });
  }

  /**
   * Opens a dialog in which the cashier creates a product. Then adds this product to the cart. Returns `undefined` if
   * no product was created, and `false` if the new product couldn't be added to the cart.
   */
  async createProduct(searched: string): Promise<boolean | undefined> {
    this.usage.log('create_product', { action: 'open' });
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return undefined;
    }
    if (!this.permissions.has(PermissionKey.CREATE_PRODUCT)) {
      const text = 'You don’t have permission to create a product. Please contact your admin';
      await this.messages.error(this.text(text));
      return undefined;
    }
    const { CreateProductComponent } = await loadCreateProduct();
    const product = await this.overlays.openSheet(CreateProductComponent, {
      inputs: { productName: searched },
    });
    const variant = product?.ProductVariants[0];
    if (!product || !variant) return undefined;
    return this.pendingProducts.put(
      mapProductToCartItem(product, variant, this.sell.sellingPoint),
      'justCreated',
    );
  }

  /**
   * Lets the cashier choose serial numbers of a variant. If the variant is a pack, the cashier chooses the serial
   * numbers of the units in the pack.
   */
  async chooseSerials(
    variant: ProductVariant,
    product = toSingleVariantProduct(variant),
  ): Promise<ChosenItem | undefined> {
    const register = this.sell.sellingPoint;
    const isOfferedWithExtras = extraOptions(variant, register).length > 0;
    return this.openSerials({
      item: chooseOne(variant, product),
      register,
      chooseExtras: isOfferedWithExtras
        ? (item) => this.openExtras(item.variant, product, item.quantity)
        : undefined,
    });
  }

  /**
   * Lets the cashier change the serial numbers of a line. Returns all serial numbers that the line has after the
   * change.
   */
  async changeSerials(line: CartLine): Promise<readonly VariantTrack[] | undefined> {
    const register = this.sell.sellingPoint;
    const item = { variant: line.variant, quantity: line.quantity, extras: line.extras };
    const changed = await this.openSerials({ item, register, line });
    return changed && serialsOf(changed.variant, register);
  }

  chooseExtras(
    variant: ProductVariant,
    product = toSingleVariantProduct(variant),
  ): Promise<ChosenItem | undefined> {
    return this.openExtras(variant, product);
  }

  /**
   * Lets the cashier choose a variant of a product, and its extras. If `packs` is `true`, the cashier chooses packs
   * instead of single units.
   */
  chooseVariant(product: CatalogProduct, packs = false): Promise<readonly ChosenItem[]> {
    return this.openChooser({ product, inPacks: packs });
  }

  /**
   * Lets the cashier choose packs of a product, such as six-packs. Use this only for products that don't come in
   * different sizes or colours. The `ProductVariants` of such a product are the single unit and its packs.
   */
  choosePacks(product: CatalogProduct): Promise<readonly ChosenItem[]> {
    const unit = product.ProductVariants.find(({ type }) => type === VariantType.Child);
    return this.openChooser({ product, inPacks: true, knownVariant: unit });
  }

  /** Opens the payment page. Returns `true` when the customer has paid and the sale is stored. */
  async pay(): Promise<boolean> {
    if (!(await this.settings.arePricesKnown())) {
      await this.messages.error(this.text('The prices are still being loaded. Please try again.'));
      return false;
    }
    const { PaymentPage } = await loadPaymentPage();
    const result = await this.overlays.openDialog(PaymentPage, { id: 'paymentPage' });
    return result === 'success';
  }

  private async openExtras(
    knownVariant: ProductVariant,
    product: CatalogProduct,
    knownQuantity?: number,
  ): Promise<ChosenItem | undefined> {
    const [item] = await this.openChooser({ product, knownVariant, knownQuantity });
    return item;
  }

  private async openChooser(inputs: InputsOf<ProductChooserComponent>): Promise<readonly ChosenItem[]> {
    const { ProductChooserComponent } = await loadProductChooser();
    const rules = await this.rules.get();
    const chooseSerials = (variant: ProductVariant) => this.chooseSerials(variant, inputs.product);
    const chosen = await this.overlays.openDialog(ProductChooserComponent, {
      inputs: { ...inputs, rules, chooseSerials },
    });
    return chosen ?? [];
  }

  private async openSerials(inputs: InputsOf<SerialChooserComponent>): Promise<ChosenItem | undefined> {
    const { SerialChooserComponent } = await loadSerialChooser();
    const refused = (text: string) => void this.reportIfProduct(text);
    return this.overlays.openSheet(SerialChooserComponent, {
      inputs: { ...inputs, refused },
      tall: true,
      breakpoints: [0, 0.4, 1],
    });
  }

  /**
   * Reports a product as missed if the cashier has scanned its barcode instead of a serial number. Otherwise, the
   * customer could leave with an unpaid product.
   */
  private async reportIfProduct(code: string): Promise<void> {
    const found = await this.codes.find(code);
    if (found) this.pendingProducts.reportMissed({ ...found.variant, quantity: found.quantity });
  }
}
