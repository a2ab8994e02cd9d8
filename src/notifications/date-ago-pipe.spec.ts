/*
 * Checks the limits between units in both languages, and that an existing pipe follows a change of
 * language.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import arabic from '../assets/i18n/ar.json';
import { DateAgoPipe } from './date-ago-pipe';

const [MINUTE, HOUR, DAY] = [60, 3_600, 86_400];

// Counts are rounded down: 13 days are 1 week, and 364 days are 12 months of 30 days, one day
// short of a year.
it.each([
  [28, 'Just now', 'الآن'],
  [29, '29 seconds ago', 'منذ 29 ثانية'],
  [MINUTE, '1 minute ago', 'منذ دقيقة'],
  [10 * MINUTE, '10 minutes ago', 'منذ 10 دقائق'],
  [2 * HOUR, '2 hours ago', 'منذ ساعتين'],
  [13 * DAY, '1 week ago', 'منذ اسبوع'],
  [364 * DAY, '12 months ago', 'منذ 12 شهر'],
])('after %i seconds, shows the age of a notification as "%s"', (seconds, inEnglish, inArabic) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService(), DateAgoPipe] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('ar', arabic);
  translate.use('en');
  const pipe = TestBed.inject(DateAgoPipe);
  // The pipe drops the extra 300 ms, so the result holds if the test takes under 700 ms.
  const time = new Date(Date.now() - seconds * 1000 - 300);
  expect(pipe.transform(time)).toBe(inEnglish);
  translate.use('ar');
  expect(pipe.transform(time)).toBe(inArabic);
});
