/*
 * Wraps the payment page's dynamic import, avoiding a static dependency on it.
 */
import { fetchAhead } from '../../core/timing/fetch-ahead';

export const loadPaymentPage = fetchAhead(() => import('./payment-page'));
