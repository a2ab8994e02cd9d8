import { inject, Service } from '@angular/core';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';

/**
 * If the device has no storage space left, almost every tap causes an error. To avoid a message after each tap, the app
 * shows the message at most once a minute.
 */
const DEVICE_FULL_MESSAGE_INTERVAL_MS = 60_000;

/** Tells the user when the device has no storage space left, and when the app goes offline or online. */
@Service()
export class DeviceMessages {
  private readonly messages = inject(MessageService);
  private readonly storage = inject(StorageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly text = injectText();

  watchStorage(): void {
    /**
     * Until this time, the app doesn't warn again that the device's storage is full. The value comes from
     * `performance.now()`.
     */
    let quietUntil = 0;
    this.storage.overflowed.subscribe(() => {
      const now = performance.now();
      if (now < quietUntil) return;
      quietUntil = now + DEVICE_FULL_MESSAGE_INTERVAL_MS;
      void this.messages.error(this.text('This device is out of storage. Free up space to go on.'));
    });
  }

  watchConnection(): void {
    const say = (state: string) => `${this.text('Internet Connection')} ${this.text(state)}`;
    let reports = 0;
    this.connection.connectionChanged.subscribe((isOnline) => {
      reports++;
      if (!isOnline) void this.messages.error(say('Disconnected'));
      else if (reports > 1) void this.messages.success(say('Connected'), undefined, true);
    });
  }
}
