import { listenTo } from '../plugin-listener';

export interface NetworkStatus {
  readonly connected: boolean;
}

export abstract class Network {
  abstract status(): Promise<NetworkStatus>;
  /** Calls back on every later change; returns the function that ends it. */
  abstract onChange(listener: (status: NetworkStatus) => void): () => void;
}

/** On a device and in a browser. */
export class CapacitorNetwork extends Network {
  async status(): Promise<NetworkStatus> {
    const { Network: plugin } = await import('@capacitor/network');
    return plugin.getStatus();
  }

  onChange(listener: (status: NetworkStatus) => void): () => void {
    return listenTo<NetworkStatus>(
      async (tell) => (await import('@capacitor/network')).Network.addListener('networkStatusChange', tell),
      listener,
    );
  }
}
