/*
 * Draws a merchant's deals as a banner and an ordered list of steps. The component does no date or
 * status logic itself: `subscriptionProgress` turns the `deals` input into steps, and the template
 * picks an icon, date and description from each step's status. For example, if the current step is
 * the third, the first two get a check mark, the third gets the clock, its description and "By"
 * before its expected date, and the fourth shows only its name.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, ellipseOutline, timeOutline } from 'ionicons/icons';
import type { RequestStatus } from '../../core/app-enums';
import type { VelmoPayDeal } from './onboarding-deals';
import { subscriptionProgress } from './subscription-progress';

/**
 * The `Record` type makes the compiler demand an icon for every `RequestStatus`, so a new status
 * can't be left out here.
 */
const icons: Readonly<Record<RequestStatus, string>> = {
  Submitted: checkmarkCircle,
  Processing: timeOutline,
  Pending: ellipseOutline,
};

/** Shows the steps of the merchant's request for "Velmo Pay", and which of them are done. */
@Component({
  selector: 'app-velmo-pay',
  template: `
    @if (progress().banner; as banner) {
      <section class="banner">
        <ion-icon [icon]="banner.icon" aria-hidden="true" />
        <div>
          <strong>{{ banner.statusName | translate }}</strong>
          <p>{{ banner.statusDesc | translate }}</p>
        </div>
      </section>
    }
    <h2>{{ 'Velmo Pay Subscription Status' | translate }}</h2>
    <ol>
      @for (step of progress().steps; track $index) {
        <li
          [class]="step.requestStatus"
          [attr.aria-current]="step.requestStatus === 'Processing' ? 'step' : null"
        >
          <ion-icon [icon]="icons[step.requestStatus]" aria-hidden="true" />
          <div>
            <strong>{{ step.statusName | translate }}</strong>
            @if (step.requestStatus !== 'Pending' && step.date) {
              <time>
                @if (step.isExpected) {
                  {{ 'By' | translate }}
                }
                <bdi dir="ltr">{{ step.date | date: 'dd, MMM. yyyy' }}</bdi>
              </time>
            }
            @if (step.requestStatus === 'Processing' && step.statusDesc) {
              <p>{{ step.statusDesc | translate }}</p>
            }
          </div>
        </li>
      }
    </ol>
  `,
  styleUrl: './velmo-pay-subscription-status-component.css',
  imports: [DatePipe, IonIcon, TranslatePipe],
})
export class VelmoPaySubscriptionStatusComponent {
  readonly deals = input.required<readonly VelmoPayDeal[]>();

  /**
   * Templates can reach only class members, so the constant is exposed here.
   */
  protected readonly icons = icons;
  /**
   * Recalculated when `deals` receives a new array; changing the existing array in place doesn't
   * update the display. The current time is read during the calculation.
   */
  protected readonly progress = computed(() => subscriptionProgress(this.deals()));
}
