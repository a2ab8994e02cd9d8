import { inject, Service } from '@angular/core';
import { Observable } from 'rxjs';
import { AppState } from '../../platform/device/app-state';
import { Network, type NetworkStatus } from '../../platform/device/network';

/** Tells callers whether the device is connected to a network, and whether the app is in the foreground. */
@Service()
export class NetworkService {
  private readonly network = inject(Network);
  private readonly appState = inject(AppState);
  private readonly listeners = new Set<() => void>();

  getNetworkStatus(): Promise<NetworkStatus> {
    return this.network.status();
  }

  addNetworkListener(): Observable<NetworkStatus> {
    return new Observable((subscriber) => {
      const end = this.network.onChange((status) => subscriber.next(status));
      this.listeners.add(end);
      return () => {
        this.listeners.delete(end);
        end();
      };
    });
  }

  /**
   * Stops telling the subscribers of `addNetworkListener()` about connection changes. The sign-in page calls this when
   * the app goes into the background.
   */
  removeNetworkListener(): void {
    for (const end of this.listeners) end();
    this.listeners.clear();
  }

  checkState(): Observable<boolean> {
    return new Observable((subscriber) => this.appState.onChange((isActive) => subscriber.next(isActive)));
  }
}
