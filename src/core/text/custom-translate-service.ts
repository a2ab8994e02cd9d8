import { createEnvironmentInjector, EnvironmentInjector, inject, InjectionToken } from '@angular/core';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { TextFileLoader } from './text-file-loader';

/** Translates the texts of receipts. The language of a receipt can differ from the language of the screens. */
export const CustomTranslateService = new InjectionToken<TranslateService>('customTranslator', {
  factory: () =>
    createEnvironmentInjector(
      provideTranslateService({ loader: provideTranslateLoader(TextFileLoader) }),
      inject(EnvironmentInjector),
    ).get(TranslateService),
});
