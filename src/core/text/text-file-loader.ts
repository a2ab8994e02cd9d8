import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { type TranslationObject, TranslateLoader } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

/** Loads the translations of a language from the app's own files. The keys are the English texts. */
@Service()
export class TextFileLoader implements TranslateLoader {
  private readonly http = inject(HttpClient);

  getTranslation(language: string): Observable<TranslationObject> {
    return this.http.get<TranslationObject>(`/assets/i18n/${language}.json`);
  }
}
