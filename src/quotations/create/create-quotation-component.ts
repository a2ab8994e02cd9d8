import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, resource, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline, chevronUpOutline } from 'ionicons/icons';
import { DateFieldComponent } from '../../components/date-range/date-field-component';
import { FieldErrorComponent } from '../../components/field-error-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { isTablet } from '../../components/page/is-tablet';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { SignedInUser } from '../../core/session/signed-in-user';
import { UsageEvents } from '../../core/session/usage-events';
import { SettingService } from '../../core/settings/setting-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { flatAddress } from '../../customers/flat-address';
import { SearchCustomersComponent } from '../../customers/search-customers-component';
import type { Customer } from '../../offline/customers/customer';
import { DiscountLimitService } from '../../payment/discount-limit-service';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { QuotationService } from '../quotation-service';
import { type QuotedRow, QuotedProductsComponent } from '../quoted-products-component';
import { dayFromNow, type QuotationContext, quotationPayload } from './quotation-payload';
import { getPrice } from './quote-line';

const DAYS_VALID = 3;
const MAX_TERMS = 100;
const REGISTER_NUMBER_LENGTH = 10;

/**
 * A dialog that asks the cashier for the customer, the expiry date and the terms, and then creates the quotation. Its
 * result is the ID of the new quotation.
 */
@Component({
  selector: 'app-create-quotation',
  templateUrl: './create-quotation-component.html',
  styleUrls: ['../sections.css', './create-quotation-component.css'],
  imports: [
    DateFieldComponent,
    FieldErrorComponent,
    IonButton,
    IonIcon,
    IonTextarea,
    NgTemplateOutlet,
    OverlayFrameComponent,
    QuotedProductsComponent,
    SearchCustomersComponent,
    TranslatePipe,
  ],
})
export class CreateQuotationComponent {
  readonly overlay = inject<OverlayRef<number>>(OverlayRef);
  private readonly quotations = inject(QuotationService);
  private readonly settings = inject(SettingService);
  private readonly storage = inject(StorageService);
  private readonly user = inject(SignedInUser);
  private readonly discountLimits = inject(DiscountLimitService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  protected readonly icons = { less: chevronUpOutline, more: chevronDownOutline };
  protected readonly isTablet = isTablet();
  protected readonly maxTerms = MAX_TERMS;
  protected readonly firstDay = dayFromNow(1);
  private readonly openedAt = new Date();

  readonly cart = input.required<CartSnapshot>();

  protected readonly expiryDay = signal(dayFromNow(DAYS_VALID));
  protected readonly terms = signal('');
  /**
   * The selected customer. `undefined` if the cashier hasn't selected a customer yet, and `null` if the cashier has
   * removed the selected one. The request for the quotation differs between these two cases: for `undefined`, the
   * customer data contains only the country (Saudi Arabia), and for `null`, only an empty name.
   */
  protected readonly customer = signal<Customer | null | undefined>(undefined);
  protected readonly showFullForm = signal(false);
  protected readonly isCreating = signal(false);
  private readonly wasRefused = signal(false);
  private readonly discountLimit = this.findDiscountLimit();

  private readonly countries = resource({
    defaultValue: [],
    loader: () => answerOf(this.settings.getCountries()),
  });
  /** The customer's address and VAT number, each with its label. */
  protected readonly details = computed(() => {
    const customer = this.customer();
    const address: Partial<ReturnType<typeof flatAddress>> = customer ? flatAddress(customer) : {};
    const countries = this.countries.hasValue() ? this.countries.value() : [];
    const country = countries.find(({ countryKey }) => countryKey === String(address.countryKey));
    return [
      { label: this.text('Building No.'), value: address.buildingNo },
      { label: this.text('Additional Number'), value: address.additionalNumber },
      { label: this.text('Street Name'), value: address.streetName },
      { label: this.text('District Name'), value: address.district },
      { label: this.text('City'), value: address.city },
      { label: this.text('Country'), value: country?.name },
      { label: this.text('Customer VAT number'), value: customer?.vatNumber },
    ];
  });

  protected readonly rows = computed(() =>
    this.cart().lines.map((line): QuotedRow => {
      const { name, quantity, extras } = line;
      return { name, quantity, price: getPrice(line), extras };
    }),
  );

  protected readonly areTermsTooLong = computed(() => this.terms().length > MAX_TERMS);
  protected readonly expiryError = computed(() => {
    if (!this.wasRefused() || this.isExpiryRight()) return '';
    return this.text('The expiry date has to be after today');
  });
  /**
   * An error message if the customer's commercial register number has the wrong length. The form has no field for this
   * number, so the message is shown below the field in which the cashier selects the customer.
   */
  protected readonly customerError = computed(() =>
    this.isRegisterNumberRight() ? '' : this.text('The commercial register number must have 10 characters'),
  );
  private readonly isExpiryRight = computed(() => this.expiryDay() >= this.firstDay);
  private readonly isRegisterNumberRight = computed(() => {
    const { length } = this.customer()?.commercialRegisterNumber ?? '';
    return length === 0 || length === REGISTER_NUMBER_LENGTH;
  });

  constructor() {
    inject(UsageEvents).showScreen('CreateQuotation');
    // Keep the dialog open while the quotation is being created. Otherwise, the cashier wouldn't learn whether the
    // quotation was created.
    this.overlay.setLeaveGuard(() => !this.isCreating());
  }

  protected async createQuotation(): Promise<void> {
    if (this.isCreating()) return;
    const refused = this.refusedFields();
    this.wasRefused.set(refused.length > 0);
    if (refused.length > 0) {
      await this.messages.error(
        `${this.text('Please fill required fields')}: ${refused.join(this.text(', '))}`,
      );
      return;
    }
    this.isCreating.set(true);
    try {
      // Check all discounts against the user's limit, including those from an earlier quotation. Otherwise, the user
      // could add another discount with each new quotation. This is why only the `lines` are passed: the cart's field
      // `quoted` could exempt the earlier discounts from the limit.
      const { lines } = this.cart();
      if (!(await this.discountLimits.allows({ lines }, await this.discountLimit))) return;
      const quotation = quotationPayload(this.cart(), await this.context(), {
        expiryDay: this.expiryDay(),
        terms: this.terms(),
        customer: this.customer(),
        openedAt: this.openedAt,
      });
      const { id } = await answerOf(this.quotations.addQuotation(quotation));
      await this.overlay.close(id);
    } catch (error) {
      console.error('The quotation could not be created.', error);
      await this.messages.error(this.text('The quotation could not be created'));
    } finally {
      this.isCreating.set(false);
    }
  }

  private async findDiscountLimit(): Promise<number | undefined> {
    const { id } = await this.user.get();
    return this.discountLimits.get(id);
  }

  private refusedFields(): readonly string[] {
    return [
      ...(this.isExpiryRight() ? [] : [this.text('Expiry Date')]),
      ...(this.isRegisterNumberRight() ? [] : [this.text('Commercial register number')]),
      ...(this.areTermsTooLong() ? [this.text('Terms and Conditions')] : []),
    ];
  }

  private async context(): Promise<QuotationContext> {
    const { id: merchantId } = await this.user.get();
    return {
      stockLocationId: this.cart().rules.register.stockLocationId,
      merchantId,
      registerId: Number(this.storage.getItem(LocalKey.registerId)),
      salesmanId: this.cart().salesman?.id ?? null,
    };
  }
}
