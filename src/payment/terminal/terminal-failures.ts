/*
 * Turns a `TerminalError` into two independent texts, one for the user and one for the support
 * team. Both are chosen by the action that was running and the step at which it failed, and both
 * can be `undefined`, which means that nothing is shown or sent. `TerminalFailureService.tell`
 * asks for the report first and then for the message, so a failure can be reported without being
 * shown.
 */
import type { MerchantRecord } from '../../core/session/merchant-record';
import {
  needsOtherTerminal,
  type TerminalError,
  type TerminalStep,
} from '../../core/terminal/terminal-error';

/**
 * `general` and `reports` need an entry for each action, so adding one here doesn't compile until
 * both tables have it.
 */
export type TerminalAction = 'connect' | 'reconnect' | 'disconnect' | 'reconcile';

interface FailureMessage {
  /** A translation key, or a text from the back end. */
  readonly text: string;
  /**
   * Selects an error message instead of a warning. Leaving it out gives a warning.
   */
  readonly isError?: boolean;
}

const tryLater = 'Something went wrong, Please try again later';
/**
 * These texts are also translation keys, so changing the wording here changes which translation is
 * looked up.
 */
const general: Readonly<Record<TerminalAction, string>> = {
  connect: 'Something went wrong, Try again later',
  reconnect: tryLater,
  disconnect: tryLater,
  reconcile: 'Something went wrong, Try again later',
};

const reconcileFailures: Readonly<Record<string, string>> = {
  AuthenticationFailed: 'Reconciliation failed, Please try again. Error: Authentication Failed',
  InvalidStatus: 'Reconciliation failed, Please try again. Error: Invalid Status',
  NoDataFound: 'Reconciliation failed, Please try again. Error: NoDataFound',
};

/**
 * Returns the message for the user. Returns `undefined` if the terminal has already shown the problem itself, or if the
 * user is asked to choose another terminal instead.
 */
export function failureMessage(action: TerminalAction, error: TerminalError): FailureMessage | undefined {
  // This has to come before the switch. Otherwise an "init" failure would reach the default case
  // and show a general message on top of the page's alert to choose another terminal.
  if (action === 'reconnect' && needsOtherTerminal(error)) return undefined;
  const { step, answer } = error;
  const type = answer.error_type ?? '';
  switch (step) {
    case 'stored':
      return { text: action === 'reconcile' ? 'Please connect terminal to reconcile' : general[action] };
    case 'tokenRequest':
      return { text: answer.msg ?? 'Something Went Wrong' };
    case 'reconcile':
      // An error type that isn't in the table, or is missing, gets the sentence without a cause.
      return { text: reconcileFailures[type] ?? 'Reconciliation failed, Please try again.' };
    case 'setup':
      return setupFailure(action, type);
    default:
      return { text: general[action] };
  }
}

function setupFailure(action: TerminalAction, type: string): FailureMessage | undefined {
  // `failureReport` leaves out the same combination of step and type, so this failure is neither
  // shown nor reported.
  if (type === 'InvalidStatus') return undefined;
  if (type === 'AuthenticationFailed') return { text: 'Authentication Failed', isError: true };
  if (type !== 'NotInstalled') return { text: tryLater };
  const text =
    action === 'connect'
      ? 'You must need to install VelmoPay Plugin.'
      : 'You must need to install supported app to use nearPay';
  return { text, isError: true };
}

/**
 * The end of a report, which names the merchant. Each tail starts with a space because the parts
 * are joined without a separator.
 */
type Tail = (merchant: MerchantRecord) => string;
const account: Tail = ({ email, nearpayMerchantId, id }) =>
  ` Account: ${email} NearPayMerchnatId: ${nearpayMerchantId} MerchantId: ${id}`;
/**
 * "MerchantId" is `nearpayMerchantId` here but `id` in `account`. With ID 3 and
 * `nearpayMerchantId` "m-1", this prints "MerchantId: m-1" and `account` prints "MerchantId: 3".
 */
const merchantOf: Tail = ({ email, nearpayMerchantId }) =>
  ` MerchantId: ${nearpayMerchantId} Email: ${email}`;

type Reports = Readonly<Partial<Record<TerminalStep, readonly [start: string, tail: Tail]>>>;
const setupReport = 'setupNearpay Setup Complete false response: ';
/**
 * A step without an entry isn't reported. That holds for all failures of "disconnect", and for
 * "setup" during "reconcile".
 */
const reports: Readonly<Record<TerminalAction, Reports>> = {
  connect: {
    token: ['getnearpayToken empty response: ', account],
    tokenRequest: ['getnearpayToken error response: ', account],
    init: ['initNearpay response false: ', account],
    logout: ['logoutNearpay failure: ', merchantOf],
    setup: [setupReport, merchantOf],
  },
  reconnect: {
    init: ['initNearpay status false response: ', account],
    logout: ['logoutNearpay status false response: ', account],
    setup: [setupReport, account],
  },
  disconnect: {},
  reconcile: {
    stored: ['reconcile not connect with terminal Id : ', account],
    token: ['reconcile getnearpayToken failure: ', account],
    tokenRequest: ['reconcile getnearpayToken failure: ', account],
    init: ['reconcile initNearpay failure: ', account],
    reconcile: ['reconcile reconciliation failure: ', merchantOf],
  },
};

/** Returns the report for the support team, or `undefined` if the support team can't help with this error. */
export function failureReport(
  action: TerminalAction,
  { step, answer }: TerminalError,
  merchant: MerchantRecord,
): string | undefined {
  const report = reports[action][step];
  if (!report || (step === 'setup' && answer.error_type === 'InvalidStatus')) return undefined;
  const [start, tail] = report;
  const message = step === 'logout' || step === 'setup' ? ` Message: ${answer.msg}` : '';
  const type = step === 'setup' || step === 'reconcile' ? ` ErrorType: ${answer.error_type}` : '';
  // Everything in the answer goes into the report, so it must not hold secrets. A "reconcile"
  // failure of type "NoDataFound" ends in " ErrorType: NoDataFound", while a "setup" failure gets
  // the message and then the type.
  return start + JSON.stringify(answer) + tail(merchant) + message + type;
}
