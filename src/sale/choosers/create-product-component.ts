/*
 * Collects a name, an SKU and a price for a new product, saves it through the back end and closes
 * the overlay with the product that comes back. Two loads start independently when the dialog is
 * created: the suggested SKU, and the defaults (locations and tax) that the request needs.
 * `mayCreate` combines the fields, the defaults and the saving state, and `create` checks it again
 * before it sends anything. An SKU conflict keeps the dialog open and shows through `skuError`
 * until the cashier types in that field again.
 */
import { HttpErrorResponse } from '@angular/common/http';
import {
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  resource,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { FieldErrorComponent } from '../../components/field-error-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { ApiService } from '../../core/back-end/api-service';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { SignedInUser } from '../../core/session/signed-in-user';
import { UsageEvents } from '../../core/session/usage-events';
import { SettingService } from '../../core/settings/setting-service';
import { TaxService } from '../../core/settings/tax-service';
import { toWesternDigits } from '../../core/text/to-western-digits';
import { ValidationPatterns, wholeValue } from '../../core/text/validation-patterns';
import { withErrorLog } from '../../core/with-error-log';
import type { CatalogProduct } from '../../products/variant-types';
import { type QuickProductDefaults, quickProductRequest } from './quick-product-request';

const digitsOnly = wholeValue(ValidationPatterns.numberOnly);

/**
 * The dialog for creating a product that the shop sells but that isn't in the catalogue yet. When the dialog closes,
 * the caller gets the new product.
 */
@Component({
  selector: 'app-create-product',
  templateUrl: './create-product-component.html',
  styleUrl: './create-product-component.css',
  imports: [
    AmountFieldComponent,
    ClearButtonComponent,
    FieldErrorComponent,
    IonButton,
    IonInput,
    OverlayFrameComponent,
    TranslatePipe,
  ],
})
export class CreateProductComponent {
  readonly overlay = inject<OverlayRef<CatalogProduct>>(OverlayRef);
  private readonly api = inject(ApiService);
  private readonly taxes = inject(TaxService);
  private readonly settings = inject(SettingService);
  private readonly user = inject(SignedInUser);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);

  readonly productName = input('');

  /**
   * Starts as the searched text but stays writable, so the cashier can edit it. A change of
   * `productName` would replace the edited text.
   */
  protected readonly name = linkedSignal(() => this.productName());
  protected readonly sku = signal('');
  protected readonly retailPrice = signal<number | null>(null);
  /**
   * Set when the back end answers 409. `typeSku` clears it, because the conflict concerns only the
   * SKU that was sent.
   */
  private readonly isSkuTaken = signal(false);
  private readonly isSaving = signal(false);
  protected readonly defaults = withErrorLog(resource({ loader: () => this.loadDefaults() }));

  protected readonly skuError = computed(() => {
    if (!digitsOnly.test(this.sku())) return 'Only digits are allowed';
    return this.isSkuTaken() ? 'Another product has this SKU' : '';
  });
  /**
   * A name made only of spaces counts as empty. Only a `null` price blocks creation, so a price of
   * 0 is accepted.
   */
  protected readonly mayCreate = computed(
    () =>
      this.name().trim() !== '' &&
      this.sku() !== '' &&
      !this.skuError() &&
      this.retailPrice() !== null &&
      this.defaults.hasValue() &&
      !this.isSaving(),
  );

  /**
   * Reads the host element instead of the component instance, because the constructor searches it
   * for the `input` to focus.
   */
  private readonly priceField = viewChild.required<AmountFieldComponent, ElementRef<HTMLElement>>(
    AmountFieldComponent,
    {
      read: ElementRef,
    },
  );

  constructor() {
    void this.suggestSku();
    // Focus the price field, because the cashier only has to type the price. The dialog fills in the other two fields:
    // the name is the text that the cashier has searched for, and the SKU is the next free one.
    void this.overlay.shown.then(() => this.priceField().nativeElement.querySelector('input')?.focus());
  }

  protected typeSku(typed: string): void {
    // Converts the digits before storing them, so that `skuError` and the request both work with
    // the converted text.
    this.sku.set(toWesternDigits(typed));
    this.isSkuTaken.set(false);
  }

  protected async create(): Promise<void> {
    const [retailPrice, defaults] = [this.retailPrice(), this.defaults.value()];
    if (!this.mayCreate() || retailPrice === null || !defaults) return;
    // Makes `mayCreate` false, so a second tap during the request returns at the check above
    // instead of creating the product twice.
    this.isSaving.set(true);
    try {
      const request = quickProductRequest(
        { name: this.name().trim(), sku: this.sku(), retailPrice },
        defaults,
      );
      const { success, product } = await answerOf(this.api.saveProduct<CatalogProduct>(request));
      // Lands in the `catch` below. Since it isn't an `HttpErrorResponse`, the cashier gets the
      // general failure message.
      if (!success) throw new Error('The back end has not created the product.');
      this.usage.log('create_product', { action: 'create_and_add_cart' });
      await this.overlay.close(product);
    } catch (error) {
      // A 409 is treated as a duplicate SKU: the error appears at the field and the dialog stays
      // open. The `finally` block still runs after this `return`.
      if (error instanceof HttpErrorResponse && error.status === 409) {
        this.isSkuTaken.set(true);
        return;
      }
      console.error('The product could not be created.', error);
      await this.messages.failure();
    } finally {
      this.isSaving.set(false);
    }
  }

  /** Suggests the next free SKU, unless the cashier has already typed one. */
  private async suggestSku(): Promise<void> {
    try {
      const [next = ''] = await answerOf(this.api.getNextSKU(null, 1));
      // Looks at the current value only when the answer arrives, because the cashier may type
      // meanwhile. If "12" was typed and "57" arrives, "12" stays.
      this.sku.update((typed) => typed || next);
    } catch (error) {
      console.warn('The next free SKU could not be loaded. The cashier has to type one.', error);
    }
  }

  /**
   * Uses the signed-in user's locations if there are any on record, and otherwise requests all
   * stock locations. An empty list is kept, because `??` replaces only `null` and `undefined`. If
   * either part fails, there are no defaults at all.
   */
  private async loadDefaults(): Promise<QuickProductDefaults> {
    const [locations, { defaultTaxRate: taxId }] = await Promise.all([
      this.user.current()?.locations ?? answerOf(this.settings.getAllStockLocations()),
      answerOf(this.taxes.getUserPricesConfiguration()),
    ]);
    return { locationIds: locations.map(({ id }) => id), taxId };
  }
}
