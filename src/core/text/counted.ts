import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/**
 * Whether the noun after a count stands in the plural. In Arabic only 3 to 10 take the plural, also at the end of a
 * larger number: "3 منتجات", "12 منتج", "103 منتجات".
 */
export function takesPlural(count: number, language: string | null): boolean {
  if (language !== 'ar') return count > 1;
  const end = count % 100;
  return end >= 3 && end <= 10;
}

/** Says a count with its noun in the user's language: `counted(3, 'Item', 'Items')` gives "3 Items". */
export function injectCounted(): (count: number, singular: string, plural: string) => string {
  const translate = inject(TranslateService);
  return (count, singular, plural) => {
    const noun = takesPlural(count, translate.getCurrentLang()) ? plural : singular;
    return `${count} ${translate.instant(noun) as string}`;
  };
}

/** `{{ count | counted: 'Item' : 'Items' }}` */
@Pipe({ name: 'counted', pure: false })
export class CountedPipe implements PipeTransform {
  readonly transform = injectCounted();
}
