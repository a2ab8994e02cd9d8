/*
 * Holds a draft of the quotation filter while the user edits it. The draft starts as a copy of the
 * input, and the handlers for customers, creators, locations and dates merge their choices into it
 * through `change`, so the applied filter stays as it was. Creators and date ranges are picked in
 * further sheets, and closing one without a choice leaves the draft alone. The locations and the
 * users are requested as soon as the dialog is created.
 */
import { Component, computed, inject, input, linkedSignal, resource, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { trashOutline } from 'ionicons/icons';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { datePresets, type DateRange, presetRange } from '../../components/date-range/date-range';
import { DatetimeRangePickerComponent } from '../../components/date-range/datetime-range-picker-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OverlayService } from '../../components/overlays/overlay-service';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { SignedInUser } from '../../core/session/signed-in-user';
import { UsageEvents } from '../../core/session/usage-events';
import { injectText } from '../../core/text/inject-text';
import { SearchCustomersComponent } from '../../customers/search-customers-component';
import type { Customer } from '../../offline/customers/customer';
import { QuotationService, type QuotationUser } from '../quotation-service';
import { chipsOf, type QuotationFilter, rangeText } from './quotation-filter';
import { SearchCountryComponent } from './search-country-component';

/**
 * These names must match the range fields of `QuotationFilter`, because `changeRange` uses them as
 * keys.
 */
type RangeField = 'expiryDate' | 'issueDate';

/** The dialog in which the user filters the list of quotations. Its result is the new filter. */
@Component({
  selector: 'app-filter-quotation',
  templateUrl: './filter-quotation-component.html',
  styleUrl: './filter-quotation-component.css',
  imports: [
    ClearButtonComponent,
    IonButton,
    IonIcon,
    IonInput,
    IonSelect,
    IonSelectOption,
    OverlayFrameComponent,
    SearchCustomersComponent,
    TranslatePipe,
  ],
})
export class FilterQuotationComponent {
  readonly overlay = inject<OverlayRef<QuotationFilter>>(OverlayRef);
  private readonly quotations = inject(QuotationService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly user = inject(SignedInUser);
  private readonly overlays = inject(OverlayService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  protected readonly icons = { remove: trashOutline };
  protected readonly ranges: readonly { readonly name: RangeField; readonly label: string }[] = [
    { name: 'expiryDate', label: 'Expiry Date' },
    { name: 'issueDate', label: 'Issue Date' },
  ];
  /**
   * A template can reach only members of its class, so the imported function is exposed here.
   */
  protected readonly rangeText = rangeText;

  /** The filter that is already applied to the list of quotations when the dialog opens. */
  readonly filterQuoteDetail = input<QuotationFilter>({});
  /**
   * A linked signal can be written to, but starts again from the input whenever the input changes.
   */
  protected readonly filter = linkedSignal(() => this.filterQuoteDetail());
  /**
   * The text in the search field for customers. Empty if a customer has been chosen, because the dialog then shows the
   * customer's name instead of the search field.
   */
  protected readonly typedName = linkedSignal(() => {
    // `customerName` is also set when a customer was chosen, so only `customer` tells a choice
    // from typed text.
    const { customer, customerName = '' } = this.filterQuoteDetail();
    return customer ? '' : customerName;
  });
  /**
   * Counts chips instead of fields, because cleared conditions can stay in the filter as empty
   * values. For example, a null customer with an empty name needs no reset.
   */
  protected readonly isResetRequired = computed(() => chipsOf(this.filter()).length > 0);

  /**
   * The default value lets `updateLocationValue` search the list even while it is loading.
   */
  protected readonly locations = resource({
    defaultValue: [],
    loader: async () => (await this.user.load())?.locations ?? [],
  });
  /**
   * Starts the request early and keeps its promise, so opening the sheet again doesn't send
   * another one. This field must stay below `quotations`, which `fetchUsers` uses immediately.
   */
  private readonly users = this.fetchUsers();

  constructor() {
    inject(UsageEvents).showScreen('QuotationFilter');
  }

  protected change(changes: QuotationFilter): void {
    // A key that is present with the value undefined overwrites the old condition and so clears
    // it. Keys that are absent keep their condition.
    this.filter.update((filter) => ({ ...filter, ...changes }));
  }

  protected onSelectCustomer(customer: Customer | null): void {
    // Both fields change together, so the name of an earlier customer can't remain. Null clears
    // both.
    this.change({ customer, customerName: customer?.name ?? '' });
  }

  protected async openCreatedByModel(): Promise<void> {
    // The sheet opens only after the users have arrived. If loading failed, it opens with an empty
    // list.
    const chosen = await this.overlays.openSheet(SearchCountryComponent, {
      inputs: {
        countries: await this.users,
        heading: this.text('Created by'),
        searchLabel: this.text('Search Created By'),
      },
      tall: true,
    });
    // The filter keeps the name of the user, not an id, because `createdBy` is both the text of
    // the chip and the value in the query.
    if (chosen) this.change({ createdBy: chosen.selectCountry.name });
  }

  protected updateLocationValue(id: number): void {
    // An unknown id finds nothing, which removes the location from the filter. Otherwise, the id
    // is kept for the query and the name for the chip.
    const location = this.locations.value().find((one) => one.id === id);
    this.change({ location: location && { id, value: location.name } });
  }

  /** Lets the user filter by a range of expiry dates or issue dates. The current month is preselected. */
  protected async showDate(field: RangeField): Promise<void> {
    if (!this.connection.isOnline) {
      await this.messages.offline();
      return;
    }
    // Both signals are new each time, so changes to them in the sheet don't reach the filter. Only
    // the returned range does.
    const range = signal<DateRange | null>(presetRange('thisMonth', new Date()));
    const preset = signal<string>(datePresets.thisMonth.label);
    const picked = await this.overlays.openSheet(DatetimeRangePickerComponent, {
      inputs: {
        appliedFilters: {
          // These functions hand over the signals themselves, not their current values.
          dateInstance: () => ({ value: range }),
          dateSelectionType: () => ({ value: preset }),
        },
        showYesterdayOpt: false,
        showLastSevenDaysOpt: false,
        showLastThirtyDaysOpt: false,
        showLastMonthOpt: false,
        showThisWeekOpt: true,
      },
      breakpoints: [0, 0.8, 1],
    });
    if (picked) this.changeRange(field, picked.date);
  }

  protected changeRange(field: RangeField, range: DateRange | undefined): void {
    // TypeScript doesn't check a computed key of a union type against the filter's fields, so the
    // type of `field` is what keeps the key valid. An undefined range removes the condition.
    this.change({ [field]: range });
  }

  protected resetFilter(): void {
    this.filter.set({});
    // The typed text depends on the input, not on the draft, so clearing the filter alone would
    // leave it in the search field.
    this.typedName.set('');
  }

  /** Loads the users for the field "Created by". Returns an empty list if they can't be loaded. */
  private async fetchUsers(): Promise<readonly QuotationUser[]> {
    try {
      // `await` is needed here. Without it, a failed request would skip the `catch` and reject the
      // promise in `users`.
      return await answerOf(this.quotations.getQuoteDropdownLists());
    } catch (error) {
      console.warn('The users for the quotation filter could not be loaded.', error);
      return [];
    }
  }
}
