import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { filter, firstValueFrom, startWith } from 'rxjs';
import { OverlayService } from '../../components/overlays/overlay-service';
import { SurepayDeviceModels } from '../../core/app-constants';
import { isDefined } from '../../core/is-defined';
import { AlertService } from '../../core/messages/alert-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { isWebAddress } from '../../core/text/web-address';
import { WebPages } from '../../core/web-pages';
import { environment } from '../../environments/environment';
import { openAllNotifications } from '../../notifications/open-all-notifications';
import { Push, type PushData } from '../../platform/clouds/push';
import { Device } from '../../platform/device/device';
import { FirstPageService } from '../../sign-in/first-page-service';

/**
 * The data of a push notification. It comes from outside the app, so any field can be missing or have the wrong type.
 */
export interface PushNotificationData extends PushData {
  /** A notification with the type "message" or "session" is shown as an alert as soon as it arrives. */
  readonly type?: unknown;
  readonly title?: unknown;
  readonly summaryText?: unknown;
  /**
   * The link to an online meeting. It opens when the user taps "Join". Only notifications with the type "session" have
   * a link.
   */
  readonly url?: unknown;
  /** If this is set, a tap on the notification opens the list of all notifications. */
  readonly NotificationData?: unknown;
}

/**
 * Data from the remote configuration about the newest version of the app: its version codes, and the texts that tell
 * the user about it.
 */
export interface AppUpdateDetails {
  readonly versionCodeIos?: number | string;
  readonly versionCodeAndroid?: number | string;
  /** 1 if the user has to install the update before using the app again. */
  readonly isForceUpdate?: number | string;
  readonly updatetitleMajor_en?: string;
  readonly updatetitleMajor_ar?: string;
  readonly updateMsgMajor_en?: string;
  readonly updateMsgMajor_ar?: string;
  readonly updatetitleMinor_en?: string;
  readonly updatetitleMinor_ar?: string;
  readonly updateMsgMinor_en?: string;
  readonly updateMsgMinor_ar?: string;
}

interface UpdatePrompt {
  /** The user can postpone a minor update, but not a major one. */
  readonly type: 'major' | 'minor';
  readonly title: string;
  readonly summary: string;
}

/** Handles push notifications, and tells the user when a newer version of the app is available. */
@Service()
export class NotificationService {
  private readonly alerts = inject(AlertService);
  private readonly webPages = inject(WebPages);
  private readonly storage = inject(StorageService);
  /**
   * Translates a text. A text without a translation, such as one from the remote configuration, is returned unchanged.
   */
  private readonly text = injectText();
  private readonly device = inject(Device);
  private readonly push = inject(Push);
  private readonly router = inject(Router);
  private readonly firstPage = inject(FirstPageService);
  private readonly overlays = inject(OverlayService);

  initPushNotification(): void {
    this.push.onToken((token) => this.storage.setItem(LocalKey.FCMToken, token));
    this.push.onRegistrationError((error) =>
      console.error(`Error on registration: ${JSON.stringify(error)}`),
    );
    this.push.onReceived((data) => void this.show(data));
    this.push.onTapped((data) => void this.openTapped(data));
    void this.register();
  }

  async sessionAlert(data: PushNotificationData): Promise<void> {
    await this.alerts.showAlert({
      header: textOf(data.title),
      message: textOf(data.summaryText),
      buttons: [
        { text: this.text('Close'), role: 'cancel', id: 'cancel-button' },
        { text: this.text('Join'), id: 'join-session', handler: () => void this.join(data.url) },
      ],
    });
  }

  async checkAppUpdate(details: AppUpdateDetails): Promise<void> {
    const { versionCodeIos, versionCodeAndroid } = details;
    const storeVersion = this.device.platform === 'ios' ? versionCodeIos : versionCodeAndroid;
    const ownVersion = await this.device.versionCode().catch(() => undefined);
    if (!(Number(storeVersion) > Number(ownVersion))) return;

    const language = this.storage.getItem(LocalKey.language) === 'ar' ? 'ar' : 'en';
    const isMajor = Number(details.isForceUpdate) === 1;
    const size = isMajor ? 'Major' : 'Minor';
    await this.promptPosUpdate({
      type: isMajor ? 'major' : 'minor',
      title: details[`updatetitle${size}_${language}`] ?? '',
      summary: details[`updateMsg${size}_${language}`] ?? '',
    });
  }

  async promptPosUpdate({ type, title, summary }: UpdatePrompt): Promise<void> {
    const later = { text: this.text('Later'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' };
    await this.alerts.showAlert({
      header: this.text(title),
      message: this.text(summary),
      cssClass: 'velmo-alert-type-1',
      buttons: [
        ...(type === 'minor' ? [later] : []),
        {
          text: this.text('Update'),
          id: 'confirm-button',
          // Keep the prompt open, because the user may return from the app store without having installed the update.
          handler: () => {
            void this.update();
            return false;
          },
        },
      ],
    });
  }

  /**
   * Whether the device has the Google Play app store. Payment devices and the devices of some manufacturers don't have
   * it.
   */
  async hasPlaystore(): Promise<boolean> {
    const { model } = await this.device.info();
    if (SurepayDeviceModels.some((known) => known.model === model)) return false;
    return !(await this.device.isSunmi());
  }

  private async register(): Promise<void> {
    if (await this.push.requestPermission()) await this.push.register();
  }

  private async show(data: PushNotificationData): Promise<void> {
    if (data.type === 'session') await this.sessionAlert(data);
    if (data.type !== 'message') return;
    await this.alerts.showAlert({
      header: textOf(data.title),
      message: textOf(data.summaryText),
      buttons: [{ text: this.text('ok') }],
    });
  }

  /**
   * Handles a tap on a notification. A notification with the type "message" or "session" is shown as an alert. Other
   * notifications open the list of all notifications, as soon as a user is signed in.
   */
  private async openTapped(data: PushNotificationData): Promise<void> {
    if (data.type === 'message' || data.type === 'session') return this.show(data);
    if (!isDefined(data.NotificationData)) return;
    const opened = this.router.events.pipe(startWith(undefined));
    await firstValueFrom(opened.pipe(filter(() => this.firstPage.isUserPageOpen)));
    await openAllNotifications(this.overlays);
  }

  private async join(url: unknown): Promise<void> {
    if (isWebAddress(url)) await this.webPages.open(url);
    else console.warn('A push notification has an invalid URL, which was not opened:', url);
  }

  private async update(): Promise<void> {
    const { platform } = this.device;
    if (platform === 'ios') {
      await this.device.openInOtherApp(environment.appStoreUrl);
      return;
    }
    try {
      if (platform === 'android' && (await this.hasPlaystore())) {
        await this.device.openInOtherApp(environment.playStoreUrl);
      }
    } finally {
      this.device.exitApp();
    }
  }
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
