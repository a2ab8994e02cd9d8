import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** Says texts in the user's language, as it is at that moment: `private readonly text = injectText();` */
export function injectText(): (key: string, values?: object) => string {
  const translate = inject(TranslateService);
  return (key, values) => translate.instant(key, values) as string;
}
