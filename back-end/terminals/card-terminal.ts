/**
 * The payment provider's record of a virtual card terminal. There is no separate device: a phone is linked to this
 * record and reads the cards.
 */
export interface CardTerminal {
  readonly id: number;
  readonly tid: string;
  readonly merchantName?: string;
  isConnected: boolean;
}

/** The stages that a merchant goes through to get card terminals, from the first to the last. */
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
  /** The time when the merchant's request for card terminals reached the stage `dealStage`. */
  readonly at: Date;
}
