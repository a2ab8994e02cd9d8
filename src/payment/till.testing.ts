import { HttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { OverlayService } from '../components/overlays/overlay-service';
import { PaymentMethodType } from '../core/app-constants';
import { roundAmount } from '../core/money/money-helpers';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SignedInUser } from '../core/session/signed-in-user';
import { LocalKey } from '../core/storage/storage-keys';
import type { LocalDatabase } from '../offline/database/local-database';
import { TestDevice } from '../offline/device.testing';
import { PaymentDevice } from '../platform/device/payment-device';
import { type NearpayPurchaseRequest, SoftPos } from '../platform/device/soft-pos';
import { findStockRow } from '../products/stock/stock-availability';
import type { ProductVariant, VariantTrack } from '../products/variant-types';
import type { TemplatePrintJob } from '../receipts/kitchen-tickets';
import type { StoredInvoice } from '../receipts/receipt-documents';
import { ReceiptPrinter } from '../receipts/receipt-printer';
import { RegisterService } from '../registers/register-service';
import { mapProductToCartItem } from '../sale/cart/adding/to-sell-item';
import type { ExtraEntry } from '../sale/cart/cart-line';
import { CartStorage } from '../sale/cart/cart-storage';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { DashboardService } from '../sale/look-ups/dashboard-service';
import { ShopSettings } from '../state/shop-settings';
import type { Terminal } from './record/payment-record';
import { buildSaleRequest } from './request/build-sale-request';
import { SaleFactsService } from './request/sale-facts-service';
import { SalePaymentService } from './sale-payment-service';

/**
 * The demo cashiers for the tests, each with a register and a branch. The back end has two APIs: `older` uses the older
 * one, and `newer` uses the newer one.
 */
export const older = { email: 'cashier@example.com', registerId: 6, stockLocationId: 1, isPosReborn: false };
export const newer = {
  email: 'manager.new@example.com',
  registerId: 9,
  stockLocationId: 2,
  isPosReborn: true,
};

const methods = {
  surepay: { id: 2, name: 'Mada', type: PaymentMethodType.CARD },
  softpos: { id: 5, name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS },
  none: { id: 1, name: 'Cash', type: PaymentMethodType.CASH },
};

/**
 * A test fixture: the app with its own local back end, ready to sell, and with card terminals whose answers the test
 * chooses.
 */
export class TestTill {
  /** The amounts that the card terminals were asked to charge or refund, in halalas (100 halalas = 1 SAR). */
  readonly charged: number[] = [];
  /**
   * The next answers of the card terminals: `true` for an approved charge, `false` for a declined one, "never" for no
   * answer, "error" for a terminal that fails. If the list is empty, the terminals approve every charge.
   */
  readonly answers: (boolean | 'never' | 'error')[] = [];
  /** The invoices whose receipts the app has sent to the printer. */
  readonly receipts: StoredInvoice[] = [];
  /** The kitchen tickets that the app has sent to the printer with each receipt. */
  readonly tickets: (readonly TemplatePrintJob[] | undefined)[] = [];

  private constructor(
    readonly device: TestDevice,
    readonly database: LocalDatabase,
    private readonly seller: typeof older,
    private readonly hasPrinter: boolean,
  ) {}

  /**
   * Signs a cashier in and opens the sell page. By default, receipts are only collected in `receipts` and not printed,
   * because printing is slow and could still be running when the test ends. Set `hasPrinter` to print them.
   */
  static async open(seller = older, withTax = true, hasPrinter = false): Promise<TestTill> {
    const device = await TestDevice.open();
    await device.callDevSwitch('prices', { withTax });
    const database = await device.signIn(seller.email);
    const till = new TestTill(device, database, seller, hasPrinter);
    device.restart();
    till.connectDevices();

    const { email, registerId, stockLocationId, isPosReborn } = seller;
    const http = TestBed.inject(HttpClient);
    const user = await firstValueFrom(http.get<MerchantRecord>('/api/merchants', { params: { email } }));
    await TestBed.inject(SignedInUser).store(user);
    localStorage.setItem(LocalKey.registerId, String(registerId));
    localStorage.setItem(LocalKey.locationId, String(stockLocationId));
    localStorage.setItem(LocalKey.posReborn, String(isPosReborn));
    localStorage.setItem(LocalKey.connectedTerminal, '{"tid":"10000001"}');
    await till.openSellScreen();
    return till;
  }

  /** Ends the app without letting it finish its work, as a crash does, and starts it again. */
  async restart(): Promise<void> {
    this.device.restart();
    this.connectDevices();
    await this.openSellScreen();
  }

  async close(): Promise<void> {
    // Wait until the cart is written to the database. A later write would put this cart into the next test.
    await TestBed.inject(CartStorage).whenWritten();
    await this.device.close();
  }

  /**
   * Adds a product to the cart, and returns whether this succeeded. If the product has serial numbers, chooses the
   * first ones in stock.
   */
  async add(sku: string, quantity = 1, extras: readonly ExtraEntry[] = []): Promise<boolean> {
    const register = { stockLocationId: this.seller.stockLocationId };
    const found = await firstValueFrom(
      TestBed.inject(RegisterService).getVariantByScannerCode(sku, register.stockLocationId),
    );
    const variant = found as ProductVariant;
    const product = await firstValueFrom(TestBed.inject(DashboardService).getProductById(variant.productId));
    const own = product.ProductVariants.find(({ id }) => id === variant.id) ?? variant;
    const item = mapProductToCartItem(product, own, register, {
      variant: withSerials(own, product.ProductVariants, register.stockLocationId, quantity),
      quantity,
      extras,
    });
    return TestBed.inject(SaleCartService).add(item);
  }

