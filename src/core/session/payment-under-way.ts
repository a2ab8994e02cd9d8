import { Service } from '@angular/core';
import { UnderWay } from '../timing/under-way';

/**
 * Knows whether a customer is paying or a register is being closed. Before the app closes the current page, for example
 * because the sign-in has expired, it waits until this work has ended:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay extends UnderWay {}
