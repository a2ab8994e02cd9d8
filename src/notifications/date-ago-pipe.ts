import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { takesPlural } from '../core/text/counted';
import { injectText } from '../core/text/inject-text';

const JUST_NOW_SECONDS = 29;
const units = [
  ['year', 31_536_000],
  ['month', 2_592_000],
  ['week', 604_800],
  ['day', 86_400],
  ['hour', 3_600],
  ['minute', 60],
  ['second', 1],
] as const;
type Unit = (typeof units)[number][0];

/** Says in the user's language how long ago something happened, such as "5 minutes ago". */
@Pipe({ name: 'dateAgo', pure: false })
export class DateAgoPipe implements PipeTransform {
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();

  transform(time: Date | string | undefined): string {
    const seconds = Math.floor((Date.now() - new Date(time ?? NaN).getTime()) / 1000);
    if (Number.isNaN(seconds)) return '';
    if (seconds < JUST_NOW_SECONDS) return this.text('Just now');
    const [unit, length] = units.find(([, candidate]) => seconds >= candidate) ?? units[6];
    const count = Math.floor(seconds / length);
    return this.translate.getCurrentLang() === 'ar'
      ? `منذ ${this.inArabic(count, unit)}`
      : `${count} ${unit}${count === 1 ? '' : 's'} ago`;
  }

  /**
   * Returns the Arabic text for a number of minutes, hours, days and so on. "One minute" and "two minutes" have their
   * own translations, because Arabic uses a single word without a number for them.
   */
  private inArabic(count: number, unit: Unit): string {
    if (count === 1) return this.text(`dateAgo.${unit}`);
    if (count === 2) return this.text(`dateAgo.2 ${unit}s`);
    const word = takesPlural(count, 'ar') ? `${unit}s` : unit;
    return `${count} ${this.text(`dateAgo.${word}`)}`;
  }
}
