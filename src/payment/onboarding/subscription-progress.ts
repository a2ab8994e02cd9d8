import type { RequestStatus } from '../../core/app-enums';
import {
  hasBankAccount,
  inOrder,
  type OnboardingPhase,
  phaseOf,
  type VelmoPayDeal,
} from './onboarding-deals';
import { bannerTexts, type VelmoPayBannerStatus } from './onboarding-texts';

export interface VelmoPaySubscriptionStep {
  /** The translation key of the step's name, for example "Request Submitted". */
  readonly statusName: string;
  /** The translation key of a longer description. */
  readonly statusDesc?: string;
  readonly requestStatus: RequestStatus;
  /** The date on which the step was completed, or the expected date if `isExpected` is true. */
  readonly date?: Date;
  readonly isExpected: boolean;
}

export interface SubscriptionProgress {
  readonly steps: readonly VelmoPaySubscriptionStep[];
  readonly banner?: VelmoPayBannerStatus;
}

const texts = [
  { statusName: 'Request Submitted' },
  {
    statusName: 'Activate Request',
    statusDesc:
      'One of our sales agents will give you a call to discuss the most suitable subscription plan for you',
  },
  {
    statusName: 'Velmo documentation processing',
    statusDesc: 'We started to review your documents to activate your account as soon as possible.',
  },
  {
    statusName: 'SNB Bank documentation processing',
    statusDesc: 'SNB Bank is reviewing your documents as the last step of Velmo Pay activation.',
  },
] as const;
const createAccount = {
  statusName: 'Create SNB Account',
  statusDesc:
    'Our sales agent will call to guide you through. If you created SNB account please contact support',
} as const;

/**
 * Maps each phase of a merchant's application for "Velmo Pay" to the current step in the progress display. The step is
 * an index into `texts`; 4 means that all steps are done.
 */
const currentSteps: Readonly<Partial<Record<OnboardingPhase, number>>> = {
  needsAccount: 0,
  requested: 1,
  received: 2,
  atBank: 3,
  ready: 4,
};
/** How many days each step usually takes. The app uses this to show when the current step should be done. */
const expectedDays = [0, 1, 1, 3];

/**
 * Returns the steps of a merchant's application for "Velmo Pay", which lets a phone accept card payments, with the
 * status of each step. Also returns a message about the current step.
 */
export function subscriptionProgress(deals: readonly VelmoPayDeal[], now = new Date()): SubscriptionProgress {
  const ordered = inOrder(deals, now);
  const phase = phaseOf(ordered.at(-1));
  const current = phase && currentSteps[phase];
  const lacksAccount = !hasBankAccount(deals);

  const dayOf = (wanted: OnboardingPhase) => {
    const deal = ordered.findLast((candidate) => phaseOf(candidate) === wanted);
    return deal && new Date(deal.updatedAt ?? now);
  };
  const requested = dayOf('requested');
  const days = [
    lacksAccount ? dayOf('needsAccount') : requested,
    requested,
    dayOf('received'),
    dayOf('atBank'),
  ];
  if (current !== undefined && current > 0 && current < days.length) {
    days[current] = addDays(days[current - 1] ?? now, expectedDays[current] ?? 0);
  }

  const steps = texts.map((text, index) => ({
    ...(index === 1 && lacksAccount && requested ? createAccount : text),
    requestStatus: statusOf(index, current ?? 0),
    date: days[index],
    isExpected: index === current,
  }));
  const first = requested ? firstBanner(requested, lacksAccount, now) : bannerTexts.activating;
  const banners = [first, first, bannerTexts.received, bannerTexts.atBank];
  return { steps, banner: banners[current ?? 0] };
}

function statusOf(step: number, current: number): RequestStatus {
  if (step < current) return 'Submitted';
  return step === current ? 'Processing' : 'Pending';
}

/**
 * Returns the message to show until the merchant's documents for "Velmo Pay" are received. A merchant without a bank
 * account is asked to open one. For other merchants, the message on the day of the request says that an agent will
 * contact them. From the next day on, it asks them to complete their subscription.
 */
function firstBanner(requested: Date, lacksAccount: boolean, now: Date): VelmoPayBannerStatus {
  if (lacksAccount) return bannerTexts.accountMissing;
  const isToday = now < new Date(addDays(requested, 1).setHours(0, 0, 0, 0));
  return isToday ? bannerTexts.activating : bannerTexts.incomplete;
}

function addDays(day: Date, count: number): Date {
  const later = new Date(day);
  later.setDate(later.getDate() + count);
  return later;
}
