import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/**
 * Returns a function that translates texts into the user's language. A `computed` that calls the returned function is
 * updated when the language changes.
 *
 *     private readonly text = injectText();
 */
export function injectText(): (key: string, values?: object) => string {
  const translate = inject(TranslateService);
  return (key, values) => translate.instant(key, values) as string;
}
