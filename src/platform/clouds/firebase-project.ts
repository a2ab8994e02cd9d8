import { inject, InjectionToken } from '@angular/core';
import type { FirebaseApp, FirebaseOptions } from 'firebase/app';

export const firebaseOptions = new InjectionToken<FirebaseOptions>('firebaseOptions');

/** The app's Firebase project. It provides the remote configuration, the analytics and a document database. */
export class FirebaseProject {
  private readonly options = inject(firebaseOptions);
  private started?: Promise<FirebaseApp>;

  /** Returns the SDK's app object. The first call loads and starts the SDK. */
  app(): Promise<FirebaseApp> {
    return (this.started ??= import('firebase/app').then(({ initializeApp }) => initializeApp(this.options)));
  }
}
