import { padTwoDigits } from '../../core/money/money-helpers';

/** Formats a time as "02:05:09 pm - 25 / 3 / 2024", in the time zone of the device. */
export function receiptTime(time: Date, { am, pm }: { readonly am: string; readonly pm: string }): string {
  const hours = time.getHours();
  const clock = [hours % 12 || 12, time.getMinutes(), time.getSeconds()].map(padTwoDigits).join(':');
  const day = [time.getDate(), time.getMonth() + 1, time.getFullYear()].join(' / ');
  return `${clock} ${hours < 12 ? am : pm} - ${day}`;
}

/** Formats a date as "2024/3/25". */
export function receiptDay(time: Date): string {
  return [time.getFullYear(), time.getMonth() + 1, time.getDate()].join('/');
}
