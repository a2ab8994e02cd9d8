/*
 * Derives an icon, a title and an HTML message from one notification record and shows them with a
 * badge for its source. Each is a computed signal over the same input, so a new record updates the
 * row. `titleOf` returns a translation key that the template translates, whereas the message is
 * translated in the class, where its parameters are put together.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircleOutline, cubeOutline } from 'ionicons/icons';
import { BadgeComponent } from '../components/badge-component';
import { injectCounted } from '../core/text/counted';
import { htmlEntities } from '../core/text/html-entities';
import { injectText } from '../core/text/inject-text';
import { messageOf, titleOf } from './notification-texts';
import { NotificationSource, type NotificationRecord } from './notification-types';

/**
 * The keys are values of `src`. A source without an entry, such as "Pos", has no icon, and its
 * place in the row stays empty.
 */
const icons: Readonly<Record<string, string>> = {
  [NotificationSource.Inventory]: cubeOutline,
  'Orders Management': alertCircleOutline,
};

/**
 * Shows a notification. The time is passed as the content of this component, because each list formats the time
 * differently: the list of the latest notifications shows "5 minutes ago", and the list of all notifications shows
 * "3:05 PM".
 */
@Component({
  selector: 'app-notification-row',
  template: `
    <span class="icon">
      @if (icon(); as icon) {
        <ion-icon [icon]="icon" aria-hidden="true" />
      }
    </span>
    <div>
      <p class="head">
        @if (title(); as title) {
          <b>{{ title | translate }}</b>
        }
        <app-badge>{{ notification().src | translate }}</app-badge>
      </p>
      @if (message(); as message) {
        <p [innerHTML]="message"></p>
      }
      <p class="time"><ng-content /></p>
    </div>
  `,
  styleUrl: './notification-row-component.css',
  imports: [BadgeComponent, IonIcon, TranslatePipe],
})
export class NotificationRowComponent {
  private readonly text = injectText();
  private readonly counted = injectCounted();

  readonly notification = input.required<NotificationRecord>();

  protected readonly icon = computed(() => icons[this.notification().src]);
  protected readonly title = computed(() => titleOf(this.notification()));
  protected readonly message = computed(() => {
    const message = messageOf(this.notification());
    if (!message) return undefined;
    const { key, params, remaining } = message;
    // For the duration "week", `remaining` is [7, "day", "days"], and these become the arguments
    // of `counted`. The result is escaped because the text is bound to `innerHTML`. The names in
    // `params` are already escaped, and escaping them again would show their `bdi` tags as text.
    const counted = remaining && htmlEntities(this.counted(...remaining));
    return this.text(key, { ...params, remaining: counted });
  });
}
