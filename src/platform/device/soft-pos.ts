import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { jsonRequest } from '../clouds/local-cloud';
import { Simulator } from '../simulator';

/** The result of `initNearpay` and `logoutNearpay`. The call has succeeded only if `status` is `true`. */
export interface NearpayStatusResult {
  readonly status?: boolean;
  readonly msg?: string;
}

export interface NearpaySetupResult {
  readonly isSetupComplete?: boolean;
  readonly error_type?: NearpayErrorType;
  readonly msg?: string;
}

export interface NearpayPurchaseRequest {
  /** The amount in halalas (100 halalas = 1 SAR). */
  readonly amount: number;
  /** The ID of the sale or debt that the customer is paying. `crn` and `transactionUUID` have the same value. */
  readonly crn: string;
  readonly transactionUUID: string;
  readonly receiptUI: false;
  readonly token: string;
}

export interface NearpayPurchaseResult {
  /** The number 1 or the string "1" if the card was charged. */
  readonly paymentStatus?: number | string;
  readonly error_type?: NearpayErrorType;
}

export interface NearpayReconcileResult {
  readonly reconcileStatus?: boolean;
  /**
   * The report on the card payments that the terminal has settled with the banks, as a picture in base64.
   * `reconciliationReceipt` contains the same report as HTML.
   */
  readonly base64?: string;
  readonly reconciliationReceipt?: string;
  readonly error_type?: NearpayErrorType;
}

export interface NearpayRefundRequest {
  /** The amount in halalas (100 halalas = 1 SAR). */
  readonly amount: number;
  /** The reference of the card payment that is being refunded. */
  readonly transactionReferenceRetrievalNumber?: string;
  readonly customerReferenceNumber: number | string;
  readonly enableReceiptUi: false;
  readonly token: string;
}

export interface NearpayRefundResult {
  /** Whether money was refunded: 0, "0" or a missing value means no, and any other number means yes. */
  readonly refundStatus?: number | string;
  /** The receipt of the refund as HTML. */
  readonly refundReceipt?: string;
  readonly error_type?: NearpayErrorType;
}

export type NearpayErrorType =
  | 'GeneralFailure'
  | 'PurchaseDeclined'
  | 'PurchaseRejected'
  | 'AuthenticationFailed'
  | 'InvalidStatus'
  | 'NoDataFound'
  | 'NotInstalled'
  | 'RefundDeclined'
  | 'RefundRejected';

interface SetupRequest {
  readonly token: string;
  readonly isProd?: boolean;
}

interface ReconcileRequest {
  readonly reconcileId: string;
  readonly enableReceiptUi: true;
  readonly token: string;
}

/**
 * A card terminal that is built into the phone: the customer holds the card to the phone. Call `initNearpay` before any
 * other method.
 */
export abstract class SoftPos {
  abstract initNearpay(options: { token: string; isProd: boolean }): Promise<NearpayStatusResult>;
  abstract logoutNearpay(options: { token: string }): Promise<NearpayStatusResult>;
  abstract setupNearpay(options: SetupRequest): Promise<NearpaySetupResult>;
  abstract purchase(request: NearpayPurchaseRequest): Promise<NearpayPurchaseResult>;
  abstract reconcile(request: ReconcileRequest): Promise<NearpayReconcileResult>;
  abstract refund(request: NearpayRefundRequest): Promise<NearpayRefundResult>;
}

export class NearpaySoftPos extends SoftPos {
  private readonly plugin = registerPlugin<SoftPos>('VelmoNearpay');

  initNearpay(options: { token: string; isProd: boolean }): Promise<NearpayStatusResult> {
    return this.plugin.initNearpay(options);
  }

  logoutNearpay(options: { token: string }): Promise<NearpayStatusResult> {
    return this.plugin.logoutNearpay(options);
  }

  setupNearpay(options: SetupRequest): Promise<NearpaySetupResult> {
    return this.plugin.setupNearpay(options);
  }

  purchase(request: NearpayPurchaseRequest): Promise<NearpayPurchaseResult> {
    return this.plugin.purchase(request);
  }

