import { inject, Service } from '@angular/core';
import { AlertService } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import type { CartLine } from './cart-line';
import { SaleCartService } from './sale-cart-service';

/** Asks the cashier for confirmation before products are removed from the cart. */
@Service()
export class CartQuestions {
  private readonly alerts = inject(AlertService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly cart = inject(SaleCartService);

  /**
   * Asks the cashier whether to delete the line, and calls `deleted` if the cashier agrees. By default, `deleted`
   * removes the line from the cart.
   */
  async deleteLine(line: CartLine, deleted: () => void = () => void this.cart.remove(line)): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Delete Product'),
      message: this.text('Are you sure you want to delete this product?'),
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        { text: this.text('Delete'), id: 'delete-button', handler: deleted },
      ],
    });
  }

  /**
   * Asks the cashier whether to empty the cart, and empties it if the cashier agrees. The customer and the salesman
   * stay selected.
   */
  async clear(): Promise<void> {
    const isCleared = (await this.mayClear()) && this.cart.clear();
    if (isCleared) await this.messages.normal(this.text('Cart Cleared Successfully'));
  }

  async mayClear(): Promise<boolean> {
    const role = await this.alerts.ask({
      header: this.text('Clear Cart'),
      message: this.text('Are you sure you want to clear the cart?'),
      cssClass: 'velmo-alert-type-1',
      closeIcon: 'close-outline',
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        { text: this.text('Clear Cart'), role: 'clear', id: 'clear-button', cssClass: 'clearCartBtn' },
      ],
    });
    return role === 'clear';
  }
}
