import { Service } from '@angular/core';
import { UnderWay } from '../timing/under-way';

/**
 * Knows whether a customer is paying or a register is being closed. Before you open another page, wait until this is
 * over:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay extends UnderWay {}
