import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { TrackType } from '../../core/app-constants';
import { getPriceBySellType } from '../../products/unit-price';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import type { ChosenItem } from '../cart/adding/sell-item';
import { CartMessageService } from '../cart/cart-message-service';
import type { Refusal } from '../cart/checks/refusal';
import { checkVariant } from '../cart/checks/sale-checks';
import type { CartRules } from '../cart/sale-cart';
import { SaleCartService } from '../cart/sale-cart-service';
import { CountedRowComponent } from './counted-row-component';
import { extraOptions } from './extra-options';
import { findRefusal } from './find-refusal';
import { listPacks } from './list-packs';
import { VariantPickerComponent } from './variant-picker-component';

/**
 * The dialog in which the cashier chooses a variant of a product, and then its quantity and extras. If `inPacks` is
 * `true`, the cashier chooses a number of packs, such as six-packs, instead of the quantity and the extras. The dialog
 * doesn't ask for a variant or a quantity that the caller already knows.
 */
@Component({
  selector: 'app-product-chooser',
  templateUrl: './product-chooser-component.html',
  styleUrl: './product-chooser-component.css',
  imports: [
    CountedRowComponent,
    IonButton,
    OfflineModeComponent,
    OverlayFrameComponent,
    QuantityStepperComponent,
    TranslatePipe,
    VariantPickerComponent,
  ],
})
export class ProductChooserComponent {
  readonly overlay = inject<OverlayRef<readonly ChosenItem[]>>(OverlayRef);
  private readonly cart = inject(SaleCartService);
  private readonly messages = inject(CartMessageService);

  readonly product = input.required<CatalogProduct>();
  readonly rules = input.required<CartRules>();
  /** Opens the dialog in which the cashier enters the serial numbers of a variant or a pack. */
  readonly chooseSerials = input.required<(variant: ProductVariant) => Promise<ChosenItem | undefined>>();
  readonly knownVariant = input<ProductVariant>();
  /** The quantity, if it is already known because the cashier has entered a serial number for each unit. */
  readonly knownQuantity = input<number>();
  readonly inPacks = input(false);

  protected readonly noLimit = Infinity;
  protected readonly variant = linkedSignal(() => this.knownVariant());
  protected readonly quantity = signal<number | null>(1);
  /**
   * The chosen quantities of the extras or packs, by their IDs. They are reset when the cashier picks another variant.
   */
  protected readonly counts = linkedSignal<unknown, Readonly<Record<number, number | null>>>({
    source: this.variant,
    computation: () => ({}),
  });

  /**
   * Whether to show the quantity field, in which the cashier can add several units with the same extras at once. The
   * field is shown if any variant of the product has extras. This way, it doesn't appear and disappear when the cashier
   * picks another variant.
   */
  protected readonly asksQuantity = computed(
    () =>
      !this.inPacks() &&
      this.knownQuantity() === undefined &&
      this.product().ProductVariants.some((variant) => this.extrasOf(variant).length > 0),
  );

  protected readonly mayAddOneMore = computed(() => {
    const variant = this.variant();
    return !variant || this.isInStock([{ variant, quantity: (this.quantity() ?? 0) + 1, extras: [] }]);
  });

  protected readonly extras = computed(() => {
    const variant = this.variant();
    return variant && !this.inPacks() ? this.extrasOf(variant) : [];
  });

  protected readonly packs = computed(() => {
    const unit = this.variant();
    if (!unit || !this.inPacks()) return [];
    const packs = listPacks(unit, this.product()).map((pack) => ({
      ...pack,
      quantity: this.counts()[pack.variant.id] ?? 0,
    }));
    return packs.map((pack) => {
      const { id, name, trackType } = pack.variant;
      const hasSerials = trackType === TrackType.SERIAL;
      const counted = packs.filter(({ quantity }) => quantity > 0);
      const withOneMore = [
        ...counted.filter((other) => other !== pack),
        { ...pack, quantity: pack.quantity + 1 },
      ];
      const isLast = !hasSerials && !this.isInStock(withOneMore);
      const whyLast =
        counted.length > 0 ? 'you cannot sell quantity more than available' : 'This product is out of stock';
      return {
        id,
        name,
        price: getPriceBySellType(pack, this.rules().register, this.cart.priceMode()) ?? 0,
        hasSerials,
        note: isLast ? whyLast : '',
        item: pack,
      };
    });
  });

  protected readonly chosen = computed((): readonly ChosenItem[] => {
    if (this.inPacks()) return this.packs().flatMap(({ item }) => (item.quantity > 0 ? item : []));

    const variant = this.variant();
    const quantity = this.knownQuantity() ?? this.quantity();
    if (!variant || !quantity) return [];
    const extras = this.extras().flatMap((extra) => {
      const count = this.counts()[extra.id];
      return count ? { ...extra, quantity: count } : [];
    });
    return [{ variant, quantity, extras }];
  });

  /**
   * Selects the variant that matches the tapped options, such as "Red" for the colour. If the variant has serial
   * numbers, also opens the dialog for choosing them. If the cashier cancels that dialog, another tap on "Red" opens it
   * again.
   */
  protected pick(variant: ProductVariant | undefined): void {
    this.variant.set(variant);
    if (this.needsSerials()) void this.add();
  }

  protected setCount(id: number, count: number | null): void {
    this.counts.update((counts) => ({ ...counts, [id]: count }));
  }

  protected async add(): Promise<void> {
    const variant = this.variant();
    if (variant && this.needsSerials()) return this.addWithSerials(variant);

    const chosen = this.chosen();
    const refusal = this.refusalOf(chosen);
    await (refusal ? this.messages.tellRefusal(refusal) : this.overlay.close(chosen));
  }

  protected async addWithSerials(variant: ProductVariant): Promise<void> {
    const refusal = checkVariant({ ...variant, Product: variant.Product ?? this.product() }, this.rules());
    if (refusal) return this.messages.tellRefusal(refusal);
    const item = await this.chooseSerials()(variant);
    if (item) await this.overlay.close([item]);
  }

  private needsSerials(): boolean {
    const isSoldByUnit = !this.inPacks() && this.knownQuantity() === undefined;
    return isSoldByUnit && this.variant()?.trackType === TrackType.SERIAL;
  }

  private extrasOf(variant: ProductVariant) {
    return extraOptions(variant, this.rules().register);
  }

  private isInStock(chosen: readonly ChosenItem[]): boolean {
    const reason = this.refusalOf(chosen)?.reason;
    return reason !== 'outOfStock' && reason !== 'soldOut' && reason !== 'moreThanAvailable';
  }

  private refusalOf(chosen: readonly ChosenItem[]): Refusal | undefined {
    const cart = { lines: this.cart.lines(), priceMode: this.cart.priceMode() };
    return findRefusal(this.product(), chosen, cart, this.rules());
  }
}
