import { inject } from '@angular/core';
import { Subject } from 'rxjs';
import { Simulator } from '../simulator';
import { askLocalCloud } from './local-cloud';
import { LocalCloudEvents } from './local-cloud-events';

export type PushData = Readonly<Record<string, unknown>>;

export abstract class Push {
  /** Asks the user for permission. Returns whether the device may receive push notifications. */
  abstract requestPermission(): Promise<boolean>;
  /** Registers the device for push notifications. The device's token is then passed to the listener of `onToken`. */
  abstract register(): Promise<void>;
  abstract onToken(listener: (token: string) => void): void;
  abstract onRegistrationError(listener: (error: unknown) => void): void;
  /**
   * Calls the listener when a push notification arrives while the app is in the foreground. At other times, the device
   * shows the notification itself.
   */
  abstract onReceived(listener: (data: PushData) => void): void;
  abstract onTapped(listener: (data: PushData) => void): void;
}

export class CapacitorPush extends Push {
  async requestPermission(): Promise<boolean> {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    return (await PushNotifications.requestPermissions()).receive === 'granted';
  }

  async register(): Promise<void> {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await PushNotifications.register();
  }

  onToken(listener: (token: string) => void): void {
    void import('@capacitor/push-notifications').then(({ PushNotifications }) =>
      PushNotifications.addListener('registration', ({ value }) => listener(value)),
    );
  }

  onRegistrationError(listener: (error: unknown) => void): void {
    void import('@capacitor/push-notifications').then(({ PushNotifications }) =>
      PushNotifications.addListener('registrationError', ({ error }) => listener(error)),
    );
  }

  onReceived(listener: (data: PushData) => void): void {
    void import('@capacitor/push-notifications').then(({ PushNotifications }) =>
      PushNotifications.addListener('pushNotificationReceived', ({ data }) => listener(dataOf(data))),
    );
  }

  onTapped(listener: (data: PushData) => void): void {
    void import('@capacitor/push-notifications').then(({ PushNotifications }) =>
      PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
        listener(dataOf(notification.data)),
      ),
    );
  }
}

function dataOf(data: unknown): PushData {
  return (data ?? {}) as PushData;
}

interface SentPush {
  readonly n: number;
  readonly data: PushData;
}

const localTokenKey = 'localPushToken';

/** Simulates push notifications for development and tests. The back end on the developer's computer sends them. */
export class LocalPush extends Push {
  private readonly simulator = inject(Simulator);
  private readonly events = inject(LocalCloudEvents);
  private readonly token = new Subject<string>();
  private readonly registrationError = new Subject<unknown>();
  private stopReceiving?: () => void;
  private lastSeen = 0;

  requestPermission(): Promise<boolean> {
    return Promise.resolve(this.simulator.state.pushAllowed);
  }

  async register(): Promise<void> {
    try {
      const earlier = await askLocalCloud<readonly SentPush[]>('push?after=0');
      this.lastSeen = earlier.at(-1)?.n ?? 0;
    } catch (error) {
      this.registrationError.next(error);
      return;
    }
    this.stopReceiving?.();
    this.stopReceiving = this.events.on('push', () => void this.receive());
    const token = localStorage.getItem(localTokenKey) ?? `local-${crypto.randomUUID()}`;
    localStorage.setItem(localTokenKey, token);
    this.token.next(token);
  }

  onToken(listener: (token: string) => void): void {
    this.token.subscribe(listener);
  }

  onRegistrationError(listener: (error: unknown) => void): void {
    this.registrationError.subscribe(listener);
  }

  onReceived(listener: (data: PushData) => void): void {
    this.simulator.pushReceived.subscribe(listener);
  }

  onTapped(listener: (data: PushData) => void): void {
    this.simulator.pushTapped.subscribe(listener);
  }

  private async receive(): Promise<void> {
    const sent = await askLocalCloud<readonly SentPush[]>(`push?after=${this.lastSeen}`);
    // Two requests that run at the same time can return the same push notifications. Pass each notification to the
    // simulator only once.
    const unseen = sent.filter(({ n }) => n > this.lastSeen);
    this.lastSeen = unseen.at(-1)?.n ?? this.lastSeen;
    for (const { data } of unseen) this.simulator.receivePush(data);
  }
}
