import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { type TranslationObject, TranslateLoader } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

/**
 * Loads the translations for a language from a file that is built into the app. Most keys in this file are the English
 * texts themselves.
 */
@Service()
export class TextFileLoader implements TranslateLoader {
  private readonly http = inject(HttpClient);

  getTranslation(language: string): Observable<TranslationObject> {
    return this.http.get<TranslationObject>(`/assets/i18n/${language}.json`);
  }
}
