/*
 * Types into a bare input with the number directive and follows the value through `number` to the
 * handler of `change`.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { assert, expect, it } from 'vitest';
import { NumberInput } from './number-input';
import { quantityNotation } from './number-notation';

@Component({
  template: `<input [appNumberInput]="notation" [(number)]="typed" (change)="taken.set(typed())" />`,
  imports: [NumberInput],
})
class QuantityField {
  protected readonly notation = quantityNotation;
  readonly typed = signal<number | null>(20);
  readonly taken = signal<number | null>(20);
}

it('a number field fires a change event and formats the number when the user leaves it, or at once if a script sets the value', async () => {
  const fixture = TestBed.createComponent(QuantityField);
  const host = fixture.nativeElement as HTMLElement;
  document.body.append(host);
  fixture.detectChanges();
  const field = host.querySelector('input');
  assert(field);
  const { taken } = fixture.componentInstance;
  const write = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };

  field.focus();
  write('7');
  expect(taken()).toBe(20);
  // Browsers fire no `change` for text set by a script, so 7 arrives only because the directive
  // fires the event.
  field.blur();
  expect(taken()).toBe(7);
  field.value = '';
  // Without the focus, each key fires `change` at once, but formatting waits for the loop to end:
  // if "8." became "8" right away, the next keys would make "850".
  for (const key of '8.50') write(field.value + key);
  expect(taken()).toBe(8.5);
  await Promise.resolve();
  expect(field.value).toBe('8.5');
});
