import { Service } from '@angular/core';
import { UnderWay } from '../timing/under-way';

/**
 * Knows whether a customer is paying or a register is being closed. Code that would take the page away from the cashier
 * has to wait until this has ended, for example when the sign-in has expired or another device takes over the register:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay extends UnderWay {}
