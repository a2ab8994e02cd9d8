import { Service } from '@angular/core';
import { UnderWay } from '../core/timing/under-way';

/**
 * Knows whether a handheld scanner may still be sending the keystrokes of a code. During this time, the app doesn't
 * start a payment or create a quotation, because the scanned product isn't in the cart yet.
 */
@Service()
export class ScanUnderWay extends UnderWay {}
