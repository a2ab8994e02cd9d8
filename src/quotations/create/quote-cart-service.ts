import { computed, inject, Service } from '@angular/core';
import { OverlayService } from '../../components/overlays/overlay-service';
import { TooltipPopoverComponent } from '../../components/overlays/tooltip-popover-component';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { injectCounted } from '../../core/text/counted';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import type { CartLine } from '../../sale/cart/cart-line';
import { CartMessageService } from '../../sale/cart/cart-message-service';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { QuotationDocuments } from '../document/quotation-documents';

const MAX_COUNTED = 10;

const loadCreateQuotation = fetchAhead(() => import('./create-quotation-component'));

@Service()
export class QuoteCartService {
  private readonly cart = inject(SaleCartService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly cartMessages = inject(CartMessageService);
  private readonly payments = inject(SalePaymentService);
  private readonly documents = inject(QuotationDocuments);
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly counted = injectCounted();

  private readonly isOnline = this.connection.online;
  private readonly unsupported = computed(() =>
    // Products with serial numbers or batches can't be quoted, because it isn't known yet which serial number or batch
    // will be sold.
    this.cart.lines().filter(({ variant }) => variant.trackType),
  );
  /**
   * `true` if the cart can't be turned into a quotation at the moment. The "Quote" button then looks disabled, but a
   * tap on it still shows the reason.
   */
  readonly isRefused = computed(() => !this.isOnline() || this.unsupported().length > 0);

  /**
   * Opens the form for a new quotation. If the cart can't be quoted, shows the reason next to the button that was
   * tapped.
   */
  async quote(event?: Event): Promise<void> {
    if (!(await this.pendingProducts.whenAllAdded())) return;
    const unsupported = this.unsupported();
    if (!this.isOnline()) {
      await this.showToolTip('You cannot use quotations in offline mode', [], event);
    } else if (unsupported.length > 0) {
      await this.showToolTip(this.unsupportedText(unsupported.length), unsupported, event);
    } else if (this.payments.isCartCharged()) {
      await this.cartMessages.tellRefusal({ reason: 'paymentUnderWay' });
    } else if (!this.cart.isEmpty()) {
      await this.openCreateQuotation();
    }
  }

  /** Opens the form for a new quotation. Once the quotation is created, the cart is emptied for the next customer. */
  private async openCreateQuotation(): Promise<void> {
    const { CreateQuotationComponent } = await loadCreateQuotation();
    const cart = await this.cart.snapshot();
    const id = await this.overlays.openDialog(CreateQuotationComponent, { inputs: { cart } });
    if (id === undefined) return;
    this.cart.removeSold(cart.saleId);
    await this.messages.normal(this.text('Quotation has been successfully created.'));
    await this.documents.printSaved(id);
  }

  private async showToolTip(
    tooltipMsg: string,
    unsupportedList: readonly CartLine[],
    event: Event | undefined,
  ): Promise<void> {
    await this.overlays.openPopover(TooltipPopoverComponent, {
      event,
      inputs: { tooltipMsg, unsupportedList },
    });
  }

  private unsupportedText(count: number): string {
    const products = this.counted(
      Math.min(count, MAX_COUNTED),
      'product in your cart not supported yet in quotations:',
      'products in your cart not supported yet in quotations:',
    );
    return `${this.text('You’ve')} ${count > MAX_COUNTED ? '+' : ''}${products}`;
  }
}
