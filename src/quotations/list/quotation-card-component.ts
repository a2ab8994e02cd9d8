/*
 * Takes a quotation and two progress flags from its parent and reports back through outputs that
 * carry no value, so a parent that shows several cards has to bind each handler to that card's own
 * quotation.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { DayTimeComponent } from '../../components/date-range/day-time-component';
import { DocumentCardHeadComponent } from '../../components/page/document-card-head-component';
import type { Quotation } from '../quotation';
import { quotationNumber } from '../quotation-number';

/** One quotation in the list, with its buttons. A tap outside the buttons opens the quotation. */
@Component({
  selector: 'app-quotation-card',
  templateUrl: './quotation-card-component.html',
  styleUrls: ['../../components/tap-area.css', '../../components/page/card.css'],
  imports: [DayTimeComponent, DatePipe, DocumentCardHeadComponent, IonButton, TranslatePipe],
})
export class QuotationCardComponent {
  readonly quotation = input.required<Quotation>();
  readonly isPrinting = input(false);
  readonly isSharing = input(false);

  readonly chosen = output();
  readonly printed = output();
  readonly shared = output();
  readonly converted = output();

  /**
   * The date is formatted without an explicit time zone, so it follows the time zone of the
   * device.
   */
  protected readonly number = computed(() => quotationNumber(this.quotation()));
}