  reconcile(request: ReconcileRequest): Promise<NearpayReconcileResult> {
    return this.plugin.reconcile(request);
  }

  refund(request: NearpayRefundRequest): Promise<NearpayRefundResult> {
    return this.plugin.refund(request);
  }
}

export class LocalSoftPos extends SoftPos {
  private readonly simulator = inject(Simulator);
  /**
   * The ID of the simulated card terminal (TID). `initNearpay` reads it from the token that the back end has issued for
   * this terminal.
   */
  private tid: string | undefined;

  constructor() {
    super();
    // If the simulated terminal doesn't answer, the app asks the cashier whether the terminal has approved the payment.
    // If the cashier taps "Yes", tell the back end that the card was charged. For a real terminal, the terminal's
    // provider does this.
    addEventListener(
      'click',
      ({ target }) => {
        const { pendingPaymentId } = this.simulator.state;
        const isYes = target instanceof Element && target.closest('#approved') !== null;
        if (isYes && pendingPaymentId !== undefined) void this.reportCharge(pendingPaymentId);
      },
      { capture: true },
    );
  }

  initNearpay({ token }: { token: string }): Promise<NearpayStatusResult> {
    this.tid = /^terminal-(\d+)-/.exec(token)?.[1];
    const status = this.isWorking;
    return Promise.resolve({ status, msg: status ? 'Ready' : 'No connection to the terminal' });
  }

  async logoutNearpay(): Promise<NearpayStatusResult> {
    this.simulator.record('softPos.logout');
    await this.reportConnection(false);
    return { status: true };
  }

  async setupNearpay(): Promise<NearpaySetupResult> {
    if (!this.isWorking) return { isSetupComplete: false, error_type: 'GeneralFailure' };
    await this.reportConnection(true);
    return { isSetupComplete: true };
  }

  async purchase({ token: _, ...request }: NearpayPurchaseRequest): Promise<NearpayPurchaseResult> {
    this.simulator.set({ pendingPaymentId: request.crn });
    const isApproved = await this.simulator.presentCard('softPos.purchase', request, request.amount);
    if (isApproved) await this.reportCharge(request.crn);
    this.simulator.set({ pendingPaymentId: undefined });
    return isApproved ? { paymentStatus: 1 } : { paymentStatus: 0, error_type: 'PurchaseDeclined' };
  }

  reconcile(): Promise<NearpayReconcileResult> {
    this.simulator.record('softPos.reconcile');
    if (!this.isWorking) return Promise.resolve({ reconcileStatus: false, error_type: 'InvalidStatus' });
    const receipt = '<html><body><h1>Reconciliation</h1></body></html>';
    const picture = btoa('<svg xmlns="http://www.w3.org/2000/svg"><text y="20">Reconciliation</text></svg>');
    return Promise.resolve({ reconcileStatus: true, base64: picture, reconciliationReceipt: receipt });
  }

  async refund({ token: _, ...request }: NearpayRefundRequest): Promise<NearpayRefundResult> {
    const isApproved = await this.simulator.presentCard('softPos.refund', request, request.amount);
    return isApproved
      ? { refundStatus: 1, refundReceipt: '<html><body><h1>Refund</h1></body></html>' }
      : { refundStatus: 0, error_type: 'RefundDeclined' };
  }

  /**
   * Tells the back end that the simulated terminal has charged the customer's card. With a real terminal, the
   * terminal's provider reports the charge.
   */
  private async reportCharge(reference: string): Promise<void> {
    await fetch('/api/dev/charge', jsonRequest('POST', { reference }));
  }

  /**
   * Tells the back end whether this simulated terminal is connected. For a real terminal, the terminal's provider does
   * this.
   */
  private async reportConnection(isConnected: boolean): Promise<void> {
    if (this.tid === undefined) return;
    await fetch(`/api/dev/terminals/${this.tid}`, jsonRequest('PUT', { is_connected: isConnected }));
  }

  private get isWorking(): boolean {
    return this.simulator.state.phoneTerminal === 'working';
  }
}
