import { inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { TextDirection } from '../../core/text/text-direction';
import { chartStyle } from './chart-style';

/** For what is drawn instead of rendered: it has to follow the app's language by itself. */
export function chartTexts() {
  const translate = inject(TranslateService);
  const language = toSignal(translate.onLangChange);
  const direction = toSignal(inject(TextDirection).current, { requireSync: true });
  return {
    text(key: string): string {
      language();
      return translate.instant(key) as string;
    },
    style: () => chartStyle(direction()),
  };
}
