import type { RunningBackEnd } from '../../back-end/back-end';
import { signIn, type TestClient } from '../../back-end/test-client';

export interface BookedSale {
  readonly id: number;
  readonly registerId: number;
  /** as on the customer's receipt */
  readonly displayInvoiceNumber: string;
  readonly totalTaxInclusive: number;
  readonly VariantToInvoices: readonly { readonly sku: string; readonly quantity: number }[];
}

/** What the back end knows: all sales, and the stock of some goods where a register sells. */
export class Books {
  private constructor(private readonly client: TestClient) {}

  static async open(server: RunningBackEnd): Promise<Books> {
    return new Books(await signIn(server, 'manager@example.com'));
  }

  async sales(): Promise<BookedSale[]> {
    const { result } = await this.client.ask('GET', '/api/orders/invoices?type=all&limit=100000');
    const ids = (result as { id: number }[]).map(({ id }) => id);
    const sales = ids.map((id) => this.client.ask('GET', `/api/pos/invoices/${id}`));
    return (await Promise.all(sales)) as unknown as BookedSale[];
  }

  async stockOf(sku: string, locationId: number): Promise<number> {
    const found = await this.client.ask('GET', `/api/pos/locations/${locationId}/scanner/${sku}`);
    const [row] = found.ProductVariantToStockLocations as { quantity: number }[];
    return row?.quantity ?? NaN;
  }
}
