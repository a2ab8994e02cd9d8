import { afterRenderEffect, Component, computed, ElementRef, inject, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cartOutline, trashOutline } from 'ionicons/icons';
import { isTablet } from '../../components/page/is-tablet';
import { StateComponent } from '../../components/state-component';
import { SwipeRowComponent } from '../../components/swipe-row-component';
import type { CartLine } from '../../sale/cart/cart-line';
import { CartQuestions } from '../../sale/cart/cart-questions';
import { injectMayDelete } from '../../sale/cart/checks/inject-may-delete';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SaleLineComponent } from './sale-line-component';

/**
 * The lines of the cart. A tap on a line emits `chosen`. To delete a line, the user swipes the line on a phone, or taps
 * the button beside the line on a tablet. Only users with the permission to delete lines can do this.
 */
@Component({
  selector: 'app-summary-lines',
  template: `
    @for (line of cart.lines(); track line.cartToken) {
      <app-swipe-row
        [action]="'Delete' | translate"
        [icon]="icons.delete"
        [disabled]="isTablet || !mayDelete()"
        (acted)="delete(line)"
      >
        <app-sale-line
          [line]="line"
          [isRefused]="refusedLines().has(line.cartToken)"
          (chosen)="chosen.emit(line)"
        />
        @if (isTablet && mayDelete()) {
          <ion-button
            class="icon-button delete-line"
            slot="end"
            fill="clear"
            color="medium"
            [attr.aria-label]="('Delete' | translate) + ' ' + line.name"
            (click)="delete(line)"
          >
            <ion-icon slot="icon-only" [icon]="icons.delete" aria-hidden="true" />
          </ion-button>
        }
      </app-swipe-row>
    } @empty {
      <app-state [icon]="icons.empty" [text]="'Cart is empty' | translate" />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    app-state {
      min-block-size: 12rem;
    }
    .delete-line {
      align-self: stretch;
      block-size: auto;
      margin: 0;
      border-block-start: 1px solid var(--till-border);
    }
  `,
  imports: [IonButton, IonIcon, SaleLineComponent, StateComponent, SwipeRowComponent, TranslatePipe],
})
export class SummaryLinesComponent {
  protected readonly cart = inject(SaleCartService);
  private readonly questions = inject(CartQuestions);

  readonly chosen = output<CartLine>();

  protected readonly icons = { delete: trashOutline, empty: cartOutline };
  protected readonly isTablet = isTablet();
  protected readonly mayDelete = injectMayDelete();
  protected readonly refusedLines = computed(
    () => new Set(this.cart.totals().refusedLines.map(({ cartToken }) => cartToken)),
  );

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const newest = computed(() => this.cart.lines()[0]?.cartToken);
    // The newest line is at the top. Scroll there, so that the cashier sees the product that was just added.
    afterRenderEffect(() => {
      if (newest()) list.scrollTop = 0;
    });
  }

  protected delete(line: CartLine): void {
    void this.questions.deleteLine(line);
  }
}
