import { inject } from '@angular/core';
import { Simulator } from '../simulator';

export abstract class SessionRecording {
  /** Starts to record how the user works with the app. If `devMode` is true, nothing is recorded. */
  abstract start(orgId: string, devMode: boolean): void;
  abstract identify(user: { id: string; displayName: string; email: string }): void;
  abstract makeAnonymous(): void;
}

export class FullStoryRecording extends SessionRecording {
  private sdk?: Promise<typeof import('@fullstory/browser')>;

  start(orgId: string, devMode: boolean): void {
    // The app's screens show customer data. With this CSS class, the recording contains grey blocks instead of text.
    document.documentElement.classList.add('fs-mask');
    this.sdk = import('@fullstory/browser').then((sdk) => {
      sdk.init({ orgId, devMode });
      return sdk;
    });
  }

  identify({ id, displayName, email }: { id: string; displayName: string; email: string }): void {
    void this.sdk?.then(({ FullStory }) =>
      FullStory('setIdentity', { uid: id, properties: { displayName, email } }),
    );
  }

  makeAnonymous(): void {
    void this.sdk?.then(({ FullStory }) => FullStory('setIdentity', { anonymous: true }));
  }
}

export class LocalSessionRecording extends SessionRecording {
  private readonly simulator = inject(Simulator);

  start(orgId: string, devMode: boolean): void {
    this.simulator.record('sessionRecording.start', { orgId, devMode });
  }

  identify(user: { id: string; displayName: string; email: string }): void {
    this.simulator.record('sessionRecording.identify', user);
  }

  makeAnonymous(): void {
    this.simulator.record('sessionRecording.makeAnonymous');
  }
}
