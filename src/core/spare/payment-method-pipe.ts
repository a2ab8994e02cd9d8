import { Pipe, type PipeTransform } from '@angular/core';

const softPosNames = ['velmopay', 'velmo pay', 'softpos', 'soft pos'];

/** Whether a payment method's name is one of the phone's own card terminal. */
@Pipe({ name: 'paymentMethod' })
export class PaymentMethodPipe implements PipeTransform {
  transform(name: string | null | undefined): boolean {
    return softPosNames.includes(name?.trim().toLowerCase() ?? '');
  }
}
