import { formatDate } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, resource, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline, chevronUpOutline } from 'ionicons/icons';
import { ChoiceRowComponent } from '../components/choice-row-component';
import { DateFieldComponent } from '../components/date-range/date-field-component';
import { OfflineModeComponent } from '../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../components/overlays/overlay-frame-component';
import { OverlayRef } from '../components/overlays/overlay-ref';
import { DATE_FORMAT } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf } from '../core/http/answer-of';
import { MessageService } from '../core/messages/message-service';
import { UsageEvents } from '../core/session/usage-events';
import { SettingService } from '../core/settings/setting-service';
import { injectText } from '../core/text/inject-text';
import { toWesternDigits } from '../core/text/to-western-digits';
import type { Customer } from '../offline/customers/customer';
import { CustomerFieldComponent } from './customer-field-component';
import { customerForm } from './customer-form';
import { CustomerService } from './customer-service';
import { newCustomer, searchedCustomer } from './new-customer';

/** A dialog in which the cashier adds a customer during a sale. It returns the new customer. */
@Component({
  selector: 'app-add-customer',
  templateUrl: './add-customer-component.html',
  styleUrl: './add-customer-component.css',
  imports: [
    ChoiceRowComponent,
    CustomerFieldComponent,
    DateFieldComponent,
    IonButton,
    IonIcon,
    IonSelect,
    IonSelectOption,
    IonToggle,
    OfflineModeComponent,
    OverlayFrameComponent,
    TranslatePipe,
  ],
})
export class AddCustomerComponent {
  readonly overlay = inject<OverlayRef<Customer>>(OverlayRef);
  private readonly customers = inject(CustomerService);
  private readonly settings = inject(SettingService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly isOnline = inject(OnlineOfflineService).online;

  protected readonly icons = { less: chevronUpOutline, more: chevronDownOutline };
  protected readonly today = formatDate(new Date(), DATE_FORMAT, 'en-US');
  protected readonly digitsOf = toWesternDigits;
  protected readonly codeOf = (typed: string) => toWesternDigits(typed).replace(/[^a-z\d\s]/gi, '');

  /**
   * The text that the cashier typed into the customer search. The form for the new customer is prefilled with it, as
   * the name or the phone number.
   */
  readonly customerName = input('');

  /**
   * Says where the customer's code comes from. "asked" means that the app has asked the back end for a code and is
   * waiting for the answer. The cashier can't change a code from the back end.
   */
  protected readonly codeSource = signal<'cashier' | 'asked' | 'backEnd'>('cashier');
  private readonly attempt = signal(0);
  private readonly values = linkedSignal(() => searchedCustomer(this.customerName()));
  protected readonly customer = customerForm(this.values, {
    customers: this.customers,
    isCodeLocked: computed(() => this.codeSource() === 'backEnd'),
    checkCount: this.attempt,
  });

  protected readonly showFullForm = signal(false);
  protected readonly countries = resource({
    defaultValue: [],
    loader: () => answerOf(this.settings.getCountries()),
  });
  protected readonly genders = computed(() => [
    { value: 'male', label: this.text('Male') },
    { value: 'female', label: this.text('Female') },
  ]);

  /** Names the required fields that are still empty, so that the cashier knows why "Save" is disabled. */
  protected readonly missingFields = computed(() => {
    const { code, name, mobileNumber } = this.values();
    const required = { 'Customer code': code, 'Customer name': name, Phone: mobileNumber };
    const missing = Object.entries(required).filter(([, value]) => !value.trim());
    return missing.map(([label]) => this.text(label)).join(this.text(', '));
  });
  private readonly isSaving = signal(false);
  protected readonly maySave = computed(() => this.customer().valid() && this.isOnline() && !this.isSaving());

  constructor() {
    inject(UsageEvents).showScreen('AddCustomer');
  }

  protected async onUpdateAutoGenerate(isOn: boolean): Promise<void> {
    this.codeSource.set(isOn ? 'asked' : 'cashier');
    if (!isOn) return;
    try {
      const { code } = await answerOf(this.customers.autoGenerateCustomerCode());
      if (this.codeSource() === 'cashier') return;
      this.customer.code().value.set(code);
      this.codeSource.set('backEnd');
    } catch (error) {
      console.error('No code could be generated for the new customer. The cashier has to type one.', error);
      this.codeSource.set('cashier');
      await this.messages.failure();
    }
  }

  protected toggleDetail(): void {
    this.showFullForm.update((isShown) => !isShown);
  }

  protected async onSaveCustomer(): Promise<void> {
    if (!this.maySave()) return;
    this.isSaving.set(true);
    try {
      const { customer } = await answerOf(this.customers.createCustomer(newCustomer(this.values())));
      const text = this.text('The Customer has been added successfully');
      void this.messages.success(text, 2_000, true);
      await this.overlay.close(customer);
    } catch (error) {
      console.error('The new customer could not be saved.', error);
      // Perhaps saving failed because another user has just added a customer with the same code or phone number. Check
      // the code and the phone number again, so that the form shows which of the two is taken.
      this.attempt.update((count) => count + 1);
      if (this.codeSource() === 'backEnd') void this.onUpdateAutoGenerate(true);
      await this.messages.failure();
    } finally {
      this.isSaving.set(false);
    }
  }
}
