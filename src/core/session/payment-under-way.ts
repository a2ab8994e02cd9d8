import { Service } from '@angular/core';
import { UnderWay } from '../timing/under-way';

/**
 * Knows whether a customer is paying or a register is being closed. Sometimes the app has to leave the cashier's page,
 * for example because the sign-in has expired. It then waits until the payment or the closing has ended:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay extends UnderWay {}