  payInCash(): Promise<void> {
    return this.pay();
  }

  /**
   * Pays for the current cart, as if the cashier had tapped Pay. Uses the given card terminal, or cash if there is
   * none. Resolves when the sale is completed, when the card is declined, or when the back end can't be reached.
   */
  async pay(terminal?: Terminal): Promise<void> {
    const sale = await TestBed.inject(SaleCartService).snapshot();
    const facts = await TestBed.inject(SaleFactsService).get();
    const payments = [{ PaymentMethod: methods[terminal ?? 'none'], amount: sale.totals.total }];
    const open = { customer: null, dateOfSupply: null, change: 0, missing: 0 };
    const request = buildSaleRequest(sale, { ...facts, ...open, payments });
    const share = terminal ? Math.round(sale.totals.total * 100) : 0;
    await TestBed.inject(SalePaymentService).pay(request, { terminal, share });
  }

  /**
   * Closes the register and returns the figures of its report: the number of sales, the amount paid with each payment
   * method, and the amount that customers owe.
   */
  async closeRegister(): Promise<Record<string, number>> {
    const report = await firstValueFrom(
      TestBed.inject(RegisterService).closeRegister(this.seller.registerId, { userId: 0, closingLogs: [] }),
    );
    const openingCash = 500;
    const taken = (report.paymentMethods ?? [])
      .map(({ name, expected }) => {
        const amount = Number(expected) - (name === 'Cash' ? openingCash : 0);
        return [name, roundAmount(amount)] as const;
      })
      .filter(([, amount]) => amount !== 0);
    const owed = Number(report.postPayments);
    const sales = Number(report.numberOfTransactions);
    return { sales, ...(owed > 0 && { owed }), ...Object.fromEntries(taken) };
  }

  /** Loads the data that a sell page loads when it opens. */
  private async openSellScreen(): Promise<void> {
    await TestBed.inject(RegisterService).updateUserData();
    // Create the cart service before loading the settings, as the sell page does. The service can then load the product
    // categories at the same time as the settings.
    TestBed.inject(SaleCartService);
    const settings = TestBed.inject(ShopSettings);
    await Promise.all([
      settings.get('priceConfiguration', false),
      settings.get('Taxes', false),
      settings.get('posSettings'),
      settings.get('templateSettings'),
    ]);
    await TestBed.inject(SalePaymentService).recover();
  }

  private connectDevices(): void {
    const answerCard = (halalas: number) => {
      this.charged.push(halalas);
      const answer = this.answers.shift() ?? true;
      if (answer === 'error') return Promise.reject(new Error('The terminal has failed.'));
      return answer === 'never' ? new Promise<never>(() => undefined) : Promise.resolve(answer);
    };
    TestBed.overrideProvider(SoftPos, {
      useValue: {
        initNearpay: () => Promise.resolve({ status: true }),
        logoutNearpay: () => Promise.resolve({ status: true }),
        purchase: async ({ amount, crn }: NearpayPurchaseRequest) => {
          const isApproved = await answerCard(amount);
          if (isApproved) await this.device.callDevSwitch('charge', { reference: crn });
          return { paymentStatus: isApproved ? 1 : 0 };
        },
        refund: async ({ amount }: { amount: number }) => ({
          refundStatus: (await answerCard(amount)) ? 1 : 0,
        }),
      },
    });
    // After a refund, the app opens a sheet with the terminal's receipt. No test needs this sheet, so don't open it.
    const overlays = { inFront: () => 'nothing', openSheet: () => Promise.resolve() };
    TestBed.overrideProvider(OverlayService, { useValue: overlays });
    TestBed.overrideProvider(PaymentDevice, {
      useValue: {
        getSurepayConnectionStatus: () => Promise.resolve({ result: false }),
        submitTransaction: async ({ amount }: { amount: string }) => ({
          status: true,
          result: JSON.stringify({
            TX_RSLT: (await answerCard(Math.round(Number(amount) * 100))) ? '0' : '1',
          }),
        }),
      },
    });
    if (this.hasPrinter) return;
    const printer: Pick<ReceiptPrinter, 'print'> = {
      print: (invoice, tickets) => {
        this.receipts.push(invoice);
        this.tickets.push(tickets);
      },
    };
    TestBed.overrideProvider(ReceiptPrinter, { useValue: printer });
  }
}

/**
 * Chooses serial numbers for a variant, as a cashier would, and returns the variant with them. A pack gets the serial
 * numbers of the units in it. Variants without serial numbers are returned unchanged.
 */
function withSerials(
  variant: ProductVariant,
  siblings: readonly ProductVariant[],
  stockLocationId: number,
  quantity: number,
): ProductVariant {
  const unit = siblings.find(({ VariantToPackages }) =>
    VariantToPackages?.some(({ packageVariantId }) => packageVariantId === variant.id),
  );
  const rate = unit?.VariantToPackages?.find((link) => link.packageVariantId === variant.id)?.rate ?? 1;
  const inStock = (findStockRow({ stockLocationId }, unit ?? variant)?.VariantToTracks ?? []).filter(
    (track) => track.quantity > 0,
  );
  const chosen: readonly VariantTrack[] = inStock.slice(0, quantity * rate);
  if ((unit ?? variant).trackType !== 'serial') return variant;
  return {
    ...variant,
    trackType: 'serial',
    ProductVariantToStockLocations: variant.ProductVariantToStockLocations.map((row) =>
      row.stockLocationId === stockLocationId ? { ...row, VariantToTracks: chosen } : row,
    ),
  };
}
