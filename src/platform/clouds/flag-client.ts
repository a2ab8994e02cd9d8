import { inject } from '@angular/core';
import type { LDClient } from 'launchdarkly-js-client-sdk';
import { askLocalCloud } from './local-cloud';
import { LocalCloudEvents } from './local-cloud-events';

export interface FlagUser {
  readonly key: string;
  readonly anonymous: boolean;
  readonly email?: string;
  readonly custom?: { readonly clientSchemaName: string };
}

/** The client of the feature-flag service. It keeps the flags of one user at a time. */
export abstract class FlagClient {
  /**
   * Starts the client with the flags that were stored when the app last ran. The client gets no live updates until
   * `setStreaming(true)` is called.
   */
  abstract start(clientSideId: string, user: FlagUser): void;
  /** Resolves when the flag service has answered for the first time. Rejects if the service can't be reached. */
  abstract whenReady(): Promise<void>;
  abstract setStreaming(on: boolean): void;
  /** Switches to the flags of another user. */
  abstract identify(user: FlagUser): Promise<void>;
  abstract value(flag: string, defaultValue: boolean): boolean;
  abstract onChange(flag: string, listener: (value: boolean) => void): () => void;
}

type Flags = Readonly<Record<string, boolean>>;

/** The key under which local storage keeps the last known flags of a signed-in user. */
export const FLAGS_KEY = 'featureFlags';

/**
 * The last known feature flags of one user. They are also kept in local storage, so that the app can use them at its
 * next start until the flag service answers.
 */
class KnownFlags {
  private userKey = '';
  private flags: Flags = {};
  private readonly listeners = new Map<string, Set<(value: boolean) => void>>();

  get all(): Flags {
    return this.flags;
  }

  switchTo({ key }: FlagUser): void {
    this.userKey = key;
    const cached = cachedFlags();
    this.replace(cached?.user === key ? cached.flags : {});
  }

  /**
   * Stores the flags that the service has returned for a user. Ignores them if another user has signed in since the
   * flags were requested.
   */
  store({ key, anonymous }: FlagUser, flags: Flags): void {
    if (key !== this.userKey) return;
    this.replace(flags);
    if (anonymous) return;
    try {
      localStorage.setItem(FLAGS_KEY, JSON.stringify({ user: key, flags }));
    } catch (error) {
      console.error('The feature flags could not be stored for the next start of the app.', error);
    }
  }

  onChange(flag: string, listener: (value: boolean) => void): () => void {
    const listeners = this.listeners.get(flag) ?? new Set();
    this.listeners.set(flag, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  private replace(flags: Flags): void {
    const before = this.flags;
    this.flags = flags;
    for (const [flag, listeners] of this.listeners) {
      const value = flags[flag] ?? false;
      if (value !== (before[flag] ?? false)) listeners.forEach((tell) => tell(value));
    }
  }
}

/**
 * Returns the flags in local storage, or `null` if there are none. Also returns `null` if the stored string isn't valid
 * JSON, because the app can use the default values until the flag service answers.
 */
function cachedFlags(): { user: string; flags: Flags } | null {
  try {
    return JSON.parse(localStorage.getItem(FLAGS_KEY) ?? 'null') as { user: string; flags: Flags } | null;
  } catch {
    return null;
  }
}

export class LaunchDarklyFlagClient extends FlagClient {
  private readonly known = new KnownFlags();
  private client?: Promise<LDClient>;
  private reporter?: LDClient;

  start(clientSideId: string, user: FlagUser): void {
    this.known.switchTo(user);
    this.client = import('launchdarkly-js-client-sdk').then(({ initialize }) => {
      const client = initialize(clientSideId, { ...user }, { streaming: false });
      client.on('change', () => this.storeFlagsOf(client));
      return client;
    });
  }

  async whenReady(): Promise<void> {
    const client = await this.started();
    await client.waitForInitialization();
    this.reporter = client;
    this.storeFlagsOf(client);
  }

  setStreaming(on: boolean): void {
    void this.started().then((client) => client.setStreaming(on));
  }

  async identify(user: FlagUser): Promise<void> {
    this.known.switchTo(user);
    const client = await this.started();
    await client.identify({ ...user });
    this.storeFlagsOf(client);
  }

  value(flag: string, defaultValue: boolean): boolean {
    // Ask the client library of the feature flag service for the flag, but ignore the result. The library reports this
    // call to the service, where the developers can see that the flag is still in use.
    this.reporter?.variation(flag, defaultValue);
    return this.known.all[flag] ?? defaultValue;
  }

  onChange(flag: string, listener: (value: boolean) => void): () => void {
    return this.known.onChange(flag, listener);
  }

  private started(): Promise<LDClient> {
    return this.client ?? Promise.reject(new Error('The feature flag client has not been started.'));
  }

  private storeFlagsOf(client: LDClient): void {
    const flags = Object.entries(client.allFlags()).filter(([, value]) => typeof value === 'boolean');
    // After another user has signed in, the client keeps the flags of the previous user until it has loaded the new
    // ones. `getContext` returns the user to whom the flags belong, so that `store` can ignore the flags of the
    // previous user.
    this.known.store(client.getContext() as FlagUser, Object.fromEntries(flags));
  }
}

export class LocalFlagClient extends FlagClient {
  private readonly events = inject(LocalCloudEvents);
  private readonly known = new KnownFlags();
  private user?: FlagUser;
  private firstAnswer?: Promise<void>;
  private stopStreaming?: () => void;

  start(_clientSideId: string, user: FlagUser): void {
    this.user = user;
    this.known.switchTo(user);
  }

  whenReady(): Promise<void> {
    return (this.firstAnswer ??= this.ask());
  }

  setStreaming(on: boolean): void {
    this.stopStreaming?.();
    const askAgain = () =>
      void this.ask().catch((error: unknown) => console.warn('Feature flags could not be reloaded.', error));
    this.stopStreaming = on ? this.events.on('flags', askAgain) : undefined;
  }

  async identify(user: FlagUser): Promise<void> {
    this.user = user;
    this.known.switchTo(user);
    await this.ask();
  }

  value(flag: string, defaultValue: boolean): boolean {
    return this.known.all[flag] ?? defaultValue;
  }

  onChange(flag: string, listener: (value: boolean) => void): () => void {
    return this.known.onChange(flag, listener);
  }

  private async ask(): Promise<void> {
    const { user } = this;
    if (!user) throw new Error('The feature flag client has not been started.');
    this.known.store(user, await askLocalCloud<Flags>(`flags?key=${encodeURIComponent(user.key)}`));
  }
}
