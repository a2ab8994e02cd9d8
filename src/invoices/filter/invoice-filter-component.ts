import { Component, computed, inject, input, linkedSignal, resource } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudOfflineOutline, trashOutline } from 'ionicons/icons';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { DateFieldComponent } from '../../components/date-range/date-field-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { answerOf } from '../../core/http/answer-of';
import { UsageEvents } from '../../core/session/usage-events';
import { withErrorLog } from '../../core/with-error-log';
import { SearchCustomersComponent } from '../../customers/search-customers-component';
import type { Customer } from '../../offline/customers/customer';
import { InvoiceHttpService } from '../invoice-http-service';
import { chipsOf, clearFilter, type InvoiceFilter, withMethodChosen } from './invoice-filter';

type TextField = 'productName' | 'invoiceNumber' | 'serialNumber';

/**
 * The dialog in which the cashier sets the filters of the invoice list. Its result is the new filter, or `undefined` if
 * the cashier cancels.
 */
@Component({
  selector: 'app-invoice-filter',
  templateUrl: './invoice-filter-component.html',
  styleUrl: './invoice-filter-component.css',
  imports: [
    ClearButtonComponent,
    DateFieldComponent,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonInput,
    OverlayFrameComponent,
    SearchCustomersComponent,
    SkeletonComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class InvoiceFilterComponent {
  readonly overlay = inject<OverlayRef<InvoiceFilter>>(OverlayRef);
  private readonly invoices = inject(InvoiceHttpService);
  private readonly usage = inject(UsageEvents);

  protected readonly icons = { failed: cloudOfflineOutline, remove: trashOutline };
  protected readonly fields: readonly { readonly name: TextField; readonly label: string }[] = [
    { name: 'productName', label: 'Product Name' },
    { name: 'invoiceNumber', label: 'Invoice Number' },
    { name: 'serialNumber', label: 'Serial Number' },
  ];

  /** The filter that the invoice list has when this dialog opens. */
  readonly applied = input.required<InvoiceFilter>();

  /**
   * The payment methods by which the cashier can filter the invoices. If `applied` already contains them from an
   * earlier use of this dialog, they aren't loaded again.
   */
  protected readonly methods = withErrorLog(
    resource({
      params: () => (this.applied().payments.length === 0 ? {} : undefined),
      loader: async () => {
        const methods = await answerOf(this.invoices.getAllPaymentMethods());
        return methods.map((method) => ({ ...method, isChecked: false }));
      },
    }),
  );
  private readonly edited = linkedSignal(() => this.applied());
  /**
   * The filter with the changes that the cashier has made in this dialog. If the filter doesn't contain the merchant's
   * payment methods yet, they are added here, so that the cashier can tick them.
   */
  readonly filter = computed((): InvoiceFilter => {
    const edited = this.edited();
    const loaded = this.methods.hasValue() ? this.methods.value() : [];
    return edited.payments.length > 0 ? edited : { ...edited, payments: loaded };
  });
  readonly isEmpty = computed(() => chipsOf(this.filter()).length === 0);

  constructor() {
    this.usage.showScreen('InvoiceFilter');
  }

  setDate(date: string): void {
    this.edited.set({ ...this.filter(), date });
  }

  setText(name: TextField, value: unknown): void {
    const text = typeof value === 'string' ? value.trim() : '';
    this.edited.set({ ...this.filter(), [name]: text });
  }

  setCustomer(customer: Customer | null): void {
    this.edited.set({ ...this.filter(), customer });
  }

  tick(id: number, isChecked: boolean): void {
    const filter = this.filter();
    this.edited.set({ ...filter, payments: withMethodChosen(filter.payments, id, isChecked) });
  }

  removeFilters(): void {
    this.edited.set(clearFilter(this.filter()));
  }

  apply(): void {
    this.usage.log('filter_invoice', { action: 'apply' });
    void this.overlay.close(this.filter());
  }
}
