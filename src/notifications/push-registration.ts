import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../core/http/back-end-request';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { Device } from '../platform/device/device';

/** A device that gets a user's pushes, and the language that they come in. */
export interface FcmTokenRegistration {
  readonly merchantId: number | '';
  readonly fcmToken: string | null;
  readonly language: string | null;
}

/** Tells the back end whose pushes this device gets. */
@Service()
export class PushRegistration {
  private readonly http = inject(HttpClient);
  private readonly storage = inject(StorageService);
  private readonly device = inject(Device);

  /** At a sign-in, and when another language is chosen. */
  renew(user: MerchantRecord | null): void {
    if (this.device.isDesktop) return;
    this.add(user?.id)?.subscribe({
      error: (error: unknown) =>
        console.warn('This device gets no pushes for now, or in another language.', error),
    });
  }

  /** At a sign-out, while the token is still there that the request goes out with. */
  end(user: MerchantRecord | null): void {
    if (this.device.isDesktop) return;
    this.remove({ merchantId: user?.id ?? '', ...this.known() }).subscribe({
      error: (error: unknown) => console.warn('This device may still receive pushes.', error),
    });
  }

  /** The request, or nothing while a part of it is unknown. */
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
