import { DatePipe } from '@angular/common';
import { Component, computed, effect, inject, input, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline, trashOutline } from 'ionicons/icons';
import { BadgeComponent } from '../../components/badge-component';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { ProductPictureComponent } from '../../components/products/product-picture-component';
import { PermissionKey, TrackType, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { PermissionService } from '../../core/permissions/permission-service';
import { UsageEvents } from '../../core/session/usage-events';
import { CountedPipe } from '../../core/text/counted';
import { findStockRow } from '../../products/stock/stock-availability';
import { unitsPerPack } from '../../products/units-per-pack';
import type { VariantTrack } from '../../products/variant-types';
import { serialsOf, withSerials } from '../cart/adding/serial-numbers';
import type { CartLine, ExtraEntry } from '../cart/cart-line';
import { CartMessageService } from '../cart/cart-message-service';
import { CartQuestions } from '../cart/cart-questions';
import { injectMayDelete } from '../cart/checks/inject-may-delete';
import { type CartSnapshot, SaleCartService } from '../cart/sale-cart-service';
import { withOwnDiscount } from '../cart/totals/general-discount';
import { ItemDetailsComponent } from '../details/item-details-component';
import { findLineChanges } from './find-line-changes';
import { findShortStock } from './find-short-stock';
import { previewLine } from './preview-line';
import { getProductBatches } from './product-batches';
import { withTypedDiscount, withTypedPrice } from './typed-price';

/** The dialog in which the cashier edits a line of the cart. The cart only changes when the cashier taps "Confirm". */
@Component({
  selector: 'app-edit-quantity',
  templateUrl: './edit-quantity-component.html',
  styleUrl: './edit-quantity-component.css',
  imports: [
    AmountComponent,
    AmountFieldComponent,
    BadgeComponent,
    ClearButtonComponent,
    CountedPipe,
    DatePipe,
    IonButton,
    IonIcon,
    ItemDetailsComponent,
    OfflineModeComponent,
    OverlayFrameComponent,
    ProductPictureComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
})
export class EditQuantityComponent {
  readonly overlay = inject(OverlayRef);
  private readonly cart = inject(SaleCartService);
  private readonly questions = inject(CartQuestions);
  private readonly messages = inject(CartMessageService);
  private readonly permissions = inject(PermissionService);
  private readonly usage = inject(UsageEvents);

  readonly selectedItem = input.required<CartLine>();
  /** The whole cart, because the line's promotion and available stock also depend on the other lines. */
  readonly saleCart = input.required<CartSnapshot>();
  /**
   * Opens the dialog in which the cashier changes the serial numbers of the line. Returns the new serial numbers, or
   * `undefined` if the cashier cancels the dialog.
   */
  readonly changeSerials = input.required<(line: CartLine) => Promise<readonly VariantTrack[] | undefined>>();

  protected readonly icons = { delete: trashOutline, remove: closeOutline };
  protected readonly noLimit = Infinity;
  protected readonly mayDelete = injectMayDelete();
  protected readonly mayPrice = this.permissions.has(PermissionKey.EDIT_PRICE_AND_DISCOUNT);
  protected readonly maySeeDetails = this.permissions.has(PermissionKey.PRODUCT_DETAILS);
  protected readonly isOnline = toSignal(inject(OnlineOfflineService).connectionChanged, {
    requireSync: true,
  });

  protected readonly rules = computed(() => this.saleCart().rules);
  protected readonly variant = computed(() => this.selectedItem().variant);
  protected readonly isPack = computed(() => this.variant().type === VariantType.Package);
  protected readonly isSerial = computed(() => this.variant().trackType === TrackType.SERIAL);
  /**
   * Whether the quantity has to be a whole number. This is the case for digital gift cards, because half a card can't
   * be sold.
   */
  protected readonly isWhole = computed(() => this.variant().Product?.type === ProductType.ECARD);
  protected readonly unitsPerPack = computed(() => unitsPerPack(this.variant()));
  protected readonly parts = computed(() =>
    this.variant().type === VariantType.Composite ? (this.variant().Product?.VariantToComposites ?? []) : [],
  );

  /*
   * The values that the cashier edits. The discount field starts with the discount that the cashier gave on this line,
   * even if a promotion or the discount on the whole cart replaces that discount at the moment.
   */

  private readonly lineWithOwnDiscount = computed(() => withOwnDiscount(this.selectedItem()));
  private readonly edited = linkedSignal<CartLine>(() => {
    const line = this.lineWithOwnDiscount();
    return { ...line, extras: line.extras.filter(({ quantity }) => quantity > 0) };
  });
  protected readonly quantity = linkedSignal<number | null>(() => this.selectedItem().quantity);
  protected readonly typedPrice = linkedSignal<number | null>(() =>
    roundAmount(this.lineWithOwnDiscount().priceAfterDiscount),
  );
  protected readonly typedDiscount = linkedSignal<number | null>(() => toShownPercent(this.edited()));

  /* A preview of the line with the cashier's changes, before the cashier confirms them. */

  protected readonly count = computed(() => this.quantity() ?? 0);
  private readonly draft = computed<CartLine>(() => ({
    ...this.edited(),
    quantity: this.count(),
    extras: this.edited().extras.filter(({ quantity }) => quantity > 0),
  }));
  protected readonly preview = computed(() =>
    previewLine(this.saleCart(), this.count() > 0 ? this.draft() : this.selectedItem(), this.rules()),
  );
  protected readonly extras = computed(() =>
    this.edited().extras.map((extra) => ({
      ...extra,
      total: PrecisionMath.multiply(extra.price, extra.quantity),
    })),
  );
  protected readonly batches = computed(() =>
    this.variant().trackType === TrackType.BATCH
      ? getProductBatches(
          findStockRow(this.rules().register, this.variant())?.VariantToTracks ?? [],
          this.count() * this.unitsPerPack(),
        )
      : [],
  );
  protected readonly serials = computed(() => serialsOf(this.edited().variant, this.rules().register));
  /** The number of chosen serial numbers that are left over because they don't fill a whole pack. */
  protected readonly remainingForPack = computed(() => this.serials().length % this.unitsPerPack());
  /** `undefined` if the stock is enough for the entered quantity. */
  protected readonly shortStock = computed(() => findShortStock(this.draft(), this.saleCart(), this.rules()));
  /**
   * The message that names the short product if the line has extras, because an extra can be short instead of the sold
   * product. Otherwise `undefined`.
   */
  protected readonly shortageText = computed(() => {
    const short = this.shortStock();
    return short && this.draft().extras.length > 0 ? this.messages.textOf(short.refusal) : undefined;
  });
  protected readonly canConfirm = computed(
    () => this.count() > 0 && this.shortStock() === undefined && this.remainingForPack() === 0,
  );

  /*
   * The price and discount fields. What they show depends on whether the line has a promotion. A line has either a
   * promotion or a discount, whichever saves the customer more.
   */

  protected readonly hasPromotion = computed(() => this.preview().line.promotionId !== '');
  private readonly openedWithPromotion = computed(
    () => previewLine(this.saleCart(), this.lineWithOwnDiscount(), this.rules()).line.promotionId !== '',
  );
  /**
   * Whether to disable the fields for the price and the discount. They are disabled if the line already had a promotion
   * when the dialog opened, because the promotion then decides the price. If the line gets a promotion later, for
   * example because the cashier raises the quantity, the fields stay enabled, so that the cashier can finish typing a
   * discount.
   */
  protected readonly isPromoted = computed(() => this.hasPromotion() && this.openedWithPromotion());
  protected readonly price = computed(() => {
    const { promotionQuantity, quantity, price, priceAfterPromotion } = this.preview().line;
    if (!this.isPromoted()) return this.typedPrice();
    // If the promotion only applies to some of the units, as in "buy 2, get 1 free", show the full price.
    return roundAmount(Number(promotionQuantity) < quantity ? price : (priceAfterPromotion ?? price));
  });
  protected readonly discount = computed(() => (this.isPromoted() ? null : this.typedDiscount()));
  protected readonly struckPrice = computed(() => {
    const price = this.price();
    const before = this.preview().line.price;
    return price !== null && roundAmount(price) < roundAmount(before) ? before : null;
  });

  constructor() {
    this.usage.showScreen('UpdateQuantity');
    const isGone = computed(() =>
      this.cart.lines().every(({ cartToken }) => cartToken !== this.selectedItem().cartToken),
    );
    effect(() => {
      if (isGone()) void this.overlay.cancel();
    });
  }

  protected setPrice(typed: number | null): void {
    this.typedPrice.set(typed);
    this.edited.update((line) => withTypedPrice(line, typed));
    this.typedDiscount.set(toShownPercent(this.edited()));
  }

  /**
   * Sets the discount. A discount above 100 % has no effect, but the number stays in the field. This protects against a
   * barcode that is scanned into the field by mistake: if the field were emptied after the first digits, the last
   * digits could become a valid discount.
   */
  protected setDiscount(typed: number | null): void {
    const percent = typed ?? 0;
    this.edited.update((line) => withTypedDiscount(line, percent > 100 ? 0 : percent));
    this.typedPrice.set(roundAmount(this.edited().priceAfterDiscount));
    this.typedDiscount.set(typed);
  }

  protected setExtra({ id }: ExtraEntry, quantity: number | null): void {
    this.edited.update((line) => ({
      ...line,
      extras: line.extras.map((extra) => (extra.id === id ? { ...extra, quantity: quantity ?? 0 } : extra)),
    }));
  }

  protected async openSerialProductModel(): Promise<void> {
    const serials = await this.changeSerials()(this.draft());
    if (serials) this.setSerials(serials);
  }

  protected removeSerial(removed: VariantTrack): void {
    this.setSerials(this.serials().filter((serial) => serial !== removed));
  }

  private setSerials(serials: readonly VariantTrack[]): void {
    this.edited.update((line) => ({
      ...line,
      variant: withSerials(line.variant, serials, this.rules().register),
    }));
    this.quantity.set(Math.floor(serials.length / this.unitsPerPack()));
  }

  protected confirmEditQty(): void {
    const line = this.draft();
    this.logChanges(line);
    void this.cart.update(findLineChanges(line, this.lineWithOwnDiscount()));
    void this.overlay.close();
  }

  /**
   * Asks whether to delete the line. If the cashier agrees, the line is removed from the cart. The `effect` in the
   * constructor notices this and closes the dialog.
   */
  protected productDeleteFromCart(): Promise<void> {
    return this.questions.deleteLine(this.selectedItem());
  }

  private logChanges(line: CartLine): void {
    const before = this.lineWithOwnDiscount();
    if (line.priceAfterDiscount !== before.priceAfterDiscount)
      this.usage.log('update_product', { type: 'price' });
    if (line.quantity !== before.quantity) this.usage.log('update_product', { type: 'qty' });
    if (line.discountPercentage !== before.discountPercentage) this.usage.log('item_discount', {});
  }
}

function toShownPercent({ discountPercentage }: CartLine): number | null {
  return roundAmount(discountPercentage) || null;
}
