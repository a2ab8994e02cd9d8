import { Service } from '@angular/core';
import { UnderWay } from '../../core/timing/under-way';

/**
 * Knows whether a quotation is being loaded into the cart. Scanned products wait for `whenOver()`.
 *
 * Loading has two steps: opening the sell page and filling the cart. Pass the second step to `track` before the first
 * step ends. Otherwise, `whenOver()` resolves too early.
 */
@Service()
export class QuotationUnderWay extends UnderWay {}
