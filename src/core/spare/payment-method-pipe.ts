import { Pipe, type PipeTransform } from '@angular/core';

const softPosNames = ['velmopay', 'velmo pay', 'softpos', 'soft pos'];

/**
 * Whether a payment method with this name uses the phone as a card terminal.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
@Pipe({ name: 'paymentMethod' })
export class PaymentMethodPipe implements PipeTransform {
  transform(name: string | null | undefined): boolean {
    return softPosNames.includes(name?.trim().toLowerCase() ?? '');
  }
}
