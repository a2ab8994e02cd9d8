import { Service } from '@angular/core';
import { UnderWay } from '../core/timing/under-way';

/**
 * Knows whether a handheld scanner may still be sending a code. Payments and quotations wait for the scanned product.
 */
@Service()
export class ScanUnderWay extends UnderWay {}
