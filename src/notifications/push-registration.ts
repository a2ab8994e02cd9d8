import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../core/http/back-end-request';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { Device } from '../platform/device/device';

/** Says which device receives a user's push notifications, and in which language. */
export interface FcmTokenRegistration {
  readonly merchantId: number | '';
  readonly fcmToken: string | null;
  readonly language: string | null;
}

/** Tells the back end which user's push notifications this device should receive. */
@Service()
export class PushRegistration {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(StorageService);
  private readonly device = inject(Device);

  /**
   * Registers this device for the user's push notifications. Call this method when the user signs in or changes the
   * language.
   */
  renew(user: MerchantRecord | null): void {
    if (this.device.isDesktop) return;
    this.add(user?.id)?.subscribe({
      error: (error: unknown) =>
        console.warn('This device could not be registered for push notifications.', error),
    });
  }

  /**
   * Stops push notifications to this device when the user signs out. Call this method before the access token is
   * deleted, because the request needs the token.
   */
  end(user: MerchantRecord | null): void {
    if (this.device.isDesktop) return;
    this.remove({ merchantId: user?.id ?? '', ...this.known() }).subscribe({
      error: (error: unknown) =>
        console.warn('This device could not be unregistered from push notifications.', error),
    });
  }

  /**
   * Returns the request that registers this device for push notifications, or `undefined` if the merchant, the device's
   * push token or the language is unknown.
   */
  add(merchantId: number | undefined): Observable<unknown> | undefined {
    const { fcmToken, language } = this.known();
    if (!merchantId || !fcmToken || !language) return undefined;
    const body: FcmTokenRegistration = { merchantId, fcmToken, language };
    return this.http.post('/api/merchants/token', body, { context: inBackground() });
  }

  remove(body: FcmTokenRegistration): Observable<unknown> {
    return this.http.delete('/api/merchants/token', { body, context: inBackground() });
  }

  private known() {
    return {
      fcmToken: this.storage.getItem(LocalKey.FCMToken),
      language: this.storage.getItem(LocalKey.language),
    };
  }
}
