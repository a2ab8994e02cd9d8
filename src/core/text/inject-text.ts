import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/**
 * Returns a function that translates texts into the user's language: `private readonly text = injectText();`. A
 * `computed` that uses this function is updated when the language changes.
 */
export function injectText(): (key: string, values?: object) => string {
  const translate = inject(TranslateService);
  return (key, values) => translate.instant(key, values) as string;
}
