import { inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Simulator } from '../simulator';

/** "prompt" means that the user hasn't decided yet. */
export type CameraPermission = 'granted' | 'denied' | 'prompt';

export abstract class Camera {
  async isPresent(): Promise<boolean> {
    if (!('mediaDevices' in navigator)) return false;
    const devices = await navigator.mediaDevices.enumerateDevices();
    return devices.some(({ kind }) => kind === 'videoinput');
  }

  abstract permission(): Promise<CameraPermission>;
  /**
   * Asks the user for permission to use the camera, and returns the decision. If the system doesn't let the app ask
   * again, returns the earlier decision.
   */
  abstract requestPermission(): Promise<CameraPermission>;
}

export class DeviceCamera extends Camera {
  async permission(): Promise<CameraPermission> {
    const { Camera: plugin } = await import('@capacitor/camera');
    return permissionOf((await plugin.checkPermissions()).camera);
  }

  async requestPermission(): Promise<CameraPermission> {
    if (!Capacitor.isNativePlatform()) return this.requestInBrowser();
    const { Camera: plugin } = await import('@capacitor/camera');
    return permissionOf((await plugin.requestPermissions({ permissions: ['camera'] })).camera);
  }

  /** A browser asks the user for permission only when the camera is used, so turn the camera on for a moment. */
  private async requestInBrowser(): Promise<CameraPermission> {
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ video: true });
      for (const track of stream.getTracks()) track.stop();
      return 'granted';
    } catch (error) {
      if (!(error instanceof DOMException)) throw error;
      // Return "granted" if the device has no camera, because the app shouldn't ask the user to allow a camera that
      // doesn't exist.
      return error.name === 'NotFoundError' ? 'granted' : this.permission();
    }
  }
}

function permissionOf(state: string): CameraPermission {
  return state === 'granted' || state === 'denied' ? state : 'prompt';
}

export class LocalCamera extends Camera {
  private readonly simulator = inject(Simulator);

  permission(): Promise<CameraPermission> {
    return Promise.resolve(this.simulator.state.cameraPermission);
  }

  requestPermission(): Promise<CameraPermission> {
    if (this.simulator.state.cameraPermission === 'prompt')
      this.simulator.set({ cameraPermission: 'denied' });
    return this.permission();
  }
}
