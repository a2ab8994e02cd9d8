/*
 * Lets the cashier choose products of one sale and starts the refund. The sale's ID is read from
 * storage, the sale is loaded, and a chain of computed signals leads from it to the products, the
 * choice, the chosen units, the refund and the amounts per row. Row events only change the choice,
 * and everything after it in the chain follows. Opening the summary or the payment first bundles
 * these values into one prepared return. If the payment reports that the sale has changed, the
 * sale is loaded again, which resets the choice, and once the return is settled the page goes back
 * to the invoice list.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, inject, linkedSignal, resource, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import {
  chevronForwardOutline,
  cloudOfflineOutline,
  lockClosedOutline,
  personCircleOutline,
  searchOutline,
} from 'ionicons/icons';
import { filter } from 'rxjs';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';
import { SearchFieldComponent } from '../../components/search-field-component';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { PermissionKey } from '../../core/app-constants';
import { SOFTPOS_METHOD_NAME } from '../../core/app-constants';
import { ApiService } from '../../core/back-end/api-service';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { PermissionService } from '../../core/permissions/permission-service';
import { ApiFamily } from '../../core/session/api-family';
import { UsageEvents } from '../../core/session/usage-events';
import { userOf } from '../../core/session/user-resolver';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { withErrorLog } from '../../core/with-error-log';
import { foldText } from '../../offline/database/fold-text';
import { RegisterService } from '../../registers/register-service';
import { isNewer } from '../reborn-invoice';
import { returnableProducts, type ReturnableProducts } from './lines/build-return-lines';
import type { ReturnLine, ReturnPromotionGroup } from './lines/return-line';
import { openReturnPayment } from './payment/open-return-payment';
import type { PreparedReturn, ReturnOutcome } from './payment/prepared-return';
import { ReturnPaymentService } from './payment/return-payment-service';
import { refundOf } from './refund/refund';
import { countUnits, type ReturnedTrack } from './refund/returned-units';
import { customerOf, paymentMethodsOf, saleOf } from './refund/sale-facts';
import type { SoldInvoice } from './refund/sold-invoice';
import {
  changeLine,
  chooseGroup,
  chooseTrack,
  chosenLine,
  chosenUnits,
  canBeReturned,
  linesMissingTracks,
  nothingChosen,
  unitsInGroups,
} from './return-choice';
import { ReturnGroupComponent } from './return-group-component';
import { ReturnLineComponent } from './return-line-component';
import { rowAmounts } from './row-amounts';
import { SoldInvoiceService } from './sold-invoice-service';
import { SummaryReturnFooter } from './summary-return-footer';

/**
 * Both dialogs are loaded with dynamic imports, so the methods that open them have to await the
 * module first.
 */
const loadSummary = fetchAhead(() => import('./return-summary-modal'));
const loadDetails = fetchAhead(() => import('../details/invoice-details-modal'));

/**
 * Stands in until a sale is loaded, so that the signals below can read the lists without checking
 * for `undefined`.
 */
const noProducts: ReturnableProducts = { lines: [], promotionGroups: [] };

/** On this page, the cashier chooses which products of a sale the customer returns. */
@Component({
  selector: 'app-return-product',
  templateUrl: './return-product-page.html',
  styleUrl: './return-product-page.css',
  imports: [
    DatePipe,
    HeaderComponent,
    IonContent,
    IonFooter,
    IonIcon,
    OfflineModeComponent,
    ReturnGroupComponent,
    ReturnLineComponent,
    SearchFieldComponent,
    SkeletonComponent,
    StateComponent,
    SummaryReturnFooter,
    TranslatePipe,
  ],
})
export class ReturnProductPage {
  private readonly sales = inject(SoldInvoiceService);
  private readonly registers = inject(RegisterService);
  private readonly api = inject(ApiService);
  private readonly returns = inject(ReturnPaymentService);
  private readonly overlays = inject(OverlayService);
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly user = userOf(inject(ActivatedRoute));

  protected readonly icons = {
    customer: personCircleOutline,
    failed: cloudOfflineOutline,
    locked: lockClosedOutline,
    more: chevronForwardOutline,
    none: searchOutline,
  };

  /**
   * Without this permission, neither the sale is loaded nor an unfinished return resumed.
   */
  readonly mayReturn = inject(PermissionService).has(PermissionKey.RETURN);
  /**
   * Read once when the page is created, so a later change in storage has no effect on this page.
   * It is `undefined` if nothing was stored.
   */
  private readonly invoiceId = parseJson<{ readonly invoiceId?: number }>(
    this.storage.getItem(LocalKey.returnProduct),
  )?.invoiceId;

