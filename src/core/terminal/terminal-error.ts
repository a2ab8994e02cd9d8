import type { NearpayErrorType } from '../../platform/device/soft-pos';
import { messageOf } from '../messages/message-of';

/**
 * Says at which step the app failed to use a card terminal. `stored` means that no terminal is assigned to the phone.
 * `tokenRequest` means that the back end has refused to send a token. `token` means that the back end's response
 * contained no token. The other steps are calls to the terminal software on the phone.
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
 * Returns whether the user has to choose another terminal. This is the case if no terminal is assigned to this phone,
 * or if the assigned terminal refuses the phone because another device is using it. If the terminal doesn't answer, for
 * example because there is no network, the user can try again later.
 */
export function needsOtherTerminal(error: unknown): boolean {
  if (!(error instanceof TerminalError)) return false;
  return error.step === 'stored' || (error.step === 'init' && error.answer.status === false);
}

/**
 * Waits for the terminal's answer to `call`. Throws a `TerminalError` with the name of the step if the call fails or
 * `isDone` returns a falsy value for the answer.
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
