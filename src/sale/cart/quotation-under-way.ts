import { Service } from '@angular/core';
import { UnderWay } from '../../core/timing/under-way';

/**
 * Knows whether a quotation is being loaded into the cart. Loading begins when the cashier taps "Convert to invoice",
 * and ends when the quotation is in the cart or can't be loaded. Products that are scanned during this time have to
 * wait:
 *
 * await quotation.whenOver();
 *
 * Loading has two steps: the app opens the sell page, and the sell page fills the cart. The code for each step passes
 * its promise to the inherited method `track`. The second step has to begin before the first step has ended. Otherwise,
 * `whenOver` would resolve between the two steps.
 */
@Service()
export class QuotationUnderWay extends UnderWay {}
