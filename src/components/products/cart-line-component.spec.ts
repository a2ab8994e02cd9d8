/*
 * Renders a cart line with two extras and compares the measured right edges of its amounts, so it
 * needs a real layout.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { CartLineComponent } from './cart-line-component';

it('the prices of extras are lined up in the same column as the total of the cart line', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const inputs = {
    name: 'Burger',
    quantity: 2,
    price: 25,
    total: 50,
    extras: [
      { name: 'Cheese', quantity: 2, amount: 6 },
      { name: 'Egg', quantity: 2, amount: 1234.5 },
    ],
  };
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  const line = TestBed.createComponent(CartLineComponent, { bindings });
  line.detectChanges();
  const host = line.nativeElement as HTMLElement;
  const end = host.querySelector('.total')?.getBoundingClientRect().right;
  // Edges less than one pixel apart count as aligned. If `.total` is missing, `NaN` makes every
  // comparison false, and the empty column fails the test.
  const column = [...host.querySelectorAll('app-amount')].filter(
    (amount) => Math.abs(amount.getBoundingClientRect().right - (end ?? NaN)) < 1,
  );
  // `parseFloat` stops at a comma, so "1,234.5" would become 1 if the separator stayed.
  expect(column.map(({ textContent }) => parseFloat(textContent.replace(',', '')))).toEqual([50, 6, 1234.5]);
});
