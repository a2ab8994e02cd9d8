import type { MarketingPopupEntry } from '../../core/announcements/marketing-popup-entry';

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * Whether an announcement should be shown now. `lastShown` is `undefined` if this device has never shown the
 * announcement.
 */
export function isDue(
  { expireDate, intervalType, intervalCount }: MarketingPopupEntry,
  lastShown: Date | undefined,
  now: Date,
): boolean {
  const [day, month, year] = expireDate?.split('-').map(Number) ?? [];
  if (day === undefined || month === undefined || year === undefined) return false;
  if (!(new Date(year, month - 1, day) > now)) return false;
  if (!lastShown) return true;

  const days = (now.getTime() - lastShown.getTime()) / DAY_MS;
  switch (intervalType) {
    case 'day':
      return Math.floor(days) >= Number(intervalCount);
    case 'week':
      return Math.floor(days / 7) >= Number(intervalCount);
    case 'month':
      return wholeMonths(lastShown, now) >= Number(intervalCount);
    default:
      return false;
  }
}

function wholeMonths(from: Date, to: Date): number {
  const months = (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth();
  const anniversary = new Date(from);
  anniversary.setMonth(from.getMonth() + months);
  // If a month is too short, `setMonth` continues into the next month: 31 February becomes 3 March. In this case, use
  // the last day of the short month.
  if (anniversary.getDate() !== from.getDate()) anniversary.setDate(0);
  return anniversary > to ? months - 1 : months;
}
