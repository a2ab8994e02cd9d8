import type { OverlayService } from '../../../components/overlays/overlay-service';
import { fetchAhead } from '../../../core/timing/fetch-ahead';
import type { PreparedReturn, ReturnOutcome } from './prepared-return';

const loadPayment = fetchAhead(() => import('./return-payment-modal'));

/**
 * Opens the dialog in which the cashier refunds the customer. Pass `prepared` to start a new return. Without it, the
 * dialog continues the unfinished return of this sale.
 */
export async function openReturnPayment(
  overlays: OverlayService,
  saleId: number,
  prepared?: PreparedReturn,
): Promise<ReturnOutcome | undefined> {
  const { ReturnPaymentModal } = await loadPayment();
  return overlays.openDialog(ReturnPaymentModal, {
    id: 'returnPaymentPage',
    inputs: { saleId, prepared },
    backdropDismiss: false,
  });
}
