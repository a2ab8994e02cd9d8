import { inject } from '@angular/core';
import { FirebaseProject } from './firebase-project';
import { askLocalCloud } from './local-cloud';

/**
 * Texts that are stored in the cloud, such as settings and announcements. The developers can change them without
 * releasing a new version of the app.
 */
export abstract class RemoteConfig {
  abstract fetchAndActivate(minimumFetchIntervalMs: number): Promise<void>;
  /** Returns the setting or announcement that the cloud stores under this key, or an empty string if there is none. */
  abstract text(key: string): string;
}

export class FirebaseRemoteConfig extends RemoteConfig {
  private readonly project = inject(FirebaseProject);
  private read = (_key: string) => '';

  async fetchAndActivate(minimumFetchIntervalMs: number): Promise<void> {
    const [{ fetchAndActivate, getRemoteConfig, getString }, app] = await Promise.all([
      import('firebase/remote-config'),
      this.project.app(),
    ]);
    const config = getRemoteConfig(app);
    config.settings.minimumFetchIntervalMillis = minimumFetchIntervalMs;
    await fetchAndActivate(config);
    this.read = (key) => getString(config, key);
  }

  text(key: string): string {
    return this.read(key);
  }
}

export class LocalRemoteConfig extends RemoteConfig {
  private texts: Readonly<Record<string, string>> = {};

  async fetchAndActivate(): Promise<void> {
    this.texts = await askLocalCloud('remote-configuration');
  }

  text(key: string): string {
    return this.texts[key] ?? '';
  }
}
