import {
  afterRenderEffect,
  Component,
  computed,
  debounced,
  ElementRef,
  inject,
  input,
  linkedSignal,
  model,
  output,
  resource,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, closeOutline, cloudOfflineOutline, personOutline, searchOutline } from 'ionicons/icons';
import { ListRowComponent } from '../components/list-row-component';
import { NoResultComponent } from '../components/no-result-component';
import { OverlayService } from '../components/overlays/overlay-service';
import { SearchFieldComponent } from '../components/search-field-component';
import { SkeletonComponent } from '../components/skeleton-component';
import { StateComponent } from '../components/state-component';
import { PaymentMethodType } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf } from '../core/http/answer-of';
import { MessageService } from '../core/messages/message-service';
import { UsageEvents } from '../core/session/usage-events';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { withErrorLog } from '../core/with-error-log';
import type { Customer } from '../offline/customers/customer';
import { CustomerCacheService } from '../offline/customers/customer-cache-service';
import { CustomerService } from './customer-service';

const TYPING_PAUSE_MS = 500;
const MAX_ROWS = 10;

const loadAddCustomer = fetchAhead(() => import('./add-customer-component'));

/**
 * Lets the user find a customer by name, code or phone number, or add a new customer. When the user has chosen a
 * customer, the parent component has to set the input `customer`. The customer's name then replaces the search field.
 */
@Component({
  selector: 'app-search-customers',
  templateUrl: './search-customers-component.html',
  styleUrl: './search-customers-component.css',
  imports: [
    IonButton,
    IonIcon,
    ListRowComponent,
    NoResultComponent,
    SearchFieldComponent,
    SkeletonComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class SearchCustomersComponent {
  private readonly customers = inject(CustomerService);
  private readonly device = inject(CustomerCacheService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);

  protected readonly icons = {
    add: addOutline,
    failed: cloudOfflineOutline,
    nobody: personOutline,
    remove: closeOutline,
    search: searchOutline,
  };

  readonly customer = input<Customer | null>();
  /**
   * The type of the chosen payment method. With `PaymentMethodType.POST`, the customer pays later, so the shop has to
   * know who owes the money. The search field is therefore red until the cashier has chosen a customer.
   */
  readonly selectedType = input<string>();
  readonly canAddCustomer = input(true);
  readonly isQuote = input(false);

  /** Emits the chosen customer, or `null` if the user has cleared the choice. */
  readonly selectCustomer = output<Customer | null>();
  readonly checkFocus = output<boolean>();
  /**
   * Emits the search text while the user types, so that the parent component can use the text instead of a customer,
   * for example to filter quotations by customer name. Emits an empty string as soon as the search finds customers,
   * because the user can then choose one of them.
   */
  readonly customerName = output<string>();

  /** The text in the search field, such as a name or phone number. The parent component can read and set this text. */
  readonly term = model('');
  protected readonly hasFocus = signal(false);
  private readonly isOnline = this.connection.online;

  private readonly searched = debounced(() => (this.hasFocus() ? this.term() : undefined), TYPING_PAUSE_MS);
  /**
   * The customers that match the search text. The search runs again when the app goes online or offline, because the
   * back end and the device may know different customers.
   */
  protected readonly found = withErrorLog(
    resource({
      params: () => {
        const query = this.searched.value();
        return query === undefined ? undefined : { query, isOnline: this.isOnline() };
      },
      loader: ({ params }) => this.search(params.query),
    }),
  );
  /** The customers in the list. While a search is running, the list shows the result of the previous search. */
  protected readonly rows = linkedSignal<readonly Customer[] | undefined, readonly Customer[] | undefined>({
    source: () => (this.found.hasValue() ? this.found.value() : undefined),
    computation: (latest, shown) => latest ?? shown?.value,
  });

  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  protected readonly mayAdd = computed(() => this.canAddCustomer() && !this.term());
  protected readonly isMissing = computed(
    () => this.selectedType() === PaymentMethodType.POST && !this.term() && !this.hasFocus(),
  );

  constructor() {
    afterRenderEffect(() => {
      this.rows();
      this.list()?.nativeElement.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    });
  }

  protected onTyped(term: string): void {
    this.term.set(term);
    this.customerName.emit(term.trim());
  }

  protected focus(hasFocus: boolean): void {
    if (hasFocus === this.hasFocus()) return;
    this.hasFocus.set(hasFocus);
    this.checkFocus.emit(hasFocus);
  }

  protected onBlur({ currentTarget, relatedTarget }: FocusEvent): void {
    const staysInside =
      currentTarget instanceof Node && relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
    if (!staysInside) this.focus(false);
  }

  /**
   * Chooses the customer when the user presses Enter and the search has found exactly one. Does nothing while the list
   * is out of date.
   */
  protected pickOnlyOne(): void {
    const [only, another] = this.rows() ?? [];
    const isCurrent = this.searched.value() === this.term() && this.found.status() === 'resolved';
    if (isCurrent && only && !another) this.pick(only);
  }

  protected pick(customer: Customer): void {
    this.leaveField();
    this.term.set('');
    this.onSelectCustomer(customer);
  }

  protected onSelectCustomer(customer: Customer | null): void {
    this.usage.log('assign_customer', {});
    this.selectCustomer.emit(customer);
  }

  protected async openAddCustomer(customerName = ''): Promise<void> {
    this.leaveField();
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    const { AddCustomerComponent } = await loadAddCustomer();
    const customer = await this.overlays.openDialog(AddCustomerComponent, { inputs: { customerName } });
    if (!customer) return;
    this.term.set('');
    this.usage.log('create_customer', {});
    this.selectCustomer.emit(customer);
  }

  private async search(query: string): Promise<readonly Customer[]> {
    const answer = this.customers.getCustomers({ query, limit: MAX_ROWS, offset: 0 });
    const { result = [] } = await answerOf(answer);
    const customers = result.filter(({ name }) => name?.trim());
    if (this.connection.isOnline) void this.device.pushToOfflineCustomers(customers);
    // The parent component uses the typed text as a customer name, for example to filter quotations. Clear that name
    // now, because the user can choose one of the found customers instead. Don't clear it if the search text has
    // changed in the meantime: the user may already have chosen a customer, whose name would be lost.
    if (customers.length > 0 && query && query === this.term()) this.customerName.emit('');
    return customers;
  }

  /** Removes the focus from the search field, which closes the list of customers and the on-screen keyboard. */
  private leaveField(): void {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    this.focus(false);
  }
}
