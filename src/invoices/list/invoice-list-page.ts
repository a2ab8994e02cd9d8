import { Component, computed, debounced, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { funnelOutline, receiptOutline, scanOutline } from 'ionicons/icons';
import { type Choice, ChoiceRowComponent } from '../../components/choice-row-component';
import { FilterChipsComponent } from '../../components/filter-chips-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { CardListComponent } from '../../components/page/card-list-component';
import { HeaderActionComponent } from '../../components/page/header-action-component';
import { HeaderComponent } from '../../components/page/header-component';
import { PermissionKey } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { PermissionService } from '../../core/permissions/permission-service';
import { UsageEvents } from '../../core/session/usage-events';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import type { PaymentKind } from '../../payment/record/payment-record';
import { CodeScanner } from '../../scanning/code-scanner';
import { ScanboxComponent } from '../../scanning/scanbox-component';
import { DebitPaymentService } from '../debit/debit-payment-service';
import { InvoiceDocuments } from '../documents/invoice-documents';
import { clearFilter, type InvoiceFilter } from '../filter/invoice-filter';
import type { ListedInvoice } from '../listed-invoice';
import { ReturnPaymentService } from '../returns/payment/return-payment-service';
import { InvoiceCardComponent } from './invoice-card-component';
import { InvoiceList, type Segment } from './invoice-list';
import { SwipeSidewaysDirective } from './swipe-sideways-directive';

const TYPING_PAUSE_MS = 500;
const segments: readonly Segment[] = ['sales', 'returns', 'all'];

const loadFilter = fetchAhead(() => import('../filter/invoice-filter-component'));
const loadReceiveDebit = fetchAhead(() => import('../debit/receive-debit-component'));

/**
 * The list of past invoices. From here, the cashier can print or share an invoice, take back products, or receive money
 * that a customer still owes.
 */
@Component({
  selector: 'app-invoice-list',
  templateUrl: './invoice-list-page.html',
  styleUrl: './invoice-list-page.css',
  providers: [InvoiceList],
  imports: [
    CardListComponent,
    ChoiceRowComponent,
    FilterChipsComponent,
    HeaderActionComponent,
    HeaderComponent,
    InvoiceCardComponent,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    OfflineModeComponent,
    ScanboxComponent,
    SwipeSidewaysDirective,
    TranslatePipe,
  ],
})
export class InvoiceListPage {
  protected readonly list = inject(InvoiceList);
  protected readonly documents = inject(InvoiceDocuments);
  private readonly debits = inject(DebitPaymentService);
  private readonly returns = inject(ReturnPaymentService);
  protected readonly scanner = new CodeScanner();
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly permissions = inject(PermissionService);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  protected readonly icons = {
    filter: funnelOutline,
    none: receiptOutline,
    scan: scanOutline,
  };

  private readonly isOnline = this.connection.online;
  readonly isOffline = computed(() => !this.isOnline());
  readonly mayList = this.permissions.has(PermissionKey.RETURN);
  readonly mayReceiveDebit = this.permissions.has(PermissionKey.POST_PAYMENT);

  readonly segments = computed((): readonly Choice<Segment>[] => [
    { value: 'sales', label: this.text('Sell_tab') },
    { value: 'returns', label: this.text('Return_tab') },
    { value: 'all', label: this.text('All') },
  ]);

  /**
   * The invoices in the list. The back end may report a debt although the customer has returned products and owes
   * nothing more. If this device knows that nothing is owed, the debt is set to 0.
   */
  readonly rows = computed(() =>
    this.list.rows().map((row) => (this.debits.paidOffSaleIds().has(row.id) ? { ...row, debt: 0 } : row)),
  );

  readonly searchText = signal('');
  private readonly typed = debounced(this.searchText, TYPING_PAUSE_MS);

  constructor() {
    this.usage.showScreen('InvoiceList');
    if (!this.mayList) return;
    effect(() => {
      const isOnline = this.isOnline();
      untracked(() => (isOnline ? void this.list.refresh() : this.showOffline()));
    });
    effect(() => {
      const text = this.typed.value().trim();
      untracked(() => this.search(text));
    });
    for (const payments of [this.debits, this.returns]) {
      payments.settled.pipe(takeUntilDestroyed()).subscribe(() => void this.list.refresh());
      payments.recover().catch((error: unknown) => {
        console.error('Unfinished debt payments or returns could not be loaded. The app will retry.', error);
      });
    }
  }

  /** Shows the list of returns if the cashier has just completed a return, so that the new return is visible. */
  ionViewWillEnter(): void {
    if (this.storage.getItem(LocalKey.returnStatus) !== 'completed') return;
    this.storage.removeItem(LocalKey.returnStatus);
    // Clear the search text, so that the list shows the return that was just created. The cashier has probably searched
    // for the sale's number, which doesn't match the return's number.
    this.searchText.set('');
    this.switchList('returns');
    void this.list.reloadAll();
  }

  ionViewWillLeave(): void {
    this.scanner.stop();
  }

  openSegment(segment: Segment): void {
    if (segment === this.list.segment()) return;
    if (!this.connection.isOnline) {
      void this.messages.error(this.text('You are not connected to the internet'));
      return;
    }
    this.switchList(segment);
    void this.list.show();
  }

  openNextList(step: 1 | -1): void {
    const next = segments[segments.indexOf(this.list.segment()) + step];
    if (next) this.openSegment(next);
  }

  /**
   * Shows the whole list again when the cashier closes the search field. Clearing the field isn't enough, because the
   * list may be filtered by the number of a scanned invoice, which isn't in the field.
   */
  leaveSearch(): void {
    this.scanner.stop();
    this.search('');
  }

  scan(): void {
    void this.scanner.start((code) => this.findScanned(code));
  }

  findScanned(code: string): void {
    this.scanner.stop();
    if (!code.trim()) {
      void this.messages.error(this.text('Data not found'));
      return;
    }
    this.usage.log('search_invoice', { action: 'scan' });
    this.list.searched.set(code.trim());
    void this.list.show();
  }

  async openFilter(): Promise<void> {
    this.usage.log('filter_invoice', { action: 'select' });
    const { InvoiceFilterComponent } = await loadFilter();
    const filter = await this.overlays.openDialog(InvoiceFilterComponent, {
      inputs: { applied: this.list.filter() },
    });
    if (filter) this.applyFilter(filter);
  }

  applyFilter(filter: InvoiceFilter): void {
    this.list.filter.set(filter);
    void this.list.show();
  }

  async refresh(refresher: IonRefresher): Promise<void> {
    await this.list.refresh();
    await refresher.complete();
  }

  readonly loadMore = () => this.list.loadMore();

  async receiveDebit({ id, number }: ListedInvoice): Promise<void> {
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    const { ReceiveDebitComponent } = await loadReceiveDebit();
    await this.overlays.openDialog(ReceiveDebitComponent, { inputs: { invoiceId: id, number } });
  }

  /**
   * Returns "return" or "debit" if the cashier has started a return or a debt payment for this invoice, but hasn't
   * finished it.
   */
  protected openPayment({ id }: ListedInvoice): PaymentKind | undefined {
    return [this.debits, this.returns].find(({ open }) => open().has(String(id)))?.kind;
  }

  returnProduct({ id, taxation }: ListedInvoice): void {
    this.usage.log('return', { action: 'click_button' });
    const params = { invoiceId: id, taxation: taxation ?? {} };
    this.storage.setItem(LocalKey.returnProduct, JSON.stringify(params));
    void this.navigation.navigateForward('/return-product', { state: params });
  }

  private search(text: string): void {
    if (text === this.list.searched()) return;
    this.usage.log('search_invoice', { action: 'search' });
    this.list.searched.set(text);
    if (!text) this.list.filter.update(clearFilter);
    void this.list.show();
  }

  /**
   * Switches to the list of sales, of returns or of all invoices. The text in the search field also applies to the new
   * list, but all filters and the number of a scanned invoice are cleared.
   */
  private switchList(segment: Segment): void {
    this.list.segment.set(segment);
    this.list.searched.set(this.searchText().trim());
    this.list.filter.update(clearFilter);
  }

  private showOffline(): void {
    if (this.list.rows().length === 0) this.list.showDeviceCopy();
  }
}
