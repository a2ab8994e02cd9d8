import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/**
 * Whether a noun after this number has to be in the plural. Arabic uses the plural only if the last two digits of the
 * number are between 03 and 10. So 3 and 103 take the plural "منتجات", but 12 takes the singular "منتج".
 */
export function takesPlural(count: number, language: string | null): boolean {
  if (language !== 'ar') return count > 1;
  const end = count % 100;
  return end >= 3 && end <= 10;
}

/**
 * Returns a function that combines a number and its noun in the user's language. For example, `counted(3, 'Item',
 * 'Items')` returns "3 Items". Arabic has a single word for two of something, such as "منتجان" for "two products". The key
 * of this word in `ar.json` is the plural after a 2, such as "2 Items".
 */
export function injectCounted(): (count: number, singular: string, plural: string) => string {
  const translate = inject(TranslateService);
  return (count, singular, plural) => {
    const language = translate.getCurrentLang();
    if (language === 'ar' && count === 2) return translate.instant(`2 ${plural}`) as string;
    const noun = takesPlural(count, language) ? plural : singular;
    return `${count} ${translate.instant(noun) as string}`;
  };
}

/**
 * Writes a number with the singular or plural of a noun, such as "1 Item" or "3 Items".
 *
 * In a template: `{{ count | counted: 'Item' : 'Items' }}`
 */
@Pipe({ name: 'counted', pure: false })
export class CountedPipe implements PipeTransform {
  readonly transform = injectCounted();
}
