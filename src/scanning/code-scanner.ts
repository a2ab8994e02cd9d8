/*
 * Runs a camera scan from the permission check to the release of the camera. `start` passes the
 * caller's callback to the camera, and `stop` undoes what `start` set up. Both go by the `active`
 * signal, which pages can read as `isActive`.
 */
import { DestroyRef, inject, signal } from '@angular/core';
import { isTablet } from '../components/page/is-tablet';
import { MessageService } from '../core/messages/message-service';
import { injectText } from '../core/text/inject-text';
import { BarcodeScanner } from '../platform/device/barcode-scanner';
import { ScreenOrientation } from '../platform/device/screen-orientation';
import { BarcodeService } from './barcode-service';

/**
 * Scans codes with the camera for the page that creates this object. Asks for permission to use the camera first, and
 * stops the camera when the user leaves the page.
 */
export class CodeScanner {
  private readonly camera = inject(BarcodeScanner);
  private readonly permission = inject(BarcodeService);
  private readonly orientation = inject(ScreenOrientation);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly active = signal(false);
  readonly isActive = this.active.asReadonly();

  constructor() {
    // `inject` works only in an injection context, so a page has to create this object in a field
    // initializer or its constructor.
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  async start(onCode: (code: string) => void): Promise<void> {
    if (this.isActive()) return;
    const permission = await this.permission.checkPermission();
    if (permission === 'denied') return this.permission.showPermissionAlert();
    if (permission !== 'granted') return this.messages.error(this.text('permission denied'));

    // Set before the camera starts, because `stop` does nothing while this is false. Otherwise,
    // the `catch` block below couldn't unlock the orientation after a failed start.
    this.active.set(true);
    if (!isTablet()) void this.orientation.lock('portrait');
    try {
      await this.camera.start(onCode);
    } catch (error) {
      console.error('The camera could not be started.', error);
      this.stop();
      await this.messages.failure();
    }
  }

  stop(): void {
    // The page's `onDestroy` also calls this method when no scan is running.
    if (!this.isActive()) return;
    this.active.set(false);
    this.camera.stop();
    if (!isTablet()) void this.orientation.unlock();
  }
}
