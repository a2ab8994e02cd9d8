import { listenTo } from '../plugin-listener';

/** The app coming to the foreground (true) and going to the background (false). */
export abstract class AppState {
  abstract onChange(listener: (isActive: boolean) => void): () => void;
}

/** On a device and, by the tab's visibility, in a browser. */
export class CapacitorAppState extends AppState {
  onChange(listener: (isActive: boolean) => void): () => void {
    return listenTo<{ isActive: boolean }>(
      async (tell) => (await import('@capacitor/app')).App.addListener('appStateChange', tell),
      ({ isActive }) => listener(isActive),
    );
  }
}
