import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import type { Observable } from 'rxjs';
import { OverlayService } from '../../components/overlays/overlay-service';
import { answerOf } from '../../core/http/answer-of';
import { inBackground } from '../../core/http/back-end-request';
import { AlertService } from '../../core/messages/alert-service';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { environment } from '../../environments/environment';
import { FirebaseService } from '../../notifications/firebase-service';
import { SupportChat } from '../../platform/clouds/support-chat';
import type { VelmoPayDeal } from './onboarding-deals';

const loadSetupModal = fetchAhead(() => import('./velmopay-setup-modal-component'));

export interface SubscriptionRequest {
  readonly eventName: 'request_retrieve' | 'request_submit';
  readonly eventData: {
    readonly schemaName: string;
    readonly dealFor: 'velmopay';
    readonly hasBankAccount?: boolean;
  };
}

/**
 * Sends a merchant's request for "Velmo Pay" (card payments on the phone), and looks up its progress. Once the request
 * is approved, offers to set up the merchant's first card terminal.
 */
@Service()
export class VelmoPayOnboardService {
  private readonly http = inject(HttpClient);
  private readonly cloud = inject(FirebaseService);
  private readonly overlays = inject(OverlayService);
  private readonly alerts = inject(AlertService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly chat = inject(SupportChat);

  submitSubscriptionRequest(body: SubscriptionRequest): Observable<{ readonly data?: VelmoPayDeal[] }> {
    const context = body.eventName === 'request_retrieve' ? inBackground() : undefined;
    return this.http.post<{ readonly data?: VelmoPayDeal[] }>('/api/payments/nearpay/request', body, {
      context,
    });
  }

  /**
   * Returns the stages of the merchant's application for "Velmo Pay", the service that turns a phone into a card
   * terminal. The list is empty if the merchant hasn't applied.
   */
  async findDeals(schemaName: string): Promise<readonly VelmoPayDeal[]> {
    const eventData = { schemaName, dealFor: 'velmopay' } as const;
    const request = this.submitSubscriptionRequest({ eventName: 'request_retrieve', eventData });
    return (await answerOf(request)).data ?? [];
  }

  /**
   * Tells the merchant that "Velmo Pay" (card payments on the phone) is now available, and offers to set up this phone
   * as the merchant's first card terminal. Does nothing while a payment is in progress or another dialog is open.
   */
  async navigateSetupModal(merchant: MerchantRecord): Promise<void> {
    const { VelmoPaySetupModalComponent } = await loadSetupModal();
    const isBusy = document.querySelector('ion-modal, ion-alert, ion-popover, ion-loading') !== null;
    if (isBusy || this.payment.isUnderWay()) return;
    if (await this.overlays.openSheet(VelmoPaySetupModalComponent)) await this.setUpTerminal(merchant);
  }

  /**
   * Opens the page on which the user sets up this phone as a card terminal. Also records in the cloud that the merchant
   * has started the set-up, so that the app stops offering it to the merchant's users.
   */
  async setUpTerminal({ schemaName, nearpayMerchantId }: MerchantRecord): Promise<void> {
    this.cloud
      .addNearpayActivation(schemaName)
      .catch((error: unknown) => console.warn('The Velmo Pay set-up could not be marked as started.', error));
    if (nearpayMerchantId) await this.navigation.navigateForward('/settings/payment-management');
    else await this.showContactSupportAlert();
  }

  async showContactSupportAlert(): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Contact Support'),
      message: this.text('Your terminals are not activated yet. Please contact support.'),
      buttons: [
        { text: this.text('Cancel'), role: 'cancel' },
        { text: this.text('Contact Support'), handler: () => this.openChat() },
      ],
    });
  }

  private openChat(): void {
    if (!environment.enableIntercom) return;
    this.chat
      .openComposer('')
      .catch((error: unknown) => console.warn('The support chat could not be opened.', error));
  }
}
