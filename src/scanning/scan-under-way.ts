import { Service } from '@angular/core';
import { UnderWay } from '../core/timing/under-way';

/**
 * Knows whether a scanner may be in the middle of typing a code. During this time, the cart must not be paid for or
 * replaced, because the scanned product may not be in the cart yet.
 */
@Service()
export class ScanUnderWay extends UnderWay {}
