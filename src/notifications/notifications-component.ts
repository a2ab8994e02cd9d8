/*
 * Subscribes to the notifications that aren't silent, cuts each list to its first entries and
 * shows them as rows, or a placeholder if there are none. When the user signs out, the service
 * publishes an empty list, so the placeholder appears. The button that opens the full list in a
 * sheet exists only while there are rows.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowForwardOutline, notificationsOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { OverlayFrameComponent } from '../components/overlays/overlay-frame-component';
import { OverlayService } from '../components/overlays/overlay-service';
import { StateComponent } from '../components/state-component';
import { DateAgoPipe } from './date-ago-pipe';
import { InventoryNotificationService } from './inventory-notification-service';
import { NotificationRowComponent } from './notification-row-component';
import { openAllNotifications } from './open-all-notifications';

/** The maximum number of notifications in this dialog. The user can see older notifications with "View all". */
const MAX_SHOWN = 20;

/**
 * Shows the user's latest notifications, for example that a product is out of stock. New ones appear while the dialog
 * is open.
 */
@Component({
  selector: 'app-notifications',
  template: `
    <app-overlay-frame [heading]="'Notifications' | translate">
      @for (notification of notifications(); track notification.id) {
        <app-notification-row [notification]="notification">
          {{ notification.create | dateAgo }}
        </app-notification-row>
      } @empty {
        <app-state [icon]="icons.none" [text]="'You didn’t receive any notifications yet' | translate" />
      }
      @if (notifications().length > 0) {
        <button
          mainAction
          id="all-notifications"
          type="button"
          class="text-link"
          (click)="openAllNotification()"
        >
          {{ 'View all' | translate }}
          <ion-icon [icon]="icons.forward" flipRtl aria-hidden="true" />
        </button>
      }
    </app-overlay-frame>
  `,
  styles: `
    .text-link {
      justify-content: flex-end;
    }
  `,
  imports: [
    DateAgoPipe,
    IonIcon,
    NotificationRowComponent,
    OverlayFrameComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class NotificationsComponent {
  private readonly overlays = inject(OverlayService);
  protected readonly icons = { none: notificationsOutline, forward: arrowForwardOutline };

  /**
   * `requireSync` lets the signal start with a list instead of `undefined`. The source must then
   * emit during the subscription, as the service's `BehaviorSubject` does; with a delaying
   * operator in this pipe, `toSignal` would throw. The service puts the newest batch first, so the
   * slice drops the oldest batches: 15 earlier notifications and a batch of 10 new ones make 25,
   * and the last 5 aren't shown.
   */
  protected readonly notifications = toSignal(
    inject(InventoryNotificationService)
      .getNotifications({ silent: false })
      .pipe(map((received) => received.slice(0, MAX_SHOWN))),
    { requireSync: true },
  );

  openAllNotification(): void {
    void openAllNotifications(this.overlays);
  }
}
