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

/**
 * Starts the services that need to know the signed-in user, such as push notifications and the support chat. The
 * sign-in doesn't wait for these services.
 */
@Service()
export class UserServices {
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

  onUserLoaded(record: MerchantRecord): void {
    this.pushes.renew(record);
    this.record(record);
    this.auth.handleDatadog(record);
  }

  /**
   * Starts the services that need the signed-in user, such as the support chat. Call this as soon as the app knows that
   * the user is allowed to use it.
   */
  start(record: MerchantRecord): void {
    void this.cloud.authenicateUser(record);
    this.intercom.setupIntercom(record);
    this.sellingSession.checkInactiveStatus();
    // Find out whether this user gets the older or the newer API of the back end. A feature flag decides this for each
    // user, so load the new user's flags first, and then save the flag on the device.
    from(this.flags.identifyUser())
      .pipe(takeUntil(this.session.signedOut))
      .subscribe(() => this.flagStore.setFeatureFlag());
  }

  /** Starts recording what the user does in the app. Without a merchant record, the recording is anonymous. */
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
