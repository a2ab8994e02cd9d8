/*
 * Pins down which text the user sees for an action, step and answer, and what goes into the report
 * to the support team. Both functions are pure, so the tests build a `TerminalError` directly and
 * need no Angular setup.
 */
import { expect, it } from 'vitest';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { type TerminalAnswer, TerminalError } from '../../core/terminal/terminal-error';
import { failureMessage, failureReport } from './terminal-failures';

/**
 * The cast allows a partial record. These three fields are the ones that the report texts read.
 */
const merchant = { id: 3, email: 'a@b.example', nearpayMerchantId: 'm-1' } as MerchantRecord;

// An expected `undefined` means that no message is shown. The two "init" rows for "reconnect"
// differ only in `status: false`, which is what makes `needsOtherTerminal` suppress the message.
it.each([
  ['connect', 'tokenRequest', { msg: 'Not yours.' }, 'Not yours.'],
  ['connect', 'tokenRequest', {}, 'Something Went Wrong'],
  ['connect', 'setup', { error_type: 'NotInstalled' }, 'You must need to install VelmoPay Plugin.'],
  ['reconnect', 'init', { status: false }, undefined],
  ['reconnect', 'init', {}, 'Something went wrong, Please try again later'],
  ['reconnect', 'setup', { error_type: 'InvalidStatus' }, undefined],
  ['disconnect', 'logout', {}, 'Something went wrong, Please try again later'],
  ['reconcile', 'stored', {}, 'Please connect terminal to reconcile'],
  [
    'reconcile',
    'reconcile',
    { error_type: 'NoDataFound' },
    'Reconciliation failed, Please try again. Error: NoDataFound',
  ],
] as const)(
  'tells the user what went wrong if the action "%s" fails at the step "%s"',
  (action, step, answer, text) => {
    expect(failureMessage(action, new TerminalError(step, answer))?.text).toBe(text);
  },
);

it('leaves the terminal’s secret token out of the error report to the support team', () => {
  const answer: TerminalAnswer & { token: string } = { status: false, msg: 'Busy', token: 'secret' };
  // `failureReport` serialises the whole answer of the error, so this holds only if the token is
  // gone before that point.
  expect(failureReport('connect', new TerminalError('logout', answer), merchant)).toBe(
    'logoutNearpay failure: {"status":false,"msg":"Busy"} MerchantId: m-1 Email: a@b.example Message: Busy',
  );
  const silent = new TerminalError('setup', { error_type: 'InvalidStatus' });
  expect(failureReport('connect', silent, merchant)).toBeUndefined();
});