  protected readonly sold = withErrorLog(
    resource({
      // A resource whose params are `undefined` stays idle, so no request is sent without the
      // permission or an ID.
      params: () => (this.mayReturn ? this.invoiceId : undefined),
      loader: ({ params: id }) => this.sales.find(id),
    }),
  );
  /**
   * Reading `value()` of a failed resource throws, hence the check. The other signals read the
   * sale through this one and get `undefined` while it is loading or after a failure.
   */
  private readonly sale = computed(() => (this.sold.hasValue() ? this.sold.value() : undefined));
  readonly sellInvoice = computed(() => {
    const sold = this.sale();
    return sold && saleOf(sold);
  });
  readonly customer = computed(() => {
    const sold = this.sale();
    return sold && customerOf(sold);
  });
  readonly paymentMethods = computed(() => {
    const sold = this.sale();
    return sold ? paymentMethodsOf(sold) : [];
  });

  /** The register on which the products were sold, and the register of this device, from which the refund is paid. */
  private readonly registersOfReturn = withErrorLog(
    resource({
      // Undefined until the sale has arrived, so the registers are loaded after the sale and again
      // if its register changes.
      params: () => this.sellInvoice()?.registerId,
      loader: async ({ params: sellRegisterId }) => {
        // Both requests run at the same time. If one fails, the whole resource fails, because a
        // return needs both registers.
        const [sellRegister, register] = await Promise.all([
          answerOf(this.registers.getRegister(sellRegisterId)),
          answerOf(this.registers.getRegister(this.storage.getItem(LocalKey.registerId) ?? '')),
        ]);
        return { sellRegister, register };
      },
    }),
  );

  /** The card terminal's receipt. It is only loaded if a phone was used as the card terminal. */
  private readonly cardReceipt = resource({
    // A failure here isn't part of `hasFailed`: the receipt is only an extra in the invoice
    // details and must not block a return.
    params: () => transactionOf(this.sale()),
    loader: async ({ params: id }) => (await answerOf(this.api.findTransaction(id))).transaction.receipts[0],
  });

  /**
   * Depends on the sale alone. If it also read the choice, each tick would create a new object and
   * thereby clear the choice below.
   */
  readonly products = computed(() => {
    const sold = this.sale();
    return sold ? returnableProducts(sold) : noProducts;
  });
  /** The products that the cashier has chosen. When the sale is loaded again, the choice is cleared. */
  readonly choice = linkedSignal({ source: this.products, computation: () => nothingChosen });
  /**
   * The one list of units behind the item count, the refund and the prepared return, so that these
   * three can't disagree.
   */
  private readonly units = computed(() => chosenUnits(this.products(), this.choice()));
  readonly totalReturnItems = computed(() => countUnits(this.units()));
  /**
   * Without a sale, the total is 0 and no line has an amount, so the page can show a sum at any
   * time.
   */
  readonly refund = computed(() => {
    const sold = this.sale();
    return sold ? refundOf(sold, this.units()) : { total: 0, lines: new Map<number, number>() };
  });
  /**
   * Gets the finished refund passed in, so the row amounts are based on the same calculation as
   * the total.
   */
  readonly amounts = computed(() => {
    const sold = this.sale();
    return sold && rowAmounts(sold, this.products(), this.choice(), this.refund());
  });

  readonly searchValue = signal('');
  /**
   * A text of only spaces counts as no search and keeps all lines.
   */
  readonly filterItems = computed(() => {
    const text = this.searchValue();
    const { lines } = this.products();
    return text.trim() ? lines.filter((line) => matchesSearch(line, text)) : lines;
  });
  /**
   * Depends on the choice as well as on the search: ticking a promotion can make a hidden line
   * appear.
   */
  readonly shownLines = computed(() => this.filterItems().filter((line) => this.isShown(line)));
  /**
   * One matching product is enough to show the whole group, since its products can only be
   * returned together.
   */
  readonly filteredPromoGroups = computed(() => {
    const text = this.searchValue();
    const { promotionGroups } = this.products();
    if (!text.trim()) return promotionGroups;
    return promotionGroups.filter(({ xVariants, yVariants }) =>
      [...xVariants, ...yVariants].some(({ line }) => matchesSearch(line, text)),
    );
  });
  /** The ID of the line whose details are shown. Only one line can show its details at a time. */
  readonly expandedLine = signal<number | undefined>(undefined);
  /**
   * Separate from `expandedLine`, so one promotion and one line can be open at the same time.
   */
  readonly expandedGroup = signal<number | string | undefined>(undefined);

