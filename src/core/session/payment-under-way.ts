import { Service } from '@angular/core';
import { UnderWay } from '../timing/under-way';

/**
 * Knows whether a customer is paying or a register is being closed. Anything that takes the page away from the cashier
 * has to wait until that has ended, for example a refused sign-in, a sign-out in another tab, or another device that
 * takes over the register:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay extends UnderWay {}
