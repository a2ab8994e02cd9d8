/*
 * Runs the screens' translator and the receipts' translator side by side and checks that each
 * keeps its own language and texts. Both load their files through `TextFileLoader`, whose requests
 * the test answers by hand.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { CustomTranslateService } from './custom-translate-service';
import { TextFileLoader } from './text-file-loader';

it('receipts can be in Arabic while the screens of the app are in English', () => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService({ loader: provideTranslateLoader(TextFileLoader) }),
    ],
  });
  const screens = TestBed.inject(TranslateService);
  const receipts = TestBed.inject(CustomTranslateService);
  const http = TestBed.inject(HttpTestingController);

  // `use` sends the request for the language file, so it has to come before the matching
  // `expectOne`.
  screens.use('en');
  http.expectOne('/assets/i18n/en.json').flush({ Total: 'Total due' });
  receipts.use('ar');
  http.expectOne('/assets/i18n/ar.json').flush({ Total: 'المجموع' });

  expect(receipts.instant('Total')).toBe('المجموع');
  expect(screens.instant('Total')).toBe('Total due');
  // The Arabic file has no such key, so the key itself is returned.
  expect(receipts.instant('Cashier')).toBe('Cashier');
});
