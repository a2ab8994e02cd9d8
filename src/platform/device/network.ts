/*
 * Reports whether the device is connected, on request or through a listener, and imports the
 * network plugin on demand.
 */
import { listenTo } from '../plugin-listener';

export interface NetworkStatus {
  readonly connected: boolean;
}

export abstract class Network {
  abstract status(): Promise<NetworkStatus>;
  abstract onChange(listener: (status: NetworkStatus) => void): () => void;
}

export class CapacitorNetwork extends Network {
  async status(): Promise<NetworkStatus> {
    const { Network: plugin } = await import('@capacitor/network');
    return plugin.getStatus();
  }

  /**
   * Returns synchronously, although the plugin's listener can be added only after the import has
   * resolved.
   */
  onChange(listener: (status: NetworkStatus) => void): () => void {
    return listenTo<NetworkStatus>(
      async (tell) => (await import('@capacitor/network')).Network.addListener('networkStatusChange', tell),
      listener,
    );
  }
}
