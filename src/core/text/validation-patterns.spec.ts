/*
 * Runs sample values through the form patterns, each wrapped by `wholeValue` as in real use. A
 * table lists what has to pass and what has to fail for each pattern.
 */
import { describe, expect, it } from 'vitest';
import { ValidationPatterns, wholeValue } from './validation-patterns';

describe('validation patterns for form fields', () => {
  // `Partial` allows patterns without samples, and those aren't tested. Each failing password
  // breaks one rule: "Ab1]x" has only five characters, "abc12]" no capital, "ABC12]" no lower-case
  // letter, "Abcde]" no digit and "Abc123" no special character.
  const cases: Partial<Record<keyof typeof ValidationPatterns, { passes: string[]; fails: string[] }>> = {
    numberOnly: { passes: ['', '0049'], fails: ['4a', '4.5'] },
    vatNumber: { passes: ['300000000000003'], fails: ['3'.repeat(21), '3\n4'] },
    price: { passes: ['12', '12.5', '.5'], fails: ['12.', '-1', '1.2.3', '١٢'] },
    phoneNumber: {
      passes: ['512345678', '0512345678', '966512345678', '+966512345678', '00966512345678'],
      fails: ['0112345678', '51234567', '5123456789', '+96651234567a'],
    },
    acceptfourNumber: { passes: ['1234'], fails: ['123', '12345'] },
    email: {
      passes: ['a.b+c@shop.sa', 'till_1@mail.shop.store'],
      fails: ['a@shop', 'a b@shop.sa', '@shop.sa'],
    },
    url: { passes: ['https://shop.example.com/a?b=c', 'shop.sa'], fails: ['shop', 'https://shop .sa'] },
    password: { passes: ['Abc12]', 'aB3$efgh'], fails: ['Ab1]x', 'abc12]', 'ABC12]', 'Abcde]', 'Abc123'] },
  };

  it.each(Object.entries(cases))(
    'the pattern %s accepts only valid form values',
    (name, { passes, fails }) => {
      const pattern = wholeValue(ValidationPatterns[name as keyof typeof ValidationPatterns]);
      // Comparing the wrongly judged texts with an empty list makes a failure show them.
      expect(passes.filter((text) => !pattern.test(text))).toEqual([]);
      expect(fails.filter((text) => pattern.test(text))).toEqual([]);
    },
  );
});
