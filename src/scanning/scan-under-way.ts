import { Service } from '@angular/core';
import { UnderWay } from '../core/timing/under-way';

/**
 * Knows whether a scanner may be in the middle of typing a code. While this is the case, the cart must not be paid or
 * replaced, because the scanned product may still have to be added to it.
 */
@Service()
export class ScanUnderWay extends UnderWay {}
