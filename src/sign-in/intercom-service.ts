/*
 * Fetches the chat's keys from the back end, loads the chat with them and then registers the
 * signed-in user. The caller of setupIntercom gets no promise and no error: the work goes on in
 * the background, and a failure ends as a console warning.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../core/http/back-end-request';
import type { MerchantRecord } from '../core/session/merchant-record';
import { environment } from '../environments/environment';
import { SupportChat, type SupportChatKeys } from '../platform/clouds/support-chat';

/** Tells the support chat which user is signed in. */
@Service()
export class IntercomService {
  private readonly http = inject(HttpClient);
  private readonly chat = inject(SupportChat);

  getIntercomCredentials(): Observable<SupportChatKeys> {
    const options = { params: { app: 'intercom' }, context: inBackground() };
    return this.http.get<SupportChatKeys>('/api/key', options);
  }

  setupIntercom(record: MerchantRecord): void {
    if (!environment.enableIntercom) return;
    const warn = (error: unknown) => console.warn('The support chat could not be set up.', error);
    this.getIntercomCredentials().subscribe({
      // The subscription doesn't watch the promise from identify, so its rejection needs a catch
      // of its own. The error callback covers only the request for the keys.
      next: (keys) => void this.identify(keys, record).catch(warn),
      error: warn,
    });
  }

  private async identify(
    { appId, apiKeyIOS, apiKeyAndroid }: SupportChatKeys,
    record: MerchantRecord,
  ): Promise<void> {
    await this.chat.load({ appId, apiKeyIOS, apiKeyAndroid });
    if (record.intercomUserHash) await this.chat.setUserHash(record.intercomUserHash);
    await this.chat.registerUser({ userId: String(record.id), email: record.email });
  }
}
