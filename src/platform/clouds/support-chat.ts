import { inject } from '@angular/core';
import { Simulator } from '../simulator';

export interface SupportChatKeys {
  readonly appId: string;
  readonly apiKeyIOS: string;
  readonly apiKeyAndroid: string;
}

export abstract class SupportChat {
  abstract load(keys: SupportChatKeys): Promise<void>;
  abstract setUserHash(hmac: string): Promise<void>;
  abstract registerUser(user: { userId: string; email: string }): Promise<void>;
  abstract signOut(): Promise<void>;
  abstract openComposer(message: string): Promise<void>;
}

export class NativeSupportChat extends SupportChat {
  async load(keys: SupportChatKeys): Promise<void> {
    await (await this.sdk()).Intercom.loadWithKeys(keys);
  }

  async setUserHash(hmac: string): Promise<void> {
    await (await this.sdk()).Intercom.setUserHash({ hmac });
  }

  async registerUser(user: { userId: string; email: string }): Promise<void> {
    await (await this.sdk()).Intercom.registerIdentifiedUser(user);
  }

  async signOut(): Promise<void> {
    await (await this.sdk()).Intercom.logout();
  }

  async openComposer(message: string): Promise<void> {
    await (await this.sdk()).Intercom.displayMessageComposer({ message });
  }

  /**
   * Returns the whole module, because a promise can't resolve to the plugin itself. The plugin seems to have every
   * method, even `then`, so JavaScript would mistake the plugin for another promise and wait forever.
   */
  private sdk() {
    return import('@capacitor-community/intercom');
  }
}

/**
 * The support chat in desktop browsers. It can only start after a user has signed in, so `load` only stores the chat's
 * app ID.
 */
export class BrowserSupportChat extends SupportChat {
  private appId = '';
  private userHash = '';

  load({ appId }: SupportChatKeys): Promise<void> {
    this.appId = appId;
    return Promise.resolve();
  }

  setUserHash(hmac: string): Promise<void> {
    this.userHash = hmac;
    return Promise.resolve();
  }

  async registerUser({ userId, email }: { userId: string; email: string }): Promise<void> {
    const { Intercom } = await import('./intercom-messenger');
    Intercom({
      app_id: this.appId,
      user_hash: this.userHash,
      user_id: userId,
      email,
      hide_default_launcher: true,
    });
  }

  async signOut(): Promise<void> {
    (await import('./intercom-messenger')).shutdown();
  }

  async openComposer(message: string): Promise<void> {
    (await import('./intercom-messenger')).showNewMessage(message);
  }
}

/**
 * Simulates the support chat. `openComposer` shows a dialog with the user's e-mail address and the text of a new
 * message.
 */
export class LocalSupportChat extends SupportChat {
  private readonly simulator = inject(Simulator);
  private loaded = false;
  private email = '';

  load(keys: SupportChatKeys): Promise<void> {
    this.loaded = true;
    this.simulator.record('supportChat.load', { appId: keys.appId });
    return Promise.resolve();
  }

  setUserHash(): Promise<void> {
    this.simulator.record('supportChat.setUserHash');
    return Promise.resolve();
  }

  registerUser(user: { userId: string; email: string }): Promise<void> {
    this.email = user.email;
    this.simulator.record('supportChat.registerUser', user);
    return Promise.resolve();
  }

  signOut(): Promise<void> {
    this.email = '';
    this.simulator.record('supportChat.signOut');
    return Promise.resolve();
  }

  openComposer(message: string): Promise<void> {
    if (!this.loaded) return Promise.reject(new Error('The support chat has not been loaded.'));
    this.simulator.record('supportChat.openComposer', { message });
    const dialog = document.createElement('dialog');
    const text = document.createElement('textarea');
    const close = document.createElement('button');
    text.value = message;
    close.textContent = 'Close';
    close.onclick = () => dialog.remove();
    dialog.append(`Support chat of ${this.email || 'a visitor'}`, document.createElement('hr'), text, close);
    dialog.id = 'simulated-support-chat';
    document.body.append(dialog);
    dialog.showModal();
    return Promise.resolve();
  }
}
