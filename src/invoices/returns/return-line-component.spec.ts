/*
 * Tests how the quantity fields of a return row behave while the cashier types and after leaving
 * the field. A helper renders the row and feeds its outputs back into a signal with the real
 * choice functions, so the tests cover the whole loop from keystroke to choice to displayed
 * number. Each test compares two things that may differ on purpose: the quantity that counts for
 * the refund and the text in the field.
 */
import { inputBinding, outputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { assert, expect, it, vi } from 'vitest';
import { MessageService } from '../../core/messages/message-service';
import type { ReturnLine } from './lines/return-line';
import type { ReturnedTrack } from './refund/returned-units';
import { changeLine, chooseTrack, chosenLine, nothingChosen } from './return-choice';
import { ReturnLineComponent } from './return-line-component';

/**
 * An untracked line of which all 3 units can still be returned, so 3 is the highest quantity
 * accepted in the tests.
 */
const mugs: ReturnLine = {
  id: 1,
  sno: 1,
  sku: '2014',
  name: 'Mug',
  soldQuantity: 3,
  maxToReturn: 3,
  returned: false,
  hide: false,
  extras: [],
  tracksPerUnit: 1,
  weightUnit: '',
  tracks: [],
  isDigital: false,
};

/** Shows the row of a line on a page. The returned functions type into the row's last quantity field and leave it. */
async function showRow(line: ReturnLine, clampsQuantity = false) {
  // Returns a promise like an asynchronous message would, and lets the tests count the messages.
  const error = vi.fn(() => Promise.resolve());
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: MessageService, useValue: { error } }],
  });
  // Plays the part of the page: the outputs below change it, and `chosen` derives the row's input
  // from it again.
  const choice = signal(nothingChosen);
  const chosen = () => chosenLine(choice(), line);
  const fixture = TestBed.createComponent(ReturnLineComponent, {
    bindings: [
      inputBinding('line', () => line),
      inputBinding('chosen', chosen),
      inputBinding('amount', () => 0),
      inputBinding('unitPrice', () => 0),
      inputBinding('expanded', () => true),
      inputBinding('clampsQuantity', () => clampsQuantity),
      outputBinding<number>('quantityChange', (quantity) =>
        choice.update((before) => changeLine(before, line, { quantity })),
      ),
      outputBinding<ReturnedTrack>('trackChange', ({ trackNo, quantity }) =>
        choice.update((before) => chooseTrack(before, line, trackNo, quantity)),
      ),
    ],
  });
  const host = fixture.nativeElement as HTMLElement;
  // An element can only get and lose focus while it is in the document, so without this `focus()`
  // and `blur()` would do nothing.
  document.body.append(host);
  await fixture.whenStable();
  // The last field is the one under test. When the line has a batch, that is the batch's own
  // field.
  const field = [...host.querySelectorAll<HTMLInputElement>('.quantity input')].at(-1);
  assert(field);
  const type = async (text: string) => {
    field.focus();
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
  };
  // The typed text is only dropped after the next rendering, so the test has to wait before it
  // reads the field again.
  const leave = async () => {
    field.blur();
    await fixture.whenStable();
  };
  return { field, type, leave, chosen, error };
}

// The limit is 3. Typing 5 is refused, so 0 units are returned and one message appears on leaving.
// With clamping, 5 becomes min(5, 3) = 3 without a message. An empty field counts as 0, and "1."
// already counts as 1 although the text is unfinished.
it.each([
  { typed: '2', returned: 2, left: '2', messages: 0 },
  { typed: '1.', returned: 1, left: '1', messages: 0 },
  { typed: '', returned: 0, left: '0', messages: 0 },
  { typed: '5', returned: 0, left: '0', messages: 1 },
  { typed: '5', clampsQuantity: true, returned: 3, left: '3', messages: 0 },
])(
  'while the cashier types "$typed", $returned of 3 mugs are returned, and afterwards the field shows $left',
  async ({ typed, clampsQuantity, returned, left, messages }) => {
    const { field, type, leave, chosen, error } = await showRow(mugs, clampsQuantity);
    await type(typed);
    // While typing, the field must keep the exact text, even if the quantity that counts is
    // already a different one.
    expect([chosen().quantity, field.value]).toEqual([returned, typed]);
    await leave();
    expect([chosen().quantity, field.value]).toEqual([returned, left]);
    expect(error).toHaveBeenCalledTimes(messages);
  },
);

it('a batch is returned as soon as its quantity is typed, even if this is the suggested quantity', async () => {
  const batch = { trackNo: 'Y-1', maxToReturn: 3, returned: false };
  const { field, type, leave, chosen } = await showRow({ ...mugs, trackType: 'batch', tracks: [batch] });
  // Nothing is chosen yet, but the field suggests 3, because a batch that isn't chosen shows its
  // `maxToReturn`.
  expect([chosen().tracks, field.value]).toEqual([[], '3']);
  // The number equals the suggestion, so this fails if the row reports only changed numbers.
  await type('3');
  expect(chosen().tracks).toEqual([{ trackNo: 'Y-1', quantity: 3 }]);
  // An empty field counts as 0, which removes the batch from the choice. The suggestion must not
  // come back while the field still has focus.
  await type('');
  expect([chosen().tracks, field.value]).toEqual([[], '']);
  await leave();
  expect([chosen().tracks, field.value]).toEqual([[], '3']);
});
