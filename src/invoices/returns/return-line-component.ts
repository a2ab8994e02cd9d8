import { afterNextRender, Component, computed, inject, Injector, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircleOutline, checkmarkCircle, chevronDownOutline } from 'ionicons/icons';
import { BadgeComponent } from '../../components/badge-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { NumberInput } from '../../components/numbers/number-input';
import { quantityNotation } from '../../components/numbers/number-notation';
import { MessageService } from '../../core/messages/message-service';
import { CountedPipe } from '../../core/text/counted';
import { injectText } from '../../core/text/inject-text';
import type { ReturnLine, ReturnTrack } from './lines/return-line';
import type { ReturnedTrack } from './refund/returned-units';
import { type ChosenLine, isPackBroken, unitsInTracks } from './return-choice';

/**
 * A row on the return page for one line of the sale. The cashier ticks the row and enters a quantity, or chooses serial
 * numbers or batches.
 */
@Component({
  selector: 'app-return-line',
  templateUrl: './return-line-component.html',
  styleUrls: ['../../components/tap-area.css', './return-row.css'],
  imports: [AmountComponent, BadgeComponent, CountedPipe, IonIcon, NumberInput, TranslatePipe],
})
export class ReturnLineComponent {
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly injector = inject(Injector);

  protected readonly icons = {
    open: chevronDownOutline,
    returned: checkmarkCircle,
    warning: alertCircleOutline,
  };
  protected readonly notation = quantityNotation;

  readonly line = input.required<ReturnLine>();
  readonly chosen = input.required<ChosenLine>();
  /**
   * How many units of this line the cashier returns as part of a promotion. Products that were sold together in a
   * promotion, such as "buy 2, get 1 free", can only be returned together.
   */
  readonly inGroups = input(0);
  readonly amount = input.required<number>();
  /** The price of one unit with tax, including its extras, such as cheese on a burger. */
  readonly unitPrice = input.required<number>();
  readonly expanded = input(false);
  /**
   * Whether a quantity that is too high is reduced to the maximum. If this is `false`, the quantity becomes 0 instead,
   * and the cashier sees a message.
   */
  readonly clampsQuantity = input(false);

  readonly toggled = output();
  readonly selectedChange = output<boolean>();
  readonly quantityChange = output<number>();
  readonly trackChange = output<ReturnedTrack>();

  readonly isTracked = computed(() => this.line().tracks.length > 0);
  readonly isReturned = computed(() => this.line().returned && !this.line().hide);
  readonly isFixed = computed(
    () => this.isTracked() || this.line().isDigital || this.line().returned || this.line().maxToReturn === 0,
  );
  /**
   * The second number in "1 / 3": how many units of this row the cashier can choose. If all units have already been
   * returned, it is the number of units sold, so that the row shows "3 / 3". For a product with serial numbers or
   * batches, it includes units that are returned as part of a promotion such as "buy 2, get 1 free", because their
   * serial numbers or batches are chosen in this row, too.
   */
  readonly most = computed(() => {
    const { soldQuantity, maxToReturn } = this.line();
    if (this.isReturned()) return soldQuantity;
    return this.isTracked() ? maxToReturn + this.inGroups() : maxToReturn;
  });
  readonly shownQuantity = computed(() => {
    if (this.isReturned()) return this.line().soldQuantity;
    const { quantity: typed, tracks } = this.chosen();
    return tracks.length === 0 ? typed : unitsInTracks(this.line(), tracks);
  });
  /**
   * The number in the quantity field that the cashier is typing into, and the batch that the field belongs to. The field
   * of the whole line has no `trackNo`. The refund changes with every digit, but the field keeps the typed text until
   * the cashier leaves the field, even if the field is empty or the number is too high. A refused number counts as 0.
   */
  private readonly typing = signal<
    { trackNo?: string; number: number | null; isRefused: boolean } | undefined
  >(undefined);
  readonly isPackBroken = computed(() => isPackBroken(this.line(), this.chosen()));

  readonly extrasPrice = computed(() =>
    this.line().extras.reduce((sum, { quantity, price }) => sum + quantity * price, 0),
  );

  /** Returns the number for a quantity field: the typed number while the cashier is typing, otherwise `quantity`. */
  numberIn(quantity: number, trackNo?: string): number | null {
    const typing = this.typing();
    return typing && typing.trackNo === trackNo ? typing.number : quantity;
  }

  typeQuantity(typed: number | null): void {
    const { maxToReturn } = this.line();
    const quantity = typed ?? 0;
    const isRefused = quantity > maxToReturn && !this.clampsQuantity();
    this.typing.set({ number: typed, isRefused });
    this.quantityChange.emit(isRefused ? 0 : Math.min(quantity, maxToReturn));
  }

  isChosen({ trackNo }: ReturnTrack): boolean {
    return this.chosen().tracks.some((track) => track.trackNo === trackNo);
  }

  quantityOf({ trackNo, maxToReturn }: ReturnTrack): number {
    return this.chosen().tracks.find((track) => track.trackNo === trackNo)?.quantity ?? maxToReturn;
  }

  chooseTrack({ trackNo, maxToReturn }: ReturnTrack, isChosen: boolean): void {
    this.trackChange.emit({ trackNo, quantity: isChosen ? maxToReturn : 0 });
  }

  typeBatchQuantity({ trackNo, maxToReturn }: ReturnTrack, typed: number | null): void {
    const quantity = typed ?? 0;
    const isRefused = quantity > maxToReturn;
    this.typing.set({ trackNo, number: typed, isRefused });
    this.trackChange.emit({ trackNo, quantity: isRefused ? 0 : quantity });
  }

  /**
   * Replaces the typed number with the quantity that is really returned. Call this when the cashier has left the field.
   * If the typed number was refused, the cashier sees a message.
   */
  finishTyping(): void {
    if (this.typing()?.isRefused) {
      const key = 'Return Quantity Must be greater than zero and equal or less than sold quantity';
      void this.messages.error(this.text(key));
    }
    // Angular updates the field only if the number differs from the last rendered one. If the cashier leaves the field
    // right after the last keystroke, the typed number hasn't been rendered yet. So wait for the next rendering.
    afterNextRender(() => this.typing.set(undefined), { injector: this.injector });
  }
}
