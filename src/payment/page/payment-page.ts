import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircleOutline, calendarOutline } from 'ionicons/icons';
import { DateFieldComponent } from '../../components/date-range/date-field-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { SpokenAmountComponent } from '../../components/numbers/spoken-amount-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { PaymentMethodType, PermissionKey, PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { formatAmount } from '../../core/money/money-helpers';
import { PermissionService } from '../../core/permissions/permission-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { UsageEvents } from '../../core/session/usage-events';
import { settingValueOf } from '../../core/settings/setting-value-of';
import { StorageService } from '../../core/storage/storage-service';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { injectText } from '../../core/text/inject-text';
import { SearchCustomersComponent } from '../../customers/search-customers-component';
import type { Customer } from '../../offline/customers/customer';
import { MissedProductsComponent } from '../../sale/cart/adding/missed-products-component';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import { CartMessageService } from '../../sale/cart/cart-message-service';
import { CartRulesService } from '../../sale/cart/checks/cart-rules-service';
import { SaleCartService, type CartSnapshot } from '../../sale/cart/sale-cart-service';
import { linesToText } from '../../sale/cart/stored-cart';
import { WholesaleSignComponent } from '../../sale/wholesale-sign-component';
import { DiscountLimitService } from '../discount-limit-service';
import { OfflineSalesService } from '../offline/offline-sales-service';
import { isLocked, type TerminalShare } from '../record/payment-record';
import { buildSaleRequest } from '../request/build-sale-request';
import type { SaleFacts } from '../request/sale-facts';
import { SaleFactsService, type RegisterFacts } from '../request/sale-facts-service';
import type { SaleRequest } from '../request/sale-request';
import { SalePaymentService } from '../sale-payment-service';
import { isOffered, methodsOf } from '../tender/offered-methods';
import {
  newTender,
  settleTender,
  type Tender,
  tenderOf,
  type TenderResult,
  terminalShare,
} from '../tender/tender';
import { chargesOnDevice, SurepaySwitchComponent } from '../terminal/surepay-switch-component';
import { TerminalSetUp } from '../terminal/terminal-set-up';
import { PaymentDialog } from './payment-dialog';
import { PaymentMethodsComponent } from './payment-methods-component';
import { PaymentProgressComponent } from './payment-progress-component';

/**
 * The page on which the cashier takes the payment for the cart. The page also opens for an earlier sale whose payment
 * was interrupted. The cashier then either completes the sale or gives the money back. When the payment has ended, the
 * page closes with the result "success".
 */
@Component({
  selector: 'app-payment',
  templateUrl: './payment-page.html',
  styleUrl: './payment-page.css',
  imports: [
    AmountComponent,
    DateFieldComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    MissedProductsComponent,
    OfflineModeComponent,
    OverlayFrameComponent,
    PaymentMethodsComponent,
    PaymentProgressComponent,
    SearchCustomersComponent,
    SpokenAmountComponent,
    SurepaySwitchComponent,
    TranslatePipe,
    WholesaleSignComponent,
  ],
})
export class PaymentPage {
  readonly overlay = inject<OverlayRef<'success'>>(OverlayRef);
  private readonly cart = inject(SaleCartService);
  private readonly cartMessages = inject(CartMessageService);
  private readonly payments = inject(SalePaymentService);
  private readonly facts = inject(SaleFactsService);
  private readonly discountLimits = inject(DiscountLimitService);
  private readonly storage = inject(StorageService);
  private readonly permissions = inject(PermissionService);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly terminals = inject(CardTerminalService);
  private readonly connection = inject(OnlineOfflineService);
  protected readonly offlineSales = inject(OfflineSalesService);
  private readonly terminalSetUp = inject(TerminalSetUp);
  private readonly posSettings = inject(CartRulesService).settings;
  protected readonly missedProducts = inject(PendingProducts).missedProducts;

  protected readonly icons = { refused: alertCircleOutline, date: calendarOutline };

  /**
   * The ID of the earlier sale whose payment has to be finished on this page. `undefined` if the page is for the
   * current cart.
   */
  readonly saleId = input<string>();
  private readonly cartId = this.cart.saleId();
  private readonly id = computed(() => this.saleId() ?? this.cartId);
  private readonly isInCart = computed(() => this.cart.saleId() === this.id() && !this.cart.isEmpty());
  protected readonly dialog = new PaymentDialog(
    this.payments,
    this.id,
    () => this.overlay.close('success'),
    this.isInCart,
  );

  readonly customer = this.cart.customer;
  /** Whether the cashier is searching for a customer. The search then uses the whole page. */
  readonly isFocus = signal(false);
  readonly registerFacts = signal<RegisterFacts | undefined>(undefined);
  /**
   * The payment methods and amounts that the cashier has entered. If the payment for this cart was begun before the page
   * opened, for example before a restart, the page starts with the entries of that payment.
   */
  readonly tender = linkedSignal(() => {
    const record = untracked(this.dialog.payment)?.record;
    return record ? tenderOf(record.request) : newTender;
  });
  readonly dateOfSupply = signal('');
  /**
   * Whether the device's built-in Surepay terminal charges the card. The cashier can turn this off to charge the card
   * at another terminal of the shop.
   */
  readonly surepay = chargesOnDevice(this.dialog);
  readonly hasTerminal = signal(connectedTerminal(this.storage) !== undefined);
  private discountLimit: Promise<number | undefined> = Promise.resolve(undefined);

  readonly total = computed(() => {
    const record = this.dialog.payment()?.record;
    return record && (isLocked(record) || !this.isInCart()) ? record.request.total : this.cart.totals().total;
  });
  /**
   * The reason why the last attempt to pay has failed. If the cart's total has changed since the back end refused the
   * sale, this text is empty: the cashier has corrected the cart, for example by removing a sold-out product.
   */
  readonly refusal = computed(() => {
    const record = this.dialog.payment()?.record;
    const refusal = this.dialog.refusal();
    return refusal === record?.message && record.request.total !== this.total() ? '' : refusal;
  });
  readonly isOnline = this.connection.online;
  readonly canSell = computed(() => this.isOnline() || this.offlineSales.isReady);
  readonly sellsOffline = this.connection.offlineMode;
  readonly mayPostPay = this.permissions.has(PermissionKey.POST_PAYMENT);

  readonly methods = computed(() => {
    const till = this.registerFacts();
    if (!till) return [];
    const conditions = {
      isSplit: this.tender().isSplit,
      hasCustomer: this.customer() !== null,
      hasPhoneTerminal: this.terminals.canBeTerminal,
    };
    return methodsOf(till.register, this.mayPostPay).filter((method) => isOffered(method, conditions));
  });
  readonly result = computed(() => settleTender(this.tender(), this.methods(), this.total()));
  readonly selectedPaymentType = computed(() => this.result().method?.type);
  readonly isPostPay = computed(() => this.selectedPaymentType() === PaymentMethodType.POST);

  /**
   * The unpaid amount that the customer will owe. It is 0 if no customer is selected or if the cashier isn't allowed to
   * sell on credit.
   */
  readonly debt = computed(() =>
    this.customer() !== null && this.mayPostPay && (this.tender().isSplit || this.isPostPay())
      ? this.result().missing
      : 0,
  );
  readonly leftAmountToPay = computed(() => (this.isPostPay() ? 0 : this.result().missing - this.debt()));
  private readonly card = computed(() =>
    terminalShare(this.result().payments, this.terminals.isPaymentDevice && this.surepay()),
  );

  /**
   * The amount, in riyals, that card terminals have already charged for this cart. The page shows this amount if the
   * back end has refused the sale after the card was charged.
   */
  readonly paidByCard = this.dialog.movedByCard;
  readonly paidText = computed(() => formatAmount(this.paidByCard()));

  private readonly terms = computed(
    () =>
      linesToText(this.cart.lines()) +
      JSON.stringify([this.result().payments, this.customer(), this.dateOfSupply()]),
  );
  /**
   * The ID of the sale if this phone is used as the card terminal. The back end then stores the sale before the card is
   * charged. If the cashier only repeats the payment, the ID stays the same, so that the sale isn't stored twice. If
   * the cart or the payment has changed, the sale gets a new ID, because the back end would otherwise keep the old
   * version.
   */
  private readonly attemptId = linkedSignal({ source: this.terms, computation: () => crypto.randomUUID() });

  readonly isSupplyDateAllowed = computed(
    () =>
      settingValueOf(this.posSettings().posSettings, PosSettingKey.SellOnDateOfSupply) === SETTING_VALUE_ON,
  );

  readonly isPayable = computed(() => {
    const needsPhone = this.card().terminal === 'softpos';
    const isPhoneReady = this.isOnline() && this.hasTerminal();
    const lacksCustomer = this.isPostPay() && this.customer() === null;
    return (
      this.registerFacts() !== undefined &&
      this.canSell() &&
      (!needsPhone || isPhoneReady) &&
      !lacksCustomer &&
      !this.result().isOverpaid &&
      !this.dialog.paying()
    );
  });
  readonly payLabel = computed(() => {
    const { method } = this.result();
    if (this.tender().isSplit) return this.text('Multip');
    const name = method ? this.text(method.name) : '';
    const isWhole = method?.type === PaymentMethodType.POST || method?.type === PaymentMethodType.SOFTPOS;
    return isWhole ? name : this.text('{{method}} Pay', { method: name });
  });

  constructor() {
    inject(DestroyRef).onDestroy(inject(PaymentUnderWay).begin());
    this.usage.showScreen('Payment');
    effect(() => {
      const record = this.dialog.payment()?.record;
      if (record?.state !== 'sent' || !record.isLeft || !record.isCartGone) return;
      void this.messages.normal(this.text('Sale saved on this device. It will be sent automatically.'));
      void this.overlay.close('success');
    });
    effect(() => {
      // Close the page if this sale has already been completed, in another tab or before the app was restarted.
      const isOpen = this.isInCart() || this.payments.open().has(this.id());
      if (!isOpen && !this.dialog.paying()) void this.overlay.close();
    });
    // Without a network and without offline mode, nothing can be sold. Open the offline banner, because it contains the
    // button that turns offline mode on.
    if (!this.canSell()) this.connection.bannerStatus.update((status) => ({ ...status, first: true }));
    void this.offlineSales.getInvoiceLimitDetails();
    // If a payment was interrupted, for example by a restart, the page shows that payment first. Load the register's
    // data only after that payment is finished. Before that, the data isn't needed, and loading it could fail because
    // no register is chosen yet.
    const loading = effect(() => {
      if (this.dialog.openPayment()) return;
      loading.destroy();
      untracked(() => void this.load());
    });
  }

  /** Stores the cashier's entries. If no payment method is selected yet, selects the first one that can be used now. */
  setTender(tender: Tender): void {
    this.tender.set(tender);
    // A selected method stays selected even if the app goes offline. Otherwise, a cashier who taps Pay again after a
    // failure could use a different method without noticing.
    if (tender.isSplit || tender.method) return;
    const method = this.methods().find(({ type }) => this.isOnline() || type !== PaymentMethodType.SOFTPOS);
    this.tender.set({ ...tender, method });
  }

  onSelectCustomer(customer: Customer | null): void {
    this.cart.setCustomer(customer);
  }

  async onPay(): Promise<void> {
    if (!this.isPayable()) return;
    if (!this.permissions.has(PermissionKey.SELL)) {
      await this.messages.error(this.text('You do not have permission to sell'));
      return;
    }
    // Remember the selected payment methods now. The cashier could still tap on another method before the page stops
    // reacting to taps.
    const [tender, card] = [this.result(), this.card()];
    await this.dialog.pay(async () => {
      const sale = await this.cart.snapshot();
      if (await this.mayBeSold(sale)) await this.pay(sale, tender, card);
    });
  }

  async nearPayConfig(): Promise<void> {
    this.hasTerminal.set(await this.terminalSetUp.open());
  }

  private async load(): Promise<void> {
    await this.terminals.lookForPaymentDevice();
    try {
      const till = await this.facts.get();
      this.discountLimit = this.discountLimits.get(till.user.id);
      this.registerFacts.set(till);
      this.setTender(this.tender());
    } catch (error) {
      await this.dialog.tellFailure(error);
    }
  }

  private async pay(
    sale: CartSnapshot,
    { payments, change, missing }: TenderResult,
    card: TerminalShare,
  ): Promise<void> {
    const till = this.registerFacts();
    if (!till) return;
    const name = payments[0]?.PaymentMethod.name ?? PaymentMethodType.POST;
    this.usage.log('payment_method', { name, action: 'pay' });
    if (card.terminal === 'surepay') this.usage.log('paywith_surepay', { action: 'pay' });
    const facts = {
      ...till,
      // Replace the print templates in `till`, because more templates may have been loaded since the page was opened.
      templates: this.facts.templates,
      customer: sale.customer,
      dateOfSupply: this.dateOfSupply() || null,
      payments,
      change,
      missing,
    };
    await this.payments.pay(await this.buildRequest(sale, facts), card);
  }

  private async buildRequest(sale: CartSnapshot, facts: SaleFacts): Promise<SaleRequest> {
    try {
      return buildSaleRequest(sale, facts, this.attemptId());
    } catch (error) {
      // The total doesn't fit the products. Show the cashier the right one.
      await this.cart.recalculate();
      throw error;
    }
  }

  /** Checks whether the sale can go ahead. If not, shows the cashier the reason. */
  private async mayBeSold(sale: CartSnapshot): Promise<boolean> {
    const [refused] = sale.totals.refusedLines;
    if (refused) {
      await this.cartMessages.tellRefusal(refused.refusal);
      return false;
    }
    return this.discountLimits.allows(sale, await this.discountLimit);
  }
}