  protected readonly hasFailed = computed(() => Boolean(this.sold.error() ?? this.registersOfReturn.error()));
  /**
   * The payment service identifies sales by strings, so the numeric ID is converted here and in
   * the other places that ask it.
   */
  readonly isLocked = computed(() => this.returns.isLocked(String(this.invoiceId)));
  /**
   * Whether the Return button continues an unfinished return of this sale instead of starting a new one. The return is
   * unfinished if its outcome isn't known, or if money still has to be given back.
   */
  readonly continuesOpenReturn = computed(
    () =>
      this.isLocked() || (this.totalReturnItems() === 0 && this.returns.open().has(String(this.invoiceId))),
  );
  /**
   * Choosing products isn't enough: without the registers, `prepare` would give up without a
   * message.
   */
  readonly isReady = computed(() => this.registersOfReturn.hasValue() && this.totalReturnItems() > 0);
  readonly isNewer = inject(ApiFamily).isNewer;
  /**
   * Identifies this return, so that the back end stores it only once even if the app sends it twice. The newer API
   * receives a return as a cart, and this is the cart's ID. The older API doesn't use it.
   */
  private readonly cartId = linkedSignal({ source: this.sale, computation: () => crypto.randomUUID() });

  constructor() {
    inject(UsageEvents).showScreen('ReturnProduct');
    // The stream can also report other sales, so only this page's ID counts.
    // `takeUntilDestroyed()` without an argument needs an injection context, so this has to stay
    // in the constructor.
    this.returns.settled
      .pipe(
        filter((id) => id === String(this.invoiceId)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.leave());
    // Started after the subscription, so that a return settled during the recovery still closes
    // the page. A constructor can't await it.
    void this.finishOpenReturn();
  }

  /**
   * The registers depend on the sale. If the sale failed, reloading it is enough, because the
   * registers follow as soon as their ID is known.
   */
  reload(): void {
    if (this.sold.error()) this.sold.reload();
    else this.registersOfReturn.reload();
  }

  select(line: ReturnLine, selected: boolean): void {
    this.choice.update((choice) => changeLine(choice, line, { selected }));
  }

  changeQuantity(line: ReturnLine, quantity: number): void {
    this.choice.update((choice) => changeLine(choice, line, { quantity }));
  }

  /**
   * A quantity of 0 removes the serial number or batch from the choice.
   */
  changeTrack(line: ReturnLine, { trackNo, quantity }: ReturnedTrack): void {
    this.choice.update((choice) => chooseTrack(choice, line, trackNo, quantity));
  }

  /**
   * The choice has to be updated first, because the check for missing serial numbers or batches
   * reads the new choice. If several lines still need some, the first one is opened. Unticking a
   * group opens nothing.
   */
  selectGroup(group: ReturnPromotionGroup, selected: boolean): void {
    this.choice.update((choice) => chooseGroup(this.products(), choice, group, selected));
    const [toPick] = linesMissingTracks(this.products(), this.choice());
    if (selected && toPick) this.expandedLine.set(toPick.id);
  }

  /**
   * A second click on the same line closes it, and a click on another line replaces the open one.
   * For digital products the explanation appears each time, also on closing.
   */
  toggleLine(line: ReturnLine): void {
    this.expandedLine.update((id) => (id === line.id ? undefined : line.id));
    this.explainLock(line);
  }

  toggleGroup(group: ReturnPromotionGroup): void {
    this.expandedGroup.update((id) => (id === group.id ? undefined : group.id));
    this.explainLock(group);
  }

  protected chosen(line: ReturnLine) {
    return chosenLine(this.choice(), line);
  }

  protected inGroups(line: ReturnLine): number {
    return unitsInGroups(this.products(), this.choice(), line);
  }

  async openInvoiceDetails(): Promise<void> {
    const sold = this.sale();
    if (!sold) return;
    const { InvoiceDetailsModal } = await loadDetails();
    // The receipt and the register may still be loading or may have failed. The sheet opens anyway
    // and gets `undefined` for them.
    const transactionDetail = this.cardReceipt.hasValue() ? this.cardReceipt.value() : undefined;
    const sellRegister = this.registersOfReturn.hasValue()
      ? this.registersOfReturn.value().sellRegister
      : undefined;
    await this.overlays.openSheet(InvoiceDetailsModal, {
      inputs: { invoiceData: saleOf(sold), transactionDetail, sellRegister },
    });
  }

  async openReturnSummary(): Promise<void> {
    // Comes before the dialog is loaded, so a choice that can't be returned leads to the message
    // right away and opens nothing.
    const prepared = this.prepare();
    if (!prepared) return;
    const { ReturnSummaryModal } = await loadSummary();
    // Product names by line ID, passed along separately from the prepared return.
    const names = new Map(this.products().lines.map(({ id, name }) => [id, name]));
    this.showOutcome(
      await this.overlays.openSheet(ReturnSummaryModal, { id: 'returnSummary', inputs: { prepared, names } }),
    );
  }

  async returnProducts(): Promise<void> {
    const { invoiceId } = this;
    if (invoiceId === undefined) return;
    // To continue an open return, nothing is prepared, and the payment dialog opens with the
    // sale's ID alone. For a new return, a failed `prepare` also gives `undefined`, so the next
    // line checks again which case it is. Without that check, an invalid choice would open the
    // dialog as if there were a return to continue.
    const prepared = this.continuesOpenReturn() ? undefined : this.prepare();
    if (prepared || this.continuesOpenReturn())
      this.showOutcome(await openReturnPayment(this.overlays, invoiceId, prepared));
  }

  /**
   * Collects the data that is needed to refund the customer. If the chosen products can't be returned, shows a message
   * and returns `undefined`.
   */
  private prepare(): PreparedReturn | undefined {
    const sold = this.sale();
    // These cases end without a message, unlike an invalid choice. The page may simply not have
    // finished loading.
    if (!sold || !this.registersOfReturn.hasValue() || !this.user) return undefined;
    if (!canBeReturned(this.products(), this.choice())) {
      void this.messages.error(this.text('Entered Quantity is incorrect, Please try again!'));
      return undefined;
    }
    // All signals are read in one go, without an await in between, so units, groups and refund
    // belong to the same choice. The spread adds `sellRegister` and `register`. The cart ID stays
    // the same if the cashier closes the dialog and prepares the return again.
    return {
      ...this.registersOfReturn.value(),
      sold,
      units: this.units(),
      groupIds: this.choice().groupIds,
      refund: this.refund(),
      userId: this.user.id,
      cartId: this.cartId(),
    };
  }

  /**
   * Other outcomes, including `undefined`, need nothing here.
   */
  private showOutcome(outcome: ReturnOutcome | undefined): void {
    if (outcome !== 'changed') return;
    void this.messages.error(
      this.text('This invoice has changed in the meantime. Choose again which products to return.'),
    );
    // The new sale gives new products and so an empty choice, and also a new cart ID. Until it
    // arrives, the old sale stays visible.
    this.sold.reload();
  }

  /**
   * Opens the dialog for finishing an earlier return of this sale, if one was interrupted, for example because the app
   * was closed. The cashier should finish it before starting a new return.
   */
  private async finishOpenReturn(): Promise<void> {
    const { invoiceId } = this;
    if (invoiceId === undefined || !this.mayReturn) return;
    try {
      // A failure is only logged, and the check below still runs, because the service may already
      // know of an open return.
      await this.returns.recover();
    } catch (error) {
      console.error('Unfinished returns could not be loaded. The app will retry.', error);
    }
    // Opened without a prepared return, which means that the earlier one is continued.
    if (this.returns.open().has(String(invoiceId)))
      this.showOutcome(await openReturnPayment(this.overlays, invoiceId));
  }

  private leave(): void {
    // Stored before navigating, so the status is already there when the invoice list appears.
    this.storage.setItem(LocalKey.returnStatus, 'completed');
    void this.navigation.navigateBack('/invoice-list');
  }

  /**
   * Whether the return page shows a row for this line. If all units of the line were sold in a promotion, the cashier
   * returns them in the row of the promotion. The line's own row then only appears if the cashier has to choose serial
   * numbers or batches.
   */
  private isShown(line: ReturnLine): boolean {
    // A hidden line with batches stays out of the list while `inGroups` is 0, appears once a
    // promotion with it is ticked, and disappears again when that is unticked.
    if (!line.hide) return true;
    return line.tracks.length > 0 && this.inGroups(line) > 0;
  }

  private explainLock({ isDigital }: ReturnLine | ReturnPromotionGroup): void {
    if (isDigital) void this.messages.normal(this.text('Digital_Products'), true, 2_000);
  }
}

/**
 * Returns `undefined` for sales in the newer format and for sales without such a payment, which
 * keeps the receipt resource idle. If several payments used this method, the first one counts.
 */
function transactionOf(sold: SoldInvoice | undefined): string | undefined {
  if (!sold || isNewer(sold)) return undefined;
  const payments = sold.sale.PayableInvoice.PaymentToPayableInvoices ?? [];
  return payments.find(({ Payment }) => Payment.paymentMethod === SOFTPOS_METHOD_NAME)?.Payment.transactionId;
}

/**
 * Finds the text anywhere in the SKU or the name. Both sides go through `foldText`, since
 * comparing folded with unfolded text could miss matches.
 */
function matchesSearch({ sku, name }: ReturnLine, text: string): boolean {
  return [sku, name].some((own) => foldText(own).includes(foldText(text.trim())));
}
