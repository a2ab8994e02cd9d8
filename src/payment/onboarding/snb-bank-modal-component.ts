/*
 * Sends the merchant's request after they choose whether they have an SNB account. `submitRequest`
 * is the entry point: it stops repeated taps and requests made too soon, then hands over to
 * `send`, which posts the choice, records the time and closes the dialog. That recorded time is
 * what `isJustRequested` reads on the next attempt, so the pause outlasts this component. Errors
 * thrown in `send` end up in `submitRequest`, and the dialog stays open for another try.
 */
import { Component, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, ellipseOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { answerOf } from '../../core/http/answer-of';
import { refusalMessage } from '../../core/http/refusal-message';
import { MessageService } from '../../core/messages/message-service';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { VelmoPayOnboardService } from './velmo-pay-onboard-service';

/** After requesting "Velmo Pay", a merchant has to wait this long before sending another request. */
const PAUSE_MS = 15 * 60_000;

/**
 * The dialog in which a merchant requests "Velmo Pay", the card terminal on the phone. Its result is `true` if the back
 * end has received the request.
 */
@Component({
  selector: 'app-snbbank-modal',
  templateUrl: './snb-bank-modal-component.html',
  styleUrl: './snb-bank-modal-component.css',
  imports: [IonButton, IonIcon, IonSpinner, OverlayFrameComponent, TranslatePipe],
})
export class SnbBankModalComponent {
  readonly overlay = inject<OverlayRef<boolean>>(OverlayRef);
  private readonly onboarding = inject(VelmoPayOnboardService);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  readonly merchantDetail = input.required<MerchantRecord>();

  protected readonly icons = { chosen: checkmarkCircle, other: ellipseOutline };
  protected readonly answers = [
    { hasAccount: true, label: 'I have SNB account' },
    { hasAccount: false, label: 'I Don’t have SNB account' },
  ] as const;
  readonly isSnb = signal(true);
  readonly isSending = signal(false);

  /**
   * The checks run before anything is sent. During the pause the merchant gets a warning and the
   * dialog stays open.
   */
  async submitRequest(): Promise<void> {
    if (this.isSending()) return;
    if (this.isJustRequested()) {
      const text = "We've already received your request. Our representative will contact you shortly";
      await this.messages.warning(this.text(text));
      return;
    }
    // Set before the first `await` in `send`, so a second tap returns at the check above. The
    // `finally` block resets it after success and failure alike; otherwise a failed request would
    // block every later tap.
    this.isSending.set(true);
    try {
      await this.send();
    } catch (error) {
      console.warn('The request for Velmo Pay could not be sent.', error);
      // Prefers the message that `refusalMessage` finds in the error, and falls back to the
      // general text if there is none.
      await this.messages.error(refusalMessage(error) ?? this.text('Something Went Wrong'));
    } finally {
      this.isSending.set(false);
    }
  }

  private async send(): Promise<void> {
    const { schemaName } = this.merchantDetail();
    const request = this.onboarding.submitSubscriptionRequest({
      eventName: 'request_submit',
      eventData: { schemaName, dealFor: 'velmopay', hasBankAccount: this.isSnb() },
    });
    await answerOf(request);
    // Must come after the awaited answer: a request that fails leaves no time behind, so the
    // merchant can try again at once.
    this.storage.setItem(LocalKey.requestTime, Date.now());
    void this.messages.normal(this.text('Request Submitted'));
    // The `true` tells the opener that the request was received.
    await this.overlay.close(true);
  }

  private isJustRequested(): boolean {
    const requestTime = this.storage.getItem(LocalKey.requestTime);
    // Without a stored time there is no pause. With a request at 10:00, 10:14 gives 840,000 ms,
    // which is below 900,000, so it is blocked; at exactly 10:15 it is allowed.
    return Boolean(requestTime) && Date.now() - Number(requestTime) < PAUSE_MS;
  }
}
