import { DatePipe } from '@angular/common';
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { cloudOfflineOutline, notificationsOutline } from 'ionicons/icons';
import { type Choice, ChoiceRowComponent } from '../components/choice-row-component';
import { rangeAt, thisMonth } from '../components/date-range/period';
import { PeriodFieldComponent } from '../components/date-range/period-field-component';
import { OverlayFrameComponent } from '../components/overlays/overlay-frame-component';
import { StateComponent } from '../components/state-component';
import { MessageService } from '../core/messages/message-service';
import { injectText } from '../core/text/inject-text';
import type { StoredDocument } from '../platform/clouds/document-store';
import { FirebaseService } from './firebase-service';
import { groupNotificationsByDate, longDate } from './notification-days';
import { NotificationRowComponent } from './notification-row-component';
import { asNotification } from './notification-types';

type Order = 'asc' | 'desc';
const PAGE = 20;

/**
 * Lists all notifications that the user has ever received, grouped by day. The user can filter them by period and
 * source, and sort them by time.
 */
@Component({
  selector: 'app-notifications-all',
  templateUrl: './notifications-all-component.html',
  styleUrls: ['../components/folding.css', './notifications-all-component.css'],
  imports: [
    ChoiceRowComponent,
    DatePipe,
    IonButton,
    IonCheckbox,
    IonSpinner,
    NotificationRowComponent,
    OverlayFrameComponent,
    PeriodFieldComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class NotificationsAllComponent {
  private readonly cloud = inject(FirebaseService);
  private readonly messages = inject(MessageService);
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();

  protected readonly icons = { none: notificationsOutline, failed: cloudOfflineOutline };

  readonly period = signal(thisMonth());
  readonly categories = signal([
    { source: 'Inventory', checked: true },
    { source: 'Orders Management', checked: true },
  ]);
  readonly sortedBy = signal<Order>('desc');
  protected readonly sortOptions = computed((): readonly Choice<Order>[] => [
    { value: 'desc', label: this.text('Newest') },
    { value: 'asc', label: this.text('Oldest') },
  ]);

  private readonly documents = signal<readonly StoredDocument[]>([]);
  protected readonly notifications = computed(() =>
    groupNotificationsByDate(this.documents().map(asNotification)).map((group) => ({
      ...group,
      date: longDate(group.day, this.translate.getCurrentLang(), (key) => this.text(key)),
    })),
  );
  protected readonly hasMore = signal(false);
  protected readonly status = signal<'loading' | 'loaded' | 'failed'>('loading');
  /** Identifies the latest request. Answers to earlier requests are ignored. */
  private latest: symbol | undefined;
  /** Whether the latest request was for the next page of the list, and not for a new list. */
  private isAppending = false;

  constructor() {
    effect(() => {
      this.period();
      this.categories();
      this.sortedBy();
      untracked(() => void this.filterNotifications());
    });
  }

  updateCategoryFilter(source: string, checked: boolean): void {
    this.categories.update((all) =>
      all.map((category) => (category.source === source ? { source, checked } : category)),
    );
  }

  /** Loads the first page for the chosen filters, or the next page if `append` is `true`. */
  async filterNotifications(append = false): Promise<void> {
    const asked = (this.latest = Symbol());
    this.isAppending = append;
    const shown = append ? this.documents() : [];
    const checked = this.categories().filter((category) => category.checked);
    this.status.set('loading');
    try {
      const page = await this.cloud.getHistory({
        ...rangeAt(this.period(), new Date()),
        // The filter has two checkboxes, and each selects the notifications from one application (`source`). If both
        // are checked, leave out `source`, so that notifications from all other applications are listed too. If neither
        // is checked, send an empty `source`, which matches nothing.
        ...(checked.length < this.categories().length && { source: checked[0]?.source ?? '' }),
        direction: this.sortedBy(),
        startAfter: shown.at(-1),
        limit: PAGE,
      });
      if (this.latest !== asked) return;
      this.documents.set([...shown, ...page]);
      this.hasMore.set(page.length === PAGE);
      this.status.set('loaded');
    } catch (error) {
      if (this.latest !== asked) return;
      this.status.set('failed');
      console.error('The notifications could not be loaded.', error);
      // The error text at the end of a long list may be out of sight, so show a message, too.
      if (this.documents().length > 0) {
        void this.messages.error(this.text('The notifications could not be loaded'));
      }
    }
  }

  protected retry(): Promise<void> {
    return this.filterNotifications(this.isAppending);
  }
}
