/** The stages of a merchant's request for "Velmo Pay" (card payments on the phone), and how the app groups them. */
const phases = {
  'need a bank account': 'needsAccount',
  'documents requested': 'requested',
  'documents received': 'received',
  'documents raised': 'atBank',
  'documents approved': 'atBank',
  'ready for activation': 'atBank',
  'ready for on-boarding': 'ready',
  'terminal id/hard pos delivered': 'ready',
  canceled: 'canceled',
} as const;
export type OnboardingPhase = (typeof phases)[keyof typeof phases];

/** A stage that the merchant's request for "Velmo Pay" has reached. */
export interface VelmoPayDeal {
  readonly dealStage: string;
  readonly updatedAt?: string;
  readonly date?: string;
}

/**
 * The app groups the stages of a request into phases. Returns `undefined` for a stage that this version of the app
 * doesn't know.
 */
export function phaseOf(deal: VelmoPayDeal | undefined): OnboardingPhase | undefined {
  const known: Readonly<Record<string, OnboardingPhase | undefined>> = phases;
  return deal && known[deal.dealStage];
}

/** Sorts the stages by time, the oldest first. A stage without a time comes last, as if it had just been reached. */
export function inOrder(deals: readonly VelmoPayDeal[], now = new Date()): readonly VelmoPayDeal[] {
  const timeOf = ({ updatedAt }: VelmoPayDeal) => Date.parse(updatedAt ?? now.toISOString());
  return deals.toSorted((one, other) => timeOf(one) - timeOf(other));
}

export function latestDeal(deals: readonly VelmoPayDeal[]): VelmoPayDeal | undefined {
  return inOrder(deals).at(-1);
}

/** Returns `false` if the merchant had no bank account when requesting "Velmo Pay", even if there is one now. */
export function hasBankAccount(deals: readonly VelmoPayDeal[]): boolean {
  return deals.every((deal) => phaseOf(deal) !== 'needsAccount');
}

/**
 * Returns whether the merchant has a request for "Velmo Pay" that wasn't canceled. If not, the app invites the merchant
 * to send a request.
 */
export function isRequested(deals: readonly VelmoPayDeal[]): boolean {
  return deals.length > 0 && phaseOf(latestDeal(deals)) !== 'canceled';
}
