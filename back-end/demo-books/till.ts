import { round } from '../amounts';
import { isFields } from '../http/fields';
import { acceptReturn } from '../returns/accept-return';
import { returnBody, type ReturnedUnits } from '../returns/demo-return';
import { readNewerReturn, readOlderReturn } from '../returns/read-return';
import { refundOf, type Family } from '../returns/refund-of';
import { newerSaleBody, olderSaleBody, type DemoSale } from '../sales/demo-sale';
import type { StoredInvoice } from '../sales/invoice-book';
import { figuresOf } from '../sales/line-figures';
import { sellNewer, storeNewer } from '../sales/newer/sell-newer';
import { sellOlder, storeOlder } from '../sales/sell-older';
import type { BackEnd, Merchant, PaymentMethod, PrintTemplate, Register, User } from '../state';

export interface Returned {
  /**
   * The returned units of each line, in the same order as the lines of the sale. Lines at the end may be left out if
   * none of their units are returned.
   */
  readonly lines: readonly Omit<ReturnedUnits, 'lineId'>[];
  /**
   * How many promotion groups of the sale are returned. A group contains, for example, the three products of "buy two,
   * get one free".
   */
  readonly groups?: number;
}

/**
 * Makes demo sales and returns with the same code that handles the app's requests. Unlike the app, this class can make
 * sales and returns with a date in the past.
 */
export class DemoTill {
  constructor(
    private readonly backEnd: BackEnd,
    private readonly merchant: Merchant,
  ) {}

  sell(
    family: Family,
    at: Date,
    sale: DemoSale,
    receiptSettings: PrintTemplate['settings'] = {},
  ): StoredInvoice {
    const shop = this.shop(receiptSettings);
    const id = this.nextId();
    const user = this.userOf(this.registerOf(sale.registerId));
    const stored =
      family === 'older'
        ? sellOlder(this.backEnd, shop, user, sale.registerId, olderSaleBody(shop, sale, id), at)
        : sellNewer(this.backEnd, shop, user, newerSaleBody(shop, sale, id), at);
    shop.invoices.confirmCharge(id);
    return stored;
  }

  /**
   * Stores a sale as if a device had made it offline. Such a device creates the invoice number itself, prints it on the
   * receipt, and uploads the sale later.
   */
  sellOffline(family: Family, at: Date, sale: DemoSale): StoredInvoice {
    const shop = this.shop();
    const id = this.nextId();
    const register = this.registerOf(sale.registerId);
    const { counters } = shop.invoices;
    const day = at.toISOString().slice(0, 10).replaceAll('-', '');
    const paymentNumber = `PayS${day}-${register.locationId}-${register.id}-${counters.payment + 1}`;
    const number = `${counters.sale + 1}`;
    if (family === 'older') {
      const body = olderSaleBody(shop, sale, id);
      return storeOlder(this.backEnd, shop, this.userOf(register), {
        ...body,
        displayInvoiceNumber: `S${register.id}${day}-${register.locationId}-${register.id}-${number}`,
        completeDate: at.toISOString(),
        settings: this.receiptSettings(),
        payments: body.payments.map((payment) => ({
          ...payment,
          paymentNumber: counters.payment + 1,
          displayPaymentNumber: paymentNumber,
        })),
      });
    }
    const body = newerSaleBody(shop, sale, id);
    return storeNewer(this.backEnd, shop, this.userOf(register), {
      ...body,
      completionDate: at.toISOString(),
      offlineData: { invoiceNumber: `S${day}-5E812A-${number}`, offlineFirst: false },
      payments: body.payments.map((payment) => ({ ...payment, paymentNumber })),
    });
  }

  /**
   * Adds a demo sale in the old format, which was used before there were receipt templates. In this format, the receipt
   * settings are a list of names and values instead of an object.
   */
  sellBeforeTemplates(at: Date, sale: DemoSale): void {
    const settings = [...this.merchant.settings].map(([settingName, settingValue]) => ({
      settingName,
      settingValue,
    }));
    Object.assign(this.sell('older', at, sale), {
      isFromBeforeTemplates: true,
      receiptSettings: JSON.stringify(settings),
    });
  }

  returnEverything(family: Family, at: Date, sale: StoredInvoice, paidWith: PaymentMethod): StoredInvoice {
    const lines = sale.lines.map((line) => {
      const cheaper = figuresOf(sale, line).cheaperUnits;
      return { units: line.quantity - cheaper, cheaper };
    });
    return this.returnProducts(family, at, sale, paidWith, { lines, groups: sale.promotionGroups.length });
  }

  returnProducts(
    family: Family,
    at: Date,
    sale: StoredInvoice,
    paidWith: PaymentMethod,
    returned: Returned,
  ): StoredInvoice {
    const register = this.registerOf(sale.registerId);
    const groups = sale.promotionGroups.slice(0, returned.groups ?? 0).filter(isFields);
    const body = (amount: number) =>
      returnBody(family, {
        paidWith,
        groupIds: groups.map((group) => Number(group.id)),
        saleId: sale.id,
        id: this.nextId(),
        registerId: register.id,
        locationId: register.locationId,
        lines: returned.lines.flatMap((units, index) => {
          const line = sale.lines[index];
          return line ? { ...units, lineId: line.id } : [];
        }),
        amount,
      });
    const merchant = this.shop();
    const request = (family === 'older' ? readOlderReturn : readNewerReturn)(merchant, body(0));
    const { total } = refundOf(request, merchant.invoices.returnsOf(sale), family);
    const { backEnd } = this;
    const user = this.userOf(register);
    return acceptReturn(
      { backEnd, merchant, user, register, locationId: register.locationId, at },
      family,
      body(round(total)),
    );
  }

  private shop(receiptSettings: PrintTemplate['settings'] = {}): Merchant {
    return {
      ...this.merchant,
      templates: this.merchant.templates.map((template) => ({
        ...template,
        settings: { ...template.settings, ...receiptSettings },
      })),
    };
  }

  private receiptSettings() {
    return this.merchant.templates.find(({ typeId }) => typeId === 1)?.settings ?? {};
  }

  private nextId(): string {
    const { schemaName, invoices } = this.merchant;
    return `prepared-${schemaName}-${invoices.all().length + 1}`;
  }

  private registerOf(id: number): Register {
    const register = this.merchant.registers.find((candidate) => candidate.id === id);
    if (!register) throw new Error(`Register ${id} does not exist.`);
    return register;
  }

  private userOf({ openedByUserId, name }: Register): User {
    const user = this.backEnd.state.users.find(({ id }) => id === openedByUserId);
    if (!user) throw new Error(`No user has opened register "${name}".`);
    return user;
  }
}
