/*
 * Shows one promotion as a single row with a checkbox, a button that opens the details, and a
 * total. The component keeps no state of its own: whether the row is ticked or open comes in
 * through inputs, and a click only emits an output, so the parent has to feed the new value back.
 * The two lists of the group are joined into one, which supplies both the row's title and the
 * detail lines. The amounts are calculated elsewhere and matched to the detail lines by position.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, chevronDownOutline } from 'ionicons/icons';
import { BadgeComponent } from '../../components/badge-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { CountedPipe } from '../../core/text/counted';
import type { ReturnPromotionGroup } from './lines/return-line';
import type { GroupAmount } from './row-amounts';

/**
 * A row on the return page for products that were sold together in one promotion. They can only be returned together.
 */
@Component({
  selector: 'app-return-group',
  template: `
    <div class="row">
      <label class="check">
        <input
          #box
          type="checkbox"
          [disabled]="group().returned || group().isDigital"
          [checked]="selected()"
          [attr.aria-label]="label()"
          (change)="selectedChange.emit(box.checked)"
        />
      </label>
      <button
        type="button"
        class="opener tap-area"
        [attr.aria-expanded]="expanded()"
        (click)="toggled.emit()"
      >
        <span class="title" [class.struck]="group().returned"
          ><bdi>{{ label() }}</bdi></span
        >
        @if (group().returned) {
          <span class="returned">
            <ion-icon [icon]="icons.returned" aria-hidden="true" /> {{ 'Returned' | translate }}
          </span>
        }
        <ion-icon class="chevron" [icon]="icons.open" aria-hidden="true" />
      </button>
      <span class="quantity amount" dir="ltr">1 / 1</span>
      <app-amount class="total" [value]="amount()?.total ?? 0" />
    </div>
    @if (expanded()) {
      <div class="details">
        <dl>
          @for (part of parts(); track $index) {
            <div>
              <dt>
                <bdi class="amount">{{ part.quantity }} X</bdi>&ngsp;<bdi>{{ part.line.name }}</bdi>
                @if (part.line.packRate) {
                  <app-badge>{{ part.line.packRate | counted: 'item/pack' : 'items/pack' }}</app-badge>
                }
                ({{ 'SKU' | translate }} <bdi>{{ part.line.sku }}</bdi>)
              </dt>
              <dd><app-amount [value]="amount()?.parts?.[$index] ?? 0" /></dd>
            </div>
            @if (part.line.extras.length > 0) {
              <div>
                <dt>{{ 'Extra Options' | translate }}</dt>
              </div>
            }
            @for (extra of part.line.extras; track $index) {
              <div>
                <dt>+ {{ extra.quantity * part.quantity }} {{ extra.name }}</dt>
                <dd><app-amount [value]="extra.quantity * part.quantity * extra.price" /></dd>
              </div>
            }
          }
        </dl>
      </div>
    }
  `,
  styleUrls: ['../../components/tap-area.css', './return-row.css'],
  imports: [AmountComponent, BadgeComponent, CountedPipe, IonIcon, TranslatePipe],
})
export class ReturnGroupComponent {
  protected readonly icons = { open: chevronDownOutline, returned: checkmarkCircle };

  /**
   * The box is disabled for a group that is already returned or is digital, but its details can
   * still be opened.
   */
  readonly group = input.required<ReturnPromotionGroup>();
  readonly selected = input(false);
  /**
   * May be undefined as long as there are no amounts. The row then shows 0 for the total and for
   * each part.
   */
  readonly amount = input.required<GroupAmount | undefined>();
  readonly expanded = input(false);

  readonly toggled = output();
  readonly selectedChange = output<boolean>();

  /**
   * The order matters: the template looks up the amount of a part by its index in this list, so
   * `amount().parts` has to list the `xVariants` first and then the `yVariants`. Sorting or
   * filtering here would put amounts next to the wrong products.
   */
  readonly parts = computed(() => [...this.group().xVariants, ...this.group().yVariants]);
  /**
   * Joins quantity and name of each part. Two mugs and one plate become "2 Mug + 1 Plate". It is
   * also the checkbox's accessible name, because the box has no visible text of its own.
   */
  readonly label = computed(() =>
    this.parts()
      .map(({ quantity, line }) => `${quantity} ${line.name}`)
      .join(' + '),
  );
}
