/*
 * Puts the phone's built-in card terminal behind one abstract class, with a native and a simulated
 * implementation. The class also serves as the type of the native plugin, and Angular can inject
 * by it, which an interface wouldn't allow.
 */
import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from './simulator';

/** The card terminal inside the phone. */
export abstract class SoftPos {
  abstract initNearpay(options: { token: string; isProd: boolean }): Promise<{ status: boolean }>;
  abstract logoutNearpay(options: { token: string }): Promise<{ status: boolean; msg?: string }>;
}

/** The app's own plugin `VelmoNearpay`. */
export class NearpaySoftPos extends SoftPos {
  private readonly plugin = registerPlugin<SoftPos>('VelmoNearpay');

  initNearpay(options: { token: string; isProd: boolean }): Promise<{ status: boolean }> {
    return this.plugin.initNearpay(options);
  }

  logoutNearpay(options: { token: string }): Promise<{ status: boolean; msg?: string }> {
    return this.plugin.logoutNearpay(options);
  }
}

export class LocalSoftPos extends SoftPos {
  private readonly simulator = inject(Simulator);

  initNearpay(): Promise<{ status: boolean }> {
    // A "broken" terminal still resolves, but with `status: false`. The state is read at each
    // call, so `simulator.set` affects the next attempt.
    return Promise.resolve({ status: this.simulator.state.phoneTerminal === 'working' });
  }

  logoutNearpay(): Promise<{ status: boolean; msg?: string }> {
    this.simulator.record('softPos.logout');
    return Promise.resolve({ status: true });
  }
}
