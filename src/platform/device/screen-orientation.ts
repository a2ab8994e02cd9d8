/*
 * Locks and unlocks the screen orientation in the native app, through a plugin that is imported on
 * demand.
 */
import { Capacitor } from '@capacitor/core';

export abstract class ScreenOrientation {
  abstract lock(orientation: 'portrait' | 'landscape'): Promise<void>;
  abstract unlock(): Promise<void>;
}

export class CapacitorScreenOrientation extends ScreenOrientation {
  async lock(orientation: 'portrait' | 'landscape'): Promise<void> {
    // In a browser this resolves without locking anything, so callers needn't check the platform
    // first.
    if (!Capacitor.isNativePlatform()) return;
    const { ScreenOrientation: plugin } = await import('@capacitor/screen-orientation');
    await plugin.lock({ orientation });
  }

  async unlock(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    const { ScreenOrientation: plugin } = await import('@capacitor/screen-orientation');
    await plugin.unlock();
  }
}
