import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/**
 * Says texts in the user's language: `private readonly text = injectText();`. What is computed with it
 * follows when the language changes.
 */
export function injectText(): (key: string, values?: object) => string {
  const translate = inject(TranslateService);
  return (key, values) => translate.instant(key, values) as string;
}
