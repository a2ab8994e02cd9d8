import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { jsonRequest } from '../clouds/local-cloud';
import { Simulator } from '../simulator';

/** An absent status never means success: browsers answer each call with its own argument. */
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
  /** halalas */
  readonly amount: number;
  /** the id of what is paid for, twice */
  readonly crn: string;
  readonly transactionUUID: string;
  readonly receiptUI: false;
  readonly token: string;
}

export interface NearpayPurchaseResult {
  /** 1, also as text, is paid */
  readonly paymentStatus?: number | string;
  readonly error_type?: NearpayErrorType;
}

export interface NearpayReconcileResult {
  readonly reconcileStatus?: boolean;
  /** the receipt as a picture, and as HTML */
  readonly base64?: string;
  readonly reconciliationReceipt?: string;
  readonly error_type?: NearpayErrorType;
}

export interface NearpayRefundRequest {
  /** halalas */
  readonly amount: number;
  /** of the payment that is given back */
  readonly transactionReferenceRetrievalNumber?: string;
  readonly customerReferenceNumber: number | string;
  readonly enableReceiptUi: false;
  readonly token: string;
}

export interface NearpayRefundResult {
  /** 0: nothing was given back */
  readonly refundStatus?: number | string;
  /** HTML */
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

/** The card terminal inside the phone. Each call but the first relies on an `initNearpay` before it. */
export abstract class SoftPos {
  abstract initNearpay(options: { token: string; isProd: boolean }): Promise<NearpayStatusResult>;
  abstract logoutNearpay(options: { token: string }): Promise<NearpayStatusResult>;
  abstract setupNearpay(options: SetupRequest): Promise<NearpaySetupResult>;
  abstract purchase(request: NearpayPurchaseRequest): Promise<NearpayPurchaseResult>;
  abstract reconcile(request: ReconcileRequest): Promise<NearpayReconcileResult>;
  abstract refund(request: NearpayRefundRequest): Promise<NearpayRefundResult>;
}

/** The app's own plugin `VelmoNearpay`. */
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
  /** the number of the terminal that the last token was made for */
  private tid: string | undefined;

  constructor() {
    super();
    // Nobody sees the screen of this terminal: what it doesn't answer is what the cashier says that it did.
    addEventListener(
      'click',
      ({ target }) => {
        const { unanswered } = this.simulator.state;
        const isYes = target instanceof Element && target.closest('#approved') !== null;
        if (isYes && unanswered !== undefined) void this.tellCharged(unanswered);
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
    await this.tellVendor(false);
    return { status: true };
  }

  async setupNearpay(): Promise<NearpaySetupResult> {
    if (!this.isWorking) return { isSetupComplete: false, error_type: 'GeneralFailure' };
    await this.tellVendor(true);
    return { isSetupComplete: true };
  }

  async purchase({ token: _, ...request }: NearpayPurchaseRequest): Promise<NearpayPurchaseResult> {
    this.simulator.set({ unanswered: request.crn });
    const isApproved = await this.simulator.holdCard('softPos.purchase', request, request.amount);
    if (isApproved) await this.tellCharged(request.crn);
    this.simulator.set({ unanswered: undefined });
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
    const isApproved = await this.simulator.holdCard('softPos.refund', request, request.amount);
    return isApproved
      ? { refundStatus: 1, refundReceipt: '<html><body><h1>Refund</h1></body></html>' }
      : { refundStatus: 0, error_type: 'RefundDeclined' };
  }

  /** From the vendor the back end knows which sales are paid. */
  private async tellCharged(reference: string): Promise<void> {
    await fetch('/api/dev/charge', jsonRequest('POST', { reference }));
  }

  /** From the vendor the back end knows which terminals are free. */
  private async tellVendor(isConnected: boolean): Promise<void> {
    if (this.tid === undefined) return;
    await fetch(`/api/dev/terminals/${this.tid}`, jsonRequest('PUT', { is_connected: isConnected }));
  }

  private get isWorking(): boolean {
    return this.simulator.state.phoneTerminal === 'working';
  }
}
