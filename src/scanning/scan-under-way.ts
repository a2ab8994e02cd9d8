import { Service } from '@angular/core';
import { UnderWay } from '../core/timing/under-way';

/**
 * Knows whether a scanner may be in the middle of a code. Wait for the rest of the code before the cart is paid or
 * replaced.
 */
@Service()
export class ScanUnderWay extends UnderWay {}
