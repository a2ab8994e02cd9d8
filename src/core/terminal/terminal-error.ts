import type { NearpayErrorType } from '../../platform/device/soft-pos';
import { messageOf } from '../messages/message-of';

/**
 * Where the work with a terminal can fail: no terminal is stored, the back end refuses a token or
 * gives none, and the calls of the phone’s own terminal.
 */
export type TerminalStep = 'stored' | 'tokenRequest' | 'token' | 'init' | 'logout' | 'setup' | 'reconcile';

/** What may be told of an answer: the rest of it can hold the terminal’s token. */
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
    super(`The card terminal failed at "${step}": ${msg ?? error_type ?? 'no reason given'}`);
    this.answer = { status, msg, error_type };
  }
}

/** The terminal’s answer to a call. One that says no, or never comes, is a step that failed. */
export async function takeStep<Answer extends TerminalAnswer>(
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
