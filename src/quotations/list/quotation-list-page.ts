/*
 * Connects the quotation list to the connection state, the search field and the filter sheet, and
 * opens single quotations. Going online, a pause in typing and a new filter each make the page's
 * own `QuotationList` load again; the search text and the filter are stored there first, because
 * its requests read them from there. Opening a quotation fetches it again, shows it in a dialog
 * and, if the user chooses to convert it, moves on to the sell page.
 */
import { Component, computed, debounced, effect, inject, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { documentTextOutline, funnelOutline } from 'ionicons/icons';
import { FilterChipsComponent } from '../../components/filter-chips-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { CardListComponent } from '../../components/page/card-list-component';
import { HeaderActionComponent } from '../../components/page/header-action-component';
import { HeaderComponent } from '../../components/page/header-component';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { LoaderService } from '../../core/messages/loader-service';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { sellPageUrl } from '../../registers/sell-page-url';
import { QuotationUnderWay } from '../../sale/cart/quotation-under-way';
import { QuotationDocuments } from '../document/quotation-documents';
import type { QuotationFilter } from '../filter/quotation-filter';
import type { Quotation } from '../quotation';
import { QuotationService } from '../quotation-service';
import { QuotationCardComponent } from './quotation-card-component';
import { QuotationList } from './quotation-list';

const TYPING_PAUSE_MS = 500;
/** How long a quotation can load before the spinner appears. */
const PATIENCE_MS = 500;

/**
 * Both components are imported dynamically, so their code isn't a static dependency of this page.
 * The methods below await these loaders before they open an overlay.
 */
const loadFilter = fetchAhead(() => import('../filter/filter-quotation-component'));
const loadDetails = fetchAhead(() => import('../details/quote-details-component'));

/** The list of quotations. When a customer comes back to buy, the cashier looks for the customer's quotation here. */
@Component({
  selector: 'app-quotation-list',
  templateUrl: './quotation-list-page.html',
  providers: [QuotationList],
  imports: [
    CardListComponent,
    FilterChipsComponent,
    HeaderActionComponent,
    HeaderComponent,
    IonContent,
    OfflineModeComponent,
    QuotationCardComponent,
    TranslatePipe,
  ],
})
export class QuotationListPage {
  protected readonly list = inject(QuotationList);
  protected readonly documents = inject(QuotationDocuments);
  private readonly quotations = inject(QuotationService);
  private readonly quotation = inject(QuotationUnderWay);
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly loader = inject(LoaderService);

  protected readonly icons = { filter: funnelOutline, none: documentTextOutline };

  private readonly isOnline = this.connection.online;
  protected readonly isOffline = computed(() => !this.isOnline());

  protected readonly searchText = signal('');
  private readonly typed = debounced(this.searchText, TYPING_PAUSE_MS);
  /**
   * True from the tap on a quotation until its dialog is closed or loading has failed.
   */
  private readonly opening = signal(false);

  constructor() {
    inject(UsageEvents).showScreen('QuotationList');
    // Runs once at the start and again when the connection changes; while offline it does nothing.
    // `untracked` keeps signals that `refresh` reads, such as the filter, from becoming triggers
    // of this effect.
    effect(() => {
      if (this.isOnline()) untracked(() => void this.list.refresh());
    });
    // Because the text is trimmed, typing "57 " after "57" causes no new request. `untracked` is
    // needed because `search` reads `searched`, which would otherwise trigger this effect too.
    effect(() => {
      const text = this.typed.value().trim();
      untracked(() => this.search(text));
    });
  }

  /**
   * An arrow function, so that `this` stays bound when the function is passed on as a value.
   */
  protected readonly loadMore = () => this.list.loadMore();

  protected search(text: string): void {
    // Unchanged text must not load the list again. This also covers the empty text at the start,
    // as `searched` begins empty.
    if (text === this.list.searched()) return;
    this.list.searched.set(text);
    void this.list.show();
  }

  protected async filterQuotationList(): Promise<void> {
    const { FilterQuotationComponent } = await loadFilter();
    const filter = await this.overlays.openSheet(FilterQuotationComponent, {
      inputs: { filterQuoteDetail: this.list.filter() },
      tall: true,
      breakpoints: [0, 0.7, 1],
    });
    // Without a result from the sheet, the list stays as it is. An empty filter object still
    // counts as a result, so clearing all fields is applied.
    if (filter) this.applyFilter(filter);
  }

  protected applyFilter(filter: QuotationFilter): void {
    this.list.filter.set(filter);
    void this.list.show();
  }

  /**
   * Opens a quotation. The quotation is loaded again first, because its products may have changed since the list was
   * loaded.
   */
  protected async viewQuote({ id }: Quotation): Promise<void> {
    // Ignores further taps while a quotation is loading or its dialog is open; otherwise a double
    // tap could open two dialogs.
    if (this.opening()) return;
    if (this.isOffline()) {
      await this.messages.offline();
      return;
    }
    this.opening.set(true);
    try {
      // The dialog's code and the quotation load at the same time. If either fails, the `catch`
      // block reports it and no dialog opens.
      const [{ QuoteDetailsComponent }, quoteData] = await Promise.all([loadDetails(), this.fetchQuote(id)]);
      const chosenAction = await this.overlays.openDialog(QuoteDetailsComponent, { inputs: { quoteData } });
      if (chosenAction === 'convert') this.retrieveQuote(id);
    } catch (error) {
      console.error(`Quotation ${id} could not be opened.`, error);
      await this.messages.error(this.text('The quotation could not be loaded'));
    } finally {
      // Must run after a failure as well, or no quotation could be opened any more.
      this.opening.set(false);
    }
  }

  private async fetchQuote(id: number): Promise<Quotation> {
    // An answer after 300 ms shows no spinner; an answer after 2 seconds shows one from 500 ms on.
    const spinner = setTimeout(() => void this.loader.presentSpinner(), PATIENCE_MS);
    try {
      return await answerOf(this.quotations.getQuote(id));
    } finally {
      // The timer is cleared before the spinner is dismissed, so that it can't fire afterwards and
      // leave a spinner on the screen.
      clearTimeout(spinner);
      await this.loader.dismissSpinner();
    }
  }

  /** Opens the sell page, which puts the quotation into the cart. */
  protected retrieveQuote(quotationId: number): void {
    const queryParams = { quotationId };
    void this.quotation.track(this.navigation.navigateRoot(sellPageUrl(this.storage), { queryParams }));
  }
}
