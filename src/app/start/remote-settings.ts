import { inject, Service } from '@angular/core';
import { AnnouncementService } from '../../core/announcements/announcement-service';
import type { MarketingPopupEntry } from '../../core/announcements/marketing-popup-entry';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { IdentityTokenService } from '../../core/identity/identity-token-service';
import { MessageService } from '../../core/messages/message-service';
import { environment } from '../../environments/environment';
import { RemoteConfig } from '../../platform/clouds/remote-config';
import { type AppUpdateDetails, NotificationService } from '../notifications/notification-service';

const FETCH_INTERVAL_MS = 3_000;
const FETCH_LIMIT_MS = 5_000;
/** When the app starts, it waits at most this long for the remote configuration. */
const HEAD_START_MS = 1_000;

/**
 * Applies the remote configuration: settings that the app loads when it starts. They say which server checks the
 * passwords, which announcements to show, and which version of the app is the newest.
 */
@Service()
export class RemoteSettings {
  private readonly remoteConfig = inject(RemoteConfig);
  private readonly connection = inject(OnlineOfflineService);
  private readonly identity = inject(IdentityTokenService);
  private readonly announcements = inject(AnnouncementService);
  private readonly notifications = inject(NotificationService);
  private readonly messages = inject(MessageService);

  /**
   * Loads and applies the remote configuration. If loading takes longer than a second, the app starts in the meantime.
   * Only sign-ins wait for the configuration, because it says which server checks the passwords.
   */
  async load(): Promise<void> {
    if (!environment.production || !this.connection.isOnline) return;
    const applied = this.apply();
    this.identity.delaySignInsUntil(applied);
    await Promise.race([applied, new Promise((resolve) => setTimeout(resolve, HEAD_START_MS))]);
  }

  /** Loads and applies the remote configuration. If this fails, the app uses the values that it was built with. */
  private async apply(): Promise<void> {
    try {
      await answerOf(this.remoteConfig.fetchAndActivate(FETCH_INTERVAL_MS), FETCH_LIMIT_MS);
      for (const key of ['userPoolId', 'clientId'] as const) {
        environment[key] = this.remoteConfig.text(key) || environment[key];
      }
    } catch (error) {
      console.warn('The remote configuration could not be loaded. The app uses its built-in values.', error);
      return;
    }
    this.announcements.entries.next(this.record<MarketingPopupEntry[]>('marketingPopupMobile') ?? []);
    const update = this.record<AppUpdateDetails>('updateDetails');
    if (update) void this.notifications.checkAppUpdate(update);
  }

  /**
   * Reads a JSON value from the remote configuration. Returns `null` if the value is missing or can't be parsed. A
   * missing value is normal, so the user gets an error message only if the value can't be parsed.
   */
  private record<T>(key: string): T | null {
    const text = this.remoteConfig.text(key);
    if (text === '') return null;
    try {
      return JSON.parse(text) as T;
    } catch (error) {
      console.error(`The value "${key}" of the remote configuration can’t be parsed and is ignored.`, error);
      void this.messages.failure();
      return null;
    }
  }
}
