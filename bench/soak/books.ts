import type { RunningBackEnd } from '../../back-end/back-end';
import { signInClient, type TestClient } from '../../back-end/client.testing';

export interface BookedSale {
  readonly id: number;
  readonly registerId: number;
  /** The invoice number that is printed on the customer's receipt. */
  readonly displayInvoiceNumber: string;
  readonly totalTaxInclusive: number;
  readonly PayableInvoice: { readonly paymentMethod: string };
  readonly VariantToInvoices: readonly { readonly sku: string; readonly quantity: number }[];
}

/**
 * Reads sales and stock from the back end, so that the soak test can check them. `newSales` returns only the sales that
 * were made after this object was created.
 */
export class Books {
  private constructor(
    private readonly client: TestClient,
    private readonly known: ReadonlySet<number>,
  ) {}

  static async open(server: RunningBackEnd): Promise<Books> {
    const client = await signInClient(server, 'manager@example.com');
    return new Books(client, new Set(await allSales(client)));
  }

  async newSales(): Promise<BookedSale[]> {
    const sales: BookedSale[] = [];
    for (const id of await allSales(this.client)) {
      if (!this.known.has(id))
        sales.push((await this.client.ask('GET', `/api/pos/invoices/${id}`)) as unknown as BookedSale);
    }
    return sales;
  }

  async hasSale(number: string): Promise<boolean> {
    const found = await this.client.ask('GET', `/api/orders/invoices?type=all&invoiceNumber=${number}`);
    return (found.result as { invoiceNumber: string }[]).some((sale) => sale.invoiceNumber === number);
  }

  async stockOf(sku: string, locationId: number): Promise<number> {
    const found = await this.client.ask('GET', `/api/pos/locations/${locationId}/scanner/${sku}`);
    const [row] = found.ProductVariantToStockLocations as { quantity: number }[];
    return row?.quantity ?? NaN;
  }
}

async function allSales(client: TestClient): Promise<number[]> {
  const { result } = await client.ask('GET', '/api/orders/invoices?type=all&limit=100000');
  return (result as { id: number }[]).map(({ id }) => id);
}
