/** How far the sales team has brought a merchant’s request, by the stage’s name in their books. */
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

/** One stage that the request for "Velmo Pay" has reached. */
export interface VelmoPayDeal {
  readonly dealStage: string;
  readonly updatedAt?: string;
  readonly date?: string;
}

/** Nothing for a stage that this version of the app doesn’t know. */
export function phaseOf(deal: VelmoPayDeal | undefined): OnboardingPhase | undefined {
  const known: Readonly<Record<string, OnboardingPhase | undefined>> = phases;
  return deal && known[deal.dealStage];
}

/** Oldest first. One without a time is of now. */
export function inOrder(deals: readonly VelmoPayDeal[], now = new Date()): readonly VelmoPayDeal[] {
  const timeOf = ({ updatedAt }: VelmoPayDeal) => Date.parse(updatedAt ?? now.toISOString());
  return deals.toSorted((one, other) => timeOf(one) - timeOf(other));
}

export function latestDeal(deals: readonly VelmoPayDeal[]): VelmoPayDeal | undefined {
  return inOrder(deals).at(-1);
}

/** Card money goes to an account at one bank; who once lacked it is reminded of it to the end. */
export function hasBankAccount(deals: readonly VelmoPayDeal[]): boolean {
  return deals.every((deal) => phaseOf(deal) !== 'needsAccount');
}

/** Somebody works on a request that hasn’t been called off. */
export function isRequested(deals: readonly VelmoPayDeal[]): boolean {
  return deals.length > 0 && phaseOf(latestDeal(deals)) !== 'canceled';
}
