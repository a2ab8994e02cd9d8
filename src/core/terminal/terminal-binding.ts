import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service, signal } from '@angular/core';
import { environment } from '../../environments/environment';
import { SoftPos } from '../../platform/device/soft-pos';
import { ApiService, type Terminal } from '../back-end/api-service';
import { answerOf } from '../http/answer-of';
import { inBackground } from '../http/back-end-request';
import { refusalMessage } from '../http/refusal-message';
import { SessionEvents } from '../session/session-events';
import { PosSettingsService } from '../settings/pos-settings-service';
import { SecureStorageService } from '../storage/secure-storage-service';
import { LocalKey, SecureKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { connectedTerminal } from './connected-terminal';
import { needsOtherTerminal, runTerminalStep, TerminalError } from './terminal-error';

/**
 * Turns this phone into a card terminal, so that customers can hold their cards to the phone. For this, the phone needs
 * one of the merchant's terminal IDs from the back end. Each ID can be used on only one device at a time. `connect`,
 * `reconnect`, `disconnect` and `prepareTerminal` throw a `TerminalError` if they fail.
 */
@Service()
export class TerminalBinding {
  private readonly api = inject(ApiService);
  private readonly settings = inject(PosSettingsService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly softPos = inject(SoftPos);

  private readonly current = signal<'connected' | 'disconnected' | 'unknown'>('unknown');
  readonly state = this.current.asReadonly();
  private signIns = 0;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.signIns++;
      this.current.set('unknown');
    });
  }

  /**
   * Asks the back end whether this phone's card terminal is still connected, and updates `state`. If the back end can't
   * be reached, `state` stays as it is.
   */
  async check(): Promise<void> {
    const terminal = connectedTerminal(this.storage);
    if (!terminal) {
      this.current.set('disconnected');
      return;
    }
    try {
      const { terminals } = await answerOf(this.api.getTerminals(terminal.tid, inBackground()));
      if (!this.isStored(terminal.tid)) return;
      const [found] = terminals;
      if (found) this.store({ ...terminal, ...found });
      this.current.set(found?.is_connected ? 'connected' : 'disconnected');
    } catch (error) {
      console.warn('The app could not check whether the card terminal is still connected.', error);
    }
  }

  /** Assigns a card terminal to this phone. The terminal must not be in use on another device. */
  async connect(terminal: Terminal): Promise<void> {
    const { signIns } = this;
    const token = await this.prepareTerminal(terminal.tid);
    await this.logOut();
    await this.setUp({ token });
    if (signIns === this.signIns) this.keep(terminal);
    // Log out of the terminal if the user signed out of the app while the terminal was being connected. Otherwise, the
    // next user could take card payments for this merchant.
    else await this.logOut();
  }

  /**
   * Reconnects the card terminal that is assigned to this phone. If the terminal refuses the connection, another device
   * is using the terminal. This phone then forgets the terminal.
   */
  async reconnect(): Promise<void> {
    const terminal = connectedTerminal(this.storage);
    if (!terminal) throw new TerminalError('stored');
    const token = await this.tokenOf(terminal.tid);
    const isProd = environment.production;
    try {
      await this.initialise(token);
    } catch (error) {
      if (needsOtherTerminal(error)) {
        this.storage.removeItem(LocalKey.connectedTerminal);
        this.current.set('disconnected');
      }
      throw error;
    }
    await this.logOut();
    await this.setUp({ token, isProd });
    if (this.isStored(terminal.tid)) this.keep(terminal);
  }

  /** Frees the terminal for other devices. If this fails, the terminal stays assigned to this phone. */
  async disconnect(): Promise<void> {
    const terminal = connectedTerminal(this.storage);
    if (!terminal) return;
    await this.initialise(await this.tokenOf(terminal.tid));
    await this.logOut();
    await this.forget(terminal.tid);
  }

  /**
   * Makes this phone forget its card terminal, and frees the terminal for other devices. Freeing the terminal can fail,
   * for example without a network. The phone forgets the terminal even then. Call this method when the user signs out
   * or closes the register. The returned promise never rejects.
   */
  async release(): Promise<void> {
    const terminal = connectedTerminal(this.storage);
    if (!terminal) return;
    const token = await this.secureStorage.getItem(SecureKey.JwtToken);
    try {
      if (token) {
        await this.initialise(token);
        await this.logOut();
      }
    } catch (error) {
      console.warn(
        'The card terminal could not be disconnected. Other devices may be unable to use it.',
        error,
      );
    }
    await this.forget(terminal.tid);
  }

  /**
   * Initialises the terminal with a new token, and returns this token. Call this before the terminal takes a card
   * payment or reconciles its payments.
   */
  async prepareTerminal(tid: string): Promise<string> {
    const token = await this.requestToken(tid);
    await this.secureStorage.setItem(SecureKey.JwtToken, token);
    await this.initialise(token);
    return token;
  }

  private async tokenOf(tid: string): Promise<string> {
    return (await this.secureStorage.getItem(SecureKey.JwtToken)) ?? (await this.requestToken(tid));
  }

  private async requestToken(tid: string): Promise<string> {
    const answer = await answerOf(this.settings.getnearpayToken(tid)).catch((error: unknown) => {
      const status = error instanceof HttpErrorResponse ? error.status : undefined;
      throw new TerminalError('tokenRequest', { status, msg: refusalMessage(error) });
    });
    if (!answer.token) throw new TerminalError('token');
    return answer.token;
  }

  private async initialise(token: string): Promise<void> {
    const call = this.softPos.initNearpay({ token, isProd: environment.production });
    // `answerOf` sets a time limit. Without this limit, a customer could wait forever for a terminal that doesn't
    // answer.
    await runTerminalStep('init', answerOf(call), ({ status }) => status);
  }

  private async logOut(): Promise<void> {
    const call = this.softPos.logoutNearpay({ token: '' });
    await runTerminalStep('logout', answerOf(call), ({ status }) => status);
  }

  private async setUp(request: Parameters<SoftPos['setupNearpay']>[0]): Promise<void> {
    try {
      await runTerminalStep(
        'setup',
        this.softPos.setupNearpay(request),
        ({ isSetupComplete }) => isSetupComplete,
      );
    } catch (error) {
      const isUnchanged = error instanceof TerminalError && error.answer.error_type === 'InvalidStatus';
      if (!isUnchanged) this.current.set('disconnected');
      throw error;
    }
  }

  private keep(terminal: Partial<Terminal>): void {
    this.store({ ...terminal, is_connected: true });
    this.current.set('connected');
  }

  private store(terminal: Partial<Terminal>): void {
    this.storage.setItem(LocalKey.connectedTerminal, JSON.stringify(terminal));
  }

  /**
   * Deletes the stored link between this phone and the terminal `tid`. Does nothing if the phone is now linked to a
   * different terminal.
   */
  private async forget(tid: string): Promise<void> {
    if (!this.isStored(tid)) return;
    this.storage.removeItem(LocalKey.connectedTerminal);
    this.current.set('disconnected');
    await this.secureStorage.removeItem(SecureKey.JwtToken);
  }

  private isStored(tid: string): boolean {
    return connectedTerminal(this.storage)?.tid === tid;
  }
}
