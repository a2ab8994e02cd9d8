/** A card terminal of a merchant; its vendor tells whether a device holds it. */
export interface CardTerminal {
  readonly id: number;
  readonly tid: string;
  readonly merchantName?: string;
  isConnected: boolean;
}

/** How far a merchant has come on the way to the payment product, in this order. */
export const dealStages = [
  'need a bank account',
  'documents requested',
  'documents received',
  'documents raised',
  'documents approved',
  'ready for activation',
  'ready for on-boarding',
  'terminal id/hard pos delivered',
] as const;
export type DealStage = (typeof dealStages)[number] | 'canceled';

export interface Deal {
  readonly dealStage: DealStage;
  /** When that stage was reached. */
  readonly at: Date;
}
