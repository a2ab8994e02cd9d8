import { ChangeLog } from '../change-log';

export interface Customer {
  readonly id: number;
  readonly code: string;
  readonly name: string;
  readonly mobileNumber?: string;
  readonly email?: string;
  readonly vatNumber?: string;
  /** Only for companies: the company's number in the commercial register. It has ten characters. */
  readonly commercialRegisterNumber?: string;
  readonly nationalId?: string;
  /** The date in the format dd-MM-yyyy. */
  readonly birthDate?: string;
  readonly gender?: string;
  readonly notes?: string;
  readonly customFields?: readonly { readonly name: string; readonly value: string }[];
  readonly countryKey?: string;
  readonly city?: string;
  readonly district?: string;
  readonly streetName?: string;
  readonly buildingNo?: string;
  readonly additionalNumber?: string;
  readonly zip?: string;
}

/** Stores a merchant's customers. No two customers have the same code or mobile number. */
export class CustomerBook {
  readonly changes = new ChangeLog();
  private readonly customers = new Map<number, Customer>();
  /** The highest ID so far. It never goes down, so that no new customer gets the sales of a deleted one. */
  private lastId = 0;

  constructor(
    count: number,
    private readonly seed: (id: number) => Customer,
  ) {
    this.fillUpTo(count);
  }

  all(): readonly Customer[] {
    return [...this.customers.values()];
  }

  get(id: number): Customer | undefined {
    return this.customers.get(id);
  }

  find(matches: (customer: Customer) => boolean): Customer | undefined {
    for (const customer of this.customers.values()) if (matches(customer)) return customer;
    return undefined;
  }

  nextCode(): string {
    let highest = 1000;
    for (const { code } of this.customers.values())
      if (/^\d{1,9}$/.test(code)) highest = Math.max(highest, Number(code));
    return String(highest + 1);
  }

  add(fields: Omit<Customer, 'id'>): Customer {
    const customer = { ...fields, id: ++this.lastId };
    this.customers.set(customer.id, customer);
    this.changes.record(customer.id, 'Created');
    return customer;
  }

  change(id: number, fields: Partial<Omit<Customer, 'id'>>): void {
    const customer = this.customers.get(id);
    if (!customer) return;
    this.customers.set(id, { ...customer, ...fields });
    this.changes.record(id, 'Updated');
  }

  delete(id: number): void {
    if (this.customers.delete(id)) this.changes.record(id, 'Deleted');
  }

  /**
   * Adds generated customers until there are `count` customers, so that tests can simulate a large shop. The change log
   * doesn't contain these changes, so a device that has already copied the customers keeps its old list.
   */
  fillUpTo(count: number): void {
    while (this.customers.size < count) this.customers.set(++this.lastId, this.seed(this.lastId));
  }
}
