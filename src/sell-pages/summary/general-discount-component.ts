import { Component, computed, inject, linkedSignal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ChoiceRowComponent } from '../../components/choice-row-component';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { DiscountType } from '../../core/app-constants';
import { CartMessageService } from '../../sale/cart/cart-message-service';
import type { Refusal } from '../../sale/cart/checks/refusal';
import { type GeneralDiscount, noGeneralDiscount } from '../../sale/cart/sale-cart';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { checkGeneralDiscount, getDiscountBase } from '../../sale/cart/totals/general-discount';
import { playScanBeep } from '../../sale/play-scan-beep';

/**
 * A field for a discount on the whole cart. The discount takes effect as the cashier types, so there is no button to
 * confirm it.
 */
@Component({
  selector: 'app-general-discount',
  template: `
    <app-choice-row
      [label]="'Discount' | translate"
      [choices]="[
        { value: types.PERCENTAGE, label: '%' },
        { value: types.FIXED, label: 'SR' | translate },
      ]"
      [chosen]="type()"
      (chosenChange)="changeView($event)"
    />
    <app-amount-field
      inputId="general-discount"
      [label]="'Discount' | translate"
      [percent]="type() === types.PERCENTAGE"
      [disabled]="isOff()"
      [value]="amount()"
      [error]="refusal()"
      (valueChange)="give($event)"
      (keydown.enter)="leave($event)"
    >
      @if (amount()) {
        <app-clear-button (click)="give(null)" />
      }
    </app-amount-field>
    <p aria-live="polite">
      @if (cart.isDiscountIdle()) {
        {{ 'Not applied: the products’ own discounts are higher' | translate }}
      }
    </p>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      column-gap: var(--till-space-2);
    }
    app-choice-row {
      flex: none;
      gap: var(--till-space-1);
      padding: var(--till-space-1) 0;
    }
    /* In a narrow cart, the field gets a row of its own, so that the number, "Clear" and the unit fit side by side. */
    app-amount-field {
      flex: 1 0 min(13rem, 100%);
      min-inline-size: 0;
    }
    p {
      flex-basis: 100%;
      margin: 0;
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
    }
    p:not(:empty) {
      padding-block-start: var(--till-space-1);
    }
  `,
  imports: [AmountFieldComponent, ChoiceRowComponent, ClearButtonComponent, TranslatePipe],
  host: { '[inert]': 'isOff()' },
})
export class GeneralDiscountComponent {
  protected readonly cart = inject(SaleCartService);
  private readonly messages = inject(CartMessageService);

  protected readonly types = DiscountType;

  protected readonly isOff = computed(() => this.cart.isEmpty() || this.cart.isLocked());
  private readonly given = computed(() =>
    this.cart.isEmpty() ? noGeneralDiscount : this.cart.enteredDiscount(),
  );
  /**
   * The type that this field shows for the discount: % or SAR. The cart doesn't store the type of a discount of 0. So
   * until the cashier types an amount, this signal keeps the type that the cashier has chosen. Otherwise, a cashier who
   * chooses SAR and types "50" would give a discount of 50 %.
   */
  protected readonly type = linkedSignal<GeneralDiscount, GeneralDiscount['type']>({
    source: this.given,
    computation: (given, previous) =>
      previous && given.amount === 0 && !this.cart.isEmpty() ? previous.value : given.type,
  });
  /**
   * The number in the field. This is usually the discount of the cart. If the cashier types 0 or a number that isn't
   * allowed, the cart has no discount, but the number stays in the field.
   */
  protected readonly amount = linkedSignal<GeneralDiscount, number | null>({
    source: this.given,
    computation: ({ amount }, previous) =>
      previous && ((previous.value ?? 0) === amount || this.check(previous.value))
        ? previous.value
        : amount || null,
  });
  protected readonly refusal = computed(() => {
    const refusal = this.check(this.amount());
    return refusal && this.messages.textOf(refusal);
  });

  /**
   * Takes the focus off the discount field when the cashier presses Enter. On a tablet, the field stays on the screen
   * beside the products and would keep the focus, so the next scanned code could be typed into it as a discount.
   */
  protected leave({ target }: Event): void {
    if (target instanceof HTMLInputElement) target.blur();
    if (this.refusal()) playScanBeep();
  }

  protected changeView(type: GeneralDiscount['type']): void {
    this.type.set(type);
    this.amount.set(null);
    void this.cart.setGeneralDiscount({ type, amount: 0 });
  }

  protected give(typed: number | null): void {
    this.amount.set(typed);
    const amount = this.check(typed) ? 0 : (typed ?? 0);
    void this.cart.setGeneralDiscount({ type: this.type(), amount });
  }

  private check(typed: number | null): Refusal | undefined {
    if (this.cart.isEmpty()) return undefined;
    return checkGeneralDiscount(
      { type: this.type(), amount: typed ?? 0 },
      getDiscountBase(this.cart.lines()),
    );
  }
}
