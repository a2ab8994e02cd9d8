/*
 * Types into a real amount field and checks the text on screen, the error message and the value
 * that reaches the parent. Change detection has to run after typing, since the limits and messages
 * come from signals that the template reads. No translations are loaded, so texts appear as their
 * English keys.
 */
import { inputBinding, signal, twoWayBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { assert, expect, it } from 'vitest';
import { AmountFieldComponent } from './amount-field-component';

it('while the user types, an amount field only reports amounts that are too high, not too low, as more digits may follow', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const limits = { label: 'Amount', min: 5, max: 2000 };
  const bindings = Object.entries(limits).map(([name, value]) => inputBinding(name, () => value));
  const fixture = TestBed.createComponent(AmountFieldComponent, { bindings });
  const host = fixture.nativeElement as HTMLElement;
  // Outside the document, `focus()` would do nothing and `getElementById` below wouldn't find the
  // message.
  document.body.append(host);
  fixture.detectChanges();
  const field = host.querySelector('input');
  assert(field);

  const messageAfter = (act: () => void) => {
    act();
    fixture.detectChanges();
    const message = document.getElementById(field.getAttribute('aria-describedby') ?? '')?.textContent;
    // On every call, `aria-invalid` has to agree with whether a message is shown.
    expect(field.ariaInvalid).toBe(String(!!message?.trim()));
    return message?.trim();
  };
  const type = (text: string) => {
    field.focus();
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };

  // 3 is below the minimum of 5, but that is reported only after the blur. 3,000 is reported at
  // once, since more digits can't bring it below 2,000.
  expect(messageAfter(() => type('3'))).toBe('');
  expect(messageAfter(() => field.blur())).toBe('No less than 5.00');
  expect(messageAfter(() => type('30'))).toBe('');
  expect(messageAfter(() => type('3,000'))).toBe('No more than 2,000.00');
  expect(fixture.componentInstance.valid()).toBe(false);
});

it('rounds an amount that a customer pays to halalas, and shows the rounded amount once the user leaves the field', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const amount = signal<number | null>(null);
  const inputs = Object.entries({ label: 'Cash', isPaid: true });
  const bindings = [
    ...inputs.map(([name, value]) => inputBinding(name, () => value)),
    twoWayBinding('value', amount),
  ];
  const fixture = TestBed.createComponent(AmountFieldComponent, { bindings });
  document.body.append(fixture.nativeElement as HTMLElement);
  fixture.detectChanges();
  const field = (fixture.nativeElement as HTMLElement).querySelector('input');
  assert(field);
  field.focus();
  field.value = '12.345';
  field.dispatchEvent(new Event('input'));
  fixture.detectChanges();
  // Reading "12.345" already gives 12.35, which equals the model, so the text stays as typed until
  // the blur.
  expect([field.value, amount()]).toEqual(['12.345', 12.35]);
  field.blur();
  expect(field.value).toBe('12.35');
});
