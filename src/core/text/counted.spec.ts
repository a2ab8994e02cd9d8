/*
 * Checks the wording of counted nouns twice: first the bare plural rule, then the full text that
 * `injectCounted` builds from that rule and the translations.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { injectCounted, takesPlural } from './counted';

it('chooses the singular or the plural after a number by the rules of Arabic and English', () => {
  // For Arabic only the last two digits count: 103 % 100 is 3, so plural, while 102 gives 2 and
  // 111 gives 11, both singular.
  const counts = [1, 2, 3, 10, 11, 100, 102, 103, 110, 111];
  expect(counts.filter((count) => takesPlural(count, 'ar'))).toEqual([3, 10, 103, 110]);
  expect([0.5, 1, 1.5, 2].filter((count) => takesPlural(count, 'en'))).toEqual([1.5, 2]);
});

it('in Arabic, “two products” is a single word without a number', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('ar', { product: 'منتج', products: 'منتجات', '2 products': 'منتجان' });
  const counted = TestBed.runInInjectionContext(injectCounted);
  const texts = () => [1, 2, 3].map((count) => counted(count, 'product', 'products'));

  translate.use('ar');
  expect(texts()).toEqual(['1 منتج', 'منتجان', '3 منتجات']);
  // English has no translations here, so `instant` returns the keys themselves.
  translate.use('en');
  expect(texts()).toEqual(['1 product', '2 products', '3 products']);
});
