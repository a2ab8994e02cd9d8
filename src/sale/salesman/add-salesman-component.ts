/*
 * Lets the cashier choose a salesman and writes the choice to the cart only on saving. Until then,
 * tapping a row or Unassign changes just the signal selectedSalesMan, so cancelling leaves the
 * cart as it was. The salesman that the cart had at opening is kept beside it, because saving
 * without a selection means removing that one. The rows come from the users in the store, filtered
 * by the search term.
 */
import { Component, computed, inject, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { personOutline } from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { SearchFieldComponent } from '../../components/search-field-component';
import { StateComponent } from '../../components/state-component';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { SaleCartService } from '../cart/sale-cart-service';
import { DashboardState } from '../look-ups/dashboard-state';
import { findSalesmen } from './find-salesmen';
import type { AssignedSalesman } from './salesman';

/** The dialog in which the cashier selects or removes the salesman to whom the sale is assigned. */
@Component({
  selector: 'app-add-salesman',
  template: `
    <app-overlay-frame [heading]="'Add salesman to this sale' | translate">
      <p>{{ 'Select salesman to assign this selling process for' | translate }}.</p>
      <app-search-field [label]="'Search by salesman name' | translate" [(term)]="term" />
      <div class="list">
        @for (user of found(); track user.id) {
          <app-list-row
            [heading]="user.name"
            [class.selected]="user.id === selectedSalesMan()?.id"
            (chosen)="selectedSalesMan.set({ id: user.id, name: user.name })"
          >
            @if (user.id === selectedSalesMan()?.id) {
              <ion-button fill="clear" (click)="selectedSalesMan.set(null)">
                {{ 'Unassign' | translate }}
              </ion-button>
            }
          </app-list-row>
        } @empty {
          <app-state [icon]="icons.none" [text]="'No data found' | translate" />
        }
      </div>
      <ion-button mainAction fill="outline" (click)="overlay.cancel()">{{ 'Cancel' | translate }}</ion-button>
      <ion-button
        id="save-salesman"
        mainAction
        [disabled]="!selectedSalesMan() && !assigned"
        (click)="assignSalesMan()"
      >
        {{ 'Save' | translate }}
      </ion-button>
    </app-overlay-frame>
  `,
  styles: `
    p {
      margin: 0 0 var(--till-space-3);
      color: var(--till-text-muted);
    }
    .list {
      margin: var(--till-space-2) calc(-1 * var(--till-space-4)) 0;
    }
    .selected {
      background: var(--till-accent-soft);
    }
  `,
  imports: [
    IonButton,
    ListRowComponent,
    OverlayFrameComponent,
    SearchFieldComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class AddSalesmanComponent {
  readonly overlay = inject(OverlayRef);
  private readonly cart = inject(SaleCartService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  /**
   * A signal of the store, so the list is also computed again when the users change while the
   * dialog is open.
   */
  private readonly users = inject(Store).selectSignal(DashboardState.getAllStoreUsers);

  protected readonly icons = { none: personOutline };
  /**
   * Read once when the dialog opens, so it still holds the previous salesman after the cart has
   * changed. It has to be declared before selectedSalesMan, which starts with its value.
   */
  protected readonly assigned = this.cart.salesman();
  /**
   * With null, no one is selected. Saving is then possible only if the cart had a salesman to
   * remove.
   */
  protected readonly selectedSalesMan = signal<AssignedSalesman | null>(this.assigned);
  protected readonly term = signal('');
  /**
   * The users that match the search term, with the selected user at the top. The list is sorted again only when the
   * search term changes, not when the cashier selects another user, so that the rows don't move under the cashier's
   * finger.
   */
  protected readonly found = computed(() =>
    findSalesmen(this.users(), this.term(), untracked(this.selectedSalesMan)?.id),
  );

  protected async assignSalesMan(): Promise<void> {
    // Read once, so that the cart and the message use the same choice even though closing the
    // dialog is awaited in between.
    const selected = this.selectedSalesMan();
    this.cart.setSalesman(selected);
    // The message waits until the dialog has closed. The cart has already been changed by then.
    await this.overlay.close();

    // After a removal, selected is null, so the name of the previous salesman is shown.
    const name = (selected ?? this.assigned)?.name ?? '';
    const outcome = selected
      ? '“{{name}}” has been assigned successfully as salesman'
      : '“{{name}}” removed as salesman successfully';
    await this.messages.normal(this.text(outcome, { name }), true);
  }
}
