import { Service } from '@angular/core';
import { UnderWay } from '../../core/timing/under-way';

/**
 * Knows whether a quotation is being loaded into the cart. Loading begins when the cashier taps "Convert to invoice",
 * and ends when the quotation is in the cart or can't be loaded. It includes the time in which the cashier answers
 * questions. Products that are scanned in the meantime have to wait until loading has ended:
 *
 * await quotation.whenOver();
 *
 * Loading has several stages, and each stage is a promise that is passed to `track`. Call `track` for the next stage
 * before the previous stage has ended. Otherwise, `whenOver` resolves between the two stages.
 */
@Service()
export class QuotationUnderWay extends UnderWay {}
