import { Service } from '@angular/core';
import { UnderWay } from '../timing/under-way';

/**
 * Knows whether a customer is paying or a register is being closed. The app must not interrupt a payment or the closing
 * of a register. Before the app leaves the current page, for example because the sign-in has expired, it waits:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay extends UnderWay {}
