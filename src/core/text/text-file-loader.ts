import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { type TranslationObject, TranslateLoader } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

/** Reads a language's texts from the app's own files. The English text is the key. */
@Service()
export class TextFileLoader implements TranslateLoader {
  private readonly http = inject(HttpClient);

  getTranslation(language: string): Observable<TranslationObject> {
    return this.http.get<TranslationObject>(`/assets/i18n/${language}.json`);
  }
}
