/*
 * Renders the footer with different sets of inputs and reduces its buttons to short strings, which
 * hold both the text and the disabled state, to compare them with the expected list.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { SummaryPayFooterComponent } from './summary-pay-footer-component';

/** Returns the texts of the buttons. The texts of disabled buttons are in parentheses. */
function buttonsOf(inputs: Record<string, unknown>): string[] {
  // No translations are provided, so labels such as "Pay" appear as their keys.
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  // Inputs that a case leaves out keep their defaults. A missing `productLength` is then
  // undefined, not 0, so it doesn't count as empty.
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  const footer = TestBed.createComponent(SummaryPayFooterComponent, { bindings });
  footer.detectChanges();
  const host = footer.nativeElement as HTMLElement;
  return [...host.querySelectorAll('ion-button')].map((button) => {
    // Collapses the line breaks and indentation that come from the markup.
    const text = button.textContent.replace(/\s+/g, ' ').trim();
    return button.disabled ? `(${text})` : text;
  });
}

const sale = { showSummaryButton: true, showPayButton: true };
const choice = { showSummaryButton: true, showAddOrderButton: true };

// The total '1234.567' is a string, so this case covers both the conversion to a number and the
// rounding to 1,234.57.
it.each([
  [{ ...sale, productLength: 0, total: 0 }, ['(Summary)', '(Pay)']],
  [{ ...sale, productLength: 1, total: 12 }, ['1 Item - 12.00 SAR', 'Pay']],
  [{ ...sale, productLength: 3, total: '1234.567' }, ['3 itm_s - 1,234.57 SAR', 'Pay']],
  [{ ...sale, productLength: 0.5, total: 12, disablePayButton: true }, ['0.5 Item - 12.00 SAR', '(Pay)']],
  [{ ...sale, productLength: 1.5, total: 1, disableSummaryButton: true }, ['(1.5 itm_s - 1.00 SAR)', 'Pay']],
  [{ ...choice, productLength: 0, addCartDisableFlag: true }, ['(Item Summary)', '(Add to Order)']],
  [{ showAddOrderButton: true }, ['Add to Order']],
  [{ ...sale, productLength: 3, total: 5, isSerial: true }, []],
])(
  'the bar with the inputs %j has the buttons %j (disabled buttons are in parentheses)',
  (inputs, buttons) => {
    expect(buttonsOf(inputs)).toEqual(buttons);
  },
);
