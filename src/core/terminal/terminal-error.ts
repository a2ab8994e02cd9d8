import type { NearpayErrorType } from '../../platform/device/soft-pos';
import { messageOf } from '../messages/message-of';

/**
 * The steps at which the work with a terminal can fail. `stored` means that no terminal is stored. `tokenRequest` and
 * `token` mean that the back end has refused a token or sent none. The others are calls to the phone's own terminal.
 */
export type TerminalStep = 'stored' | 'tokenRequest' | 'token' | 'init' | 'logout' | 'setup' | 'reconcile';

/** The parts of a terminal's answer that can be shown and logged. The other parts may contain the terminal's token. */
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

/**
 * Waits for the terminal's answer to a call. Throws a `TerminalError` for this step if the call fails or `isDone`
 * rejects the answer.
 */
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
