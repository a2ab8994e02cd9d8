/*
 * Keeps the chosen customer in one signal that both feeds the search box and is set by its
 * selectCustomer event, so a choice goes straight back into the box.
 */
import { Component, signal } from '@angular/core';
import { PaymentMethodType } from '../../core/app-constants';
import type { Customer } from '../../customers/customer';
import { SearchCustomersComponent } from '../../customers/search-customers-component';

/** The search box for customers, as a payment on account shows it. */
@Component({
  selector: 'app-customer-parts',
  template: `
    <app-search-customers
      [customer]="customer()"
      [selectedType]="postPay"
      (selectCustomer)="customer.set($event)"
    />
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--till-space-4) 30rem;
    }
  `,
  imports: [SearchCustomersComponent],
})
export class CustomerParts {
  /**
   * A template can only reach members of its class, hence this copy of the constant.
   */
  protected readonly postPay = PaymentMethodType.POST;
  protected readonly customer = signal<Customer | null>(null);
}
