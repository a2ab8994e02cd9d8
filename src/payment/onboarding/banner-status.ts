import { hasBankAccount, latestDeal, phaseOf, type VelmoPayDeal } from './onboarding-deals';
import { bannerTexts, type VelmoPayBannerStatus } from './onboarding-texts';

const oneStepAway = 'You’re only one step away!';

/**
 * Returns the message that the banner on the sell pages shows about the merchant's request for "Velmo Pay" (card
 * payments on the phone). Returns `undefined` if no message is needed.
 */
export function bannerStatus(
  deals: readonly VelmoPayDeal[],
  now = new Date(),
): Pick<VelmoPayBannerStatus, 'statusName' | 'statusDesc'> | undefined {
  const latest = latestDeal(deals);
  switch (phaseOf(latest)) {
    case 'requested':
      if (!hasBankAccount(deals)) {
        return { statusName: oneStepAway, statusDesc: 'Create SNB account to start activating Velmo Pay' };
      }
      return now > aDayAfter(latest?.date, now)
        ? {
            statusName: oneStepAway,
            statusDesc: 'Complete your subscription to enjoy effortless experience.',
          }
        : bannerTexts.activating;
    case 'received':
      return bannerTexts.received;
    case 'atBank':
      return bannerTexts.atBank;
    default:
      return undefined;
  }
}

function aDayAfter(date: string | undefined, now: Date): Date {
  const day = new Date(date ?? now);
  day.setDate(day.getDate() + 1);
  return day;
}
