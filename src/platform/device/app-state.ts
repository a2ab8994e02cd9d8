import { listenTo } from '../plugin-listener';

/** Reports when the app comes to the foreground (`true`) or goes to the background (`false`). */
export abstract class AppState {
  abstract onChange(listener: (isActive: boolean) => void): () => void;
}

/**
 * Tells the app whether it is in the foreground. On phones and tablets, the system reports this. In a desktop browser,
 * the app is in the foreground while its tab is visible.
 */
export class CapacitorAppState extends AppState {
  onChange(listener: (isActive: boolean) => void): () => void {
    return listenTo<{ isActive: boolean }>(
      async (tell) => (await import('@capacitor/app')).App.addListener('appStateChange', tell),
      ({ isActive }) => listener(isActive),
    );
  }
}
