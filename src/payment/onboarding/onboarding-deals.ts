/** The phase of a merchant's request for each stage, by the name that the sales team gives the stage. */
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

/** Returns `undefined` for a stage that this version of the app doesn't know. */
export function phaseOf(deal: VelmoPayDeal | undefined): OnboardingPhase | undefined {
  const known: Readonly<Record<string, OnboardingPhase | undefined>> = phases;
  return deal && known[deal.dealStage];
}

/** Sorts the stages from the oldest to the newest. A stage without a time counts as reached now. */
export function inOrder(deals: readonly VelmoPayDeal[], now = new Date()): readonly VelmoPayDeal[] {
  const timeOf = ({ updatedAt }: VelmoPayDeal) => Date.parse(updatedAt ?? now.toISOString());
  return deals.toSorted((one, other) => timeOf(one) - timeOf(other));
}

export function latestDeal(deals: readonly VelmoPayDeal[]): VelmoPayDeal | undefined {
  return inOrder(deals).at(-1);
}

/**
 * False if the merchant needed a new bank account for card payments at any stage of the request. This doesn't change
 * when a later stage is reached.
 */
export function hasBankAccount(deals: readonly VelmoPayDeal[]): boolean {
  return deals.every((deal) => phaseOf(deal) !== 'needsAccount');
}

/** Whether the merchant has a request that wasn't canceled. */
export function isRequested(deals: readonly VelmoPayDeal[]): boolean {
  return deals.length > 0 && phaseOf(latestDeal(deals)) !== 'canceled';
}
