/*
 * Passes `fetchAhead` a function that imports the payment page when called.
 */
import { fetchAhead } from '../core/fetch-ahead';

export const loadPaymentPage = fetchAhead(() => import('./payment-page'));
