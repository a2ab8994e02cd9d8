/*
 * Checks that a `computed` built on `injectText` follows the language, with placeholders filled
 * in.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { injectText } from './inject-text';

it('updates the translated text in a `computed` when the language changes', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en', { Sold: 'Sold {{count}}' });
  translate.setTranslation('ar', { Sold: 'بيع {{count}}' });
  const text = TestBed.runInInjectionContext(injectText);
  // Created once and read under both languages. If it didn't depend on the language, the second
  // read would return the cached "Sold 2".
  const label = computed(() => text('Sold', { count: 2 }));
  translate.use('en');
  expect(label()).toBe('Sold 2');
  translate.use('ar');
  expect(label()).toBe('بيع 2');
});
