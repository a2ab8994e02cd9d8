import type { NearpayErrorType } from '../../platform/device/soft-pos';
import { messageOf } from '../messages/message-of';

/**
 * The step at which a card terminal failed. `stored`: the phone has no terminal. `tokenRequest`: the back end sent an
 * error or no answer. `token`: the answer contained no token.
 */
export type TerminalStep = 'stored' | 'tokenRequest' | 'token' | 'init' | 'logout' | 'setup' | 'reconcile';

/**
 * The fields of a terminal's answer that may be shown and logged. The answer can have other fields with secrets, such
 * as the terminal's token.
 */
export interface TerminalAnswer {
  readonly status?: boolean | number;
  readonly msg?: string;
  readonly error_type?: NearpayErrorType;
}

export class TerminalError extends Error {
  override readonly name = 'TerminalError';
  readonly answer: TerminalAnswer;

  constructor(
    readonly step: TerminalStep,
    { status, msg, error_type }: TerminalAnswer = {},
  ) {
    super(`The card terminal failed in the step "${step}": ${msg ?? error_type ?? 'no reason given'}`);
    this.answer = { status, msg, error_type };
  }
}

/**
 * Returns whether the user has to choose another terminal, for example because another device is using the current one.
 */
export function needsOtherTerminal(error: unknown): boolean {
  if (!(error instanceof TerminalError)) return false;
  return error.step === 'stored' || (error.step === 'init' && error.answer.status === false);
}

/** Waits for the terminal's answer. Throws a `TerminalError` if the call fails or `isDone` returns a falsy value. */
export async function runTerminalStep<Answer extends TerminalAnswer>(
  step: TerminalStep,
  call: Promise<Answer>,
  isDone: (answer: Answer) => unknown,
): Promise<Answer> {
  const answer = await call.catch((error: unknown) => {
    throw new TerminalError(step, { msg: messageOf(error) });
  });
  if (!isDone(answer)) throw new TerminalError(step, answer);
  return answer;
}
