/**
 * Maps each stage of a merchant's request for "Velmo Pay" (card payments on the phone) to one of the few phases that
 * the app distinguishes. The sales team sets the stage.
 */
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

/** One stage of the merchant's request for "Velmo Pay", a service for card payments on the phone. */
export interface VelmoPayDeal {
  readonly dealStage: string;
  readonly updatedAt?: string;
  readonly date?: string;
}

/**
 * Returns the phase that the merchant has reached in signing up for card payments with "Velmo Pay". The back end
 * reports many detailed stages, which the app groups into a few phases. Returns `undefined` if this version of the app
 * doesn't know the stage.
 */
export function phaseOf(deal: VelmoPayDeal | undefined): OnboardingPhase | undefined {
  const known: Readonly<Record<string, OnboardingPhase | undefined>> = phases;
  return deal && known[deal.dealStage];
}

/**
 * Sorts the stages of a merchant's request for the payment service "Velmo Pay", oldest first. A stage without a time
 * counts as reached just now, so it comes last.
 */
export function inOrder(deals: readonly VelmoPayDeal[], now = new Date()): readonly VelmoPayDeal[] {
  const timeOf = ({ updatedAt }: VelmoPayDeal) => Date.parse(updatedAt ?? now.toISOString());
  return deals.toSorted((one, other) => timeOf(one) - timeOf(other));
}

export function latestDeal(deals: readonly VelmoPayDeal[]): VelmoPayDeal | undefined {
  return inOrder(deals).at(-1);
}

/**
 * Returns whether the merchant already had a bank account when applying for "Velmo Pay". Each deal is a stage that the
 * application has reached. If one of them is "need a bank account", the merchant had no account, so the result is
 * false.
 */
export function hasBankAccount(deals: readonly VelmoPayDeal[]): boolean {
  return deals.every((deal) => phaseOf(deal) !== 'needsAccount');
}

/**
 * Returns whether the merchant has applied for "Velmo Pay" and the latest application wasn't canceled. The app invites
 * all other merchants to apply.
 */
export function isRequested(deals: readonly VelmoPayDeal[]): boolean {
  return deals.length > 0 && phaseOf(latestDeal(deals)) !== 'canceled';
}
