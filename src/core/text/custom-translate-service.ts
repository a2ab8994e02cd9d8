import { createEnvironmentInjector, EnvironmentInjector, inject, InjectionToken } from '@angular/core';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { TextFileLoader } from './text-file-loader';

/** Speaks the language of a receipt while the screens stay in the user's. */
export const CustomTranslateService = new InjectionToken<TranslateService>('customTranslator', {
  factory: () =>
    createEnvironmentInjector(
      provideTranslateService({ loader: provideTranslateLoader(TextFileLoader) }),
      inject(EnvironmentInjector),
    ).get(TranslateService),
});
