import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline } from 'ionicons/icons';
import { DayTimeComponent } from '../../components/date-range/day-time-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { isTablet } from '../../components/page/is-tablet';
import type { Totals } from '../../components/products/totals-rows';
import { UsageEvents } from '../../core/session/usage-events';
import { QuotationDocuments } from '../document/quotation-documents';
import { subtotalOf, sumOfPromotions } from '../document/quoted-amounts';
import type { Quotation } from '../quotation';
import { quotationNumber } from '../quotation-number';
import { QuotedProductsComponent } from '../quoted-products-component';
import { quotedRows } from './quoted-rows';

/**
 * A dialog that shows a quotation. Its result is "convert" if the cashier wants to put the quoted products into the
 * cart.
 */
@Component({
  selector: 'app-quote-details',
  templateUrl: './quote-details-component.html',
  styleUrls: ['../sections.css', './quote-details-component.css'],
  imports: [
    DatePipe,
    DayTimeComponent,
    IonButton,
    IonIcon,
    OverlayFrameComponent,
    QuotedProductsComponent,
    TranslatePipe,
  ],
})
export class QuoteDetailsComponent {
  readonly overlay = inject<OverlayRef<'convert'>>(OverlayRef);
  protected readonly documents = inject(QuotationDocuments);

  protected readonly icons = { open: chevronDownOutline };
  protected readonly isTablet = isTablet();

  readonly quoteData = input.required<Quotation>();

  protected readonly number = computed(() => quotationNumber(this.quoteData()));
  protected readonly rows = computed(() => quotedRows(this.quoteData()));
  protected readonly totals = computed((): Totals => {
    const quotation = this.quoteData();
    const { VariantToQuotations: lines = [] } = quotation;
    // Add up the promotion discounts for the separate row in the dialog. Leave out promotions that have ended and
    // products that have been deleted. The customer still gets these discounts, because they are already subtracted in
    // the subtotal.
    const promotions = sumOfPromotions(
      lines.filter(({ ProductVariant: variant }) => variant),
      ({ endDate }) => !endDate || Date.parse(endDate) >= Date.now(),
    );
    return {
      subtotal: subtotalOf(quotation, promotions),
      discount: quotation.totalDiscount,
      promotions,
      tax: quotation.totalTax,
      total: quotation.totalPriceTaxInclusive,
    };
  });

  constructor() {
    inject(UsageEvents).showScreen('QuoteDetails');
  }
}
