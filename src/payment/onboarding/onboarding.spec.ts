/*
 * Feeds made-up stage histories and a fixed current time to the two functions that describe a
 * merchant's request, and compares the texts and steps they return. The first table covers the
 * short banner, the second the list of steps with its expected date. Fixed times matter because
 * some texts change once a stage has lasted too long.
 */
import { expect, it } from 'vitest';
import { bannerStatus } from './banner-status';
import type { VelmoPayDeal } from './onboarding-deals';
import { subscriptionProgress } from './subscription-progress';

/**
 * Returns the history of a merchant's request for "Velmo Pay", the service for card payments on the phone. The request
 * reaches one stage per day, starting on 1 March 2026.
 */
function reached(...stages: string[]): VelmoPayDeal[] {
  return stages.map((dealStage, index) => {
    // Months count from 0, so 2 is March. Noon is local time, which keeps the day the same when
    // the test reads it back with getDate.
    const time = new Date(2026, 2, 1 + index, 12).toISOString();
    return { dealStage, updatedAt: time, date: time };
  });
}
const at = (day: number, hour = 12, minute = 0) => new Date(2026, 2, day, hour, minute);

// A stage reached on 1 March at 12:00 is late only after 2 March at 12:00. Exactly 24 hours still
// gives the first text, one minute more gives the reminder.
it.each([
  [[], at(1), undefined],
  [['need a bank account'], at(1), undefined],
  [['documents requested'], at(2), 'Typically one of our agents will contact you in 24 hours'],
  [['documents requested'], at(2, 12, 1), 'Complete your subscription to enjoy effortless experience.'],
  [['need a bank account', 'documents requested'], at(2), 'Create SNB account to start activating Velmo Pay'],
  [
    ['documents requested', 'documents received'],
    at(2),
    'Velmo is processing your documents now. This step will be done within 24 hr.',
  ],
  [
    ['ready for activation'],
    at(2),
    'Congrats, you made it to the final step. It usually takes 2-3 business days.',
  ],
  [['documents received', 'ready for on-boarding'], at(2), undefined],
  [['documents requested', 'canceled'], at(2), undefined],
])(
  'the banner on the sell pages shows the progress of the merchant’s request (stages: %j)',
  (stages, now, text) => {
    expect(bannerStatus(reached(...stages), now)?.statusDesc).toBe(text);
  },
);

// The columns after the marks are the index of the expected step, its day in March and the
// banner's title. Here the reminder already appears at 00:01 on the next day, not after 24 hours.
it.each([
  [['need a bank account'], at(1), 'P S S S', 0, 1, 'Your Request is being activated'],
  [['documents requested'], at(1, 23, 59), '✓ P S S', 1, 2, 'Your Request is being activated'],
  [['documents requested'], at(2, 0, 1), '✓ P S S', 1, 2, 'Complete Velmo Pay subscription'],
  [['need a bank account', 'documents requested'], at(2), '✓ P S S', 1, 2, 'Create SNB account'],
  [['documents requested', 'documents received'], at(2), '✓ ✓ P S', 2, 2, 'Payments received successfully'],
  [
    ['documents requested', 'documents received', 'documents approved'],
    at(3),
    '✓ ✓ ✓ P',
    3,
    5,
    'SNB Bank is reviewing your docs.',
  ],
  [['documents raised'], at(9), '✓ ✓ ✓ P', 3, 12, 'SNB Bank is reviewing your docs.'],
  [['documents received', 'ready for on-boarding'], at(9), '✓ ✓ ✓ ✓', undefined, undefined, undefined],
])(
  'the subscription status shows the current step and its expected date (stages: %j)',
  (stages, now, marks, step, day, banner) => {
    // Pass the stages in reverse order, because the back end may send them in any order.
    const progress = subscriptionProgress(reached(...stages).toReversed(), now);
    // Pending is S because P already stands for Processing.
    const markOf = { Submitted: '✓', Processing: 'P', Pending: 'S' };
    expect(progress.steps.map(({ requestStatus }) => markOf[requestStatus]).join(' ')).toBe(marks);
    // Without an expected step this is -1, which the next check turns into undefined to match the
    // last row.
    const expected = progress.steps.findIndex(({ isExpected }) => isExpected);
    expect([expected === -1 ? undefined : expected, progress.steps[expected]?.date?.getDate()]).toEqual([
      step,
      day,
    ]);
    expect(progress.banner?.statusName).toBe(banner);
  },
);
