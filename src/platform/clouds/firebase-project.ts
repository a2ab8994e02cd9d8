import { inject, InjectionToken } from '@angular/core';
import type { FirebaseApp, FirebaseOptions } from 'firebase/app';

export const firebaseOptions = new InjectionToken<FirebaseOptions>('firebaseOptions');

/** The cloud project behind remote configuration, analytics and the document store. */
export class FirebaseProject {
  private readonly options = inject(firebaseOptions);
  private started?: Promise<FirebaseApp>;

  /** Started with the first use. */
  app(): Promise<FirebaseApp> {
    return (this.started ??= import('firebase/app').then(({ initializeApp }) => initializeApp(this.options)));
  }
}
