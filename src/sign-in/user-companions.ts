import { inject, Service } from '@angular/core';
import { from, takeUntil } from 'rxjs';
import { FeatureFlagService } from '../core/flags/feature-flag-service';
import { FeatureFlagStoreService } from '../core/flags/feature-flag-store-service';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SessionEvents } from '../core/session/session-events';
import { environment } from '../environments/environment';
import { FirebaseService } from '../notifications/firebase-service';
import { PushRegistration } from '../notifications/push-registration';
import { SessionRecording } from '../platform/clouds/session-recording';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { AuthService } from './auth-service';
import { IntercomService } from './intercom-service';

/** The services that run beside the till for whoever is signed in. None of them is waited for. */
@Service()
export class UserCompanions {
  private readonly auth = inject(AuthService);
  private readonly pushes = inject(PushRegistration);
  private readonly recording = inject(SessionRecording);
  private readonly cloud = inject(FirebaseService);
  private readonly intercom = inject(IntercomService);
  private readonly sellingSession = inject(InactiveTabService);
  private readonly flags = inject(FeatureFlagService);
  private readonly flagStore = inject(FeatureFlagStoreService);
  private readonly session = inject(SessionEvents);

  private isRecording = false;

  /** As soon as it is known who signs in. */
  introduce(record: MerchantRecord): void {
    this.pushes.renew(record);
    this.record(record);
    this.auth.handleDatadog(record);
  }

  /** Once the till is theirs. */
  start(record: MerchantRecord): void {
    void this.cloud.authenicateUser(record);
    this.intercom.setupIntercom(record);
    this.sellingSession.checkInactiveStatus();
    // The flags of whoever was signed in before must not choose this user's back end.
    from(this.flags.identifyUser())
      .pipe(takeUntil(this.session.signedOut))
      .subscribe(() => this.flagStore.setFeatureFlag());
  }

  /** Records the session under the user's name, or under none. */
  record(record: MerchantRecord | undefined): void {
    if (!this.isRecording) {
      this.recording.start(environment.fullStoryOrgId, !environment.enableFullStory);
      this.isRecording = true;
    }
    if (record) {
      this.recording.identify({ id: String(record.id), displayName: record.name, email: record.email });
    } else {
      this.recording.makeAnonymous();
    }
  }
}
