/*
 * Renders the field with fixed texts, sends key events to its hidden input and watches whether
 * `showPicker` is called. The calls on one shared spy are the only evidence of an opened picker.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { assert, expect, it, vi } from 'vitest';
import { DateFieldComponent } from './date-field-component';

it('in a date field, typing opens the date picker, but keys such as Tab don’t', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const texts = { label: 'Birth date', inputId: 'birth-date', value: '2024-03-05' };
  const bindings = Object.entries(texts).map(([name, text]) => inputBinding(name, () => text));
  const fixture = TestBed.createComponent(DateFieldComponent, { bindings });
  fixture.detectChanges();
  const field = (fixture.nativeElement as HTMLElement).querySelector('input');
  assert(field);
  // The mock replaces the browser's method, which throws unless a real user gesture precedes it.
  // Events dispatched by a script don't count as one.
  const showPicker = vi.spyOn(field, 'showPicker').mockReturnValue();

  const opensPicker = (key: string, ctrlKey = false) => {
    // Without this reset, every key after "5" would seem to open the picker.
    showPicker.mockClear();
    field.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey }));
    return showPicker.mock.calls.length > 0;
  };
  const keys = ['5', ' ', 'Enter', 'ArrowUp', 'Backspace', 'Tab', 'Shift', 'CapsLock', 'F5'];
  expect(keys.filter((key) => opensPicker(key))).toEqual(['5', ' ', 'Enter', 'ArrowUp', 'Backspace']);
  // "r" alone is one character and would open the picker, so this result depends on Ctrl.
  expect(opensPicker('r', true)).toBe(false);
});
