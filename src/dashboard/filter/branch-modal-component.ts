/*
 * Lists the branches of the dashboard's filter with a search field and a checkbox for all of them.
 * The modal keeps only the search term itself. Each tick goes straight to the filter service,
 * whose `branches` signal then updates the list and the checkboxes. Because the service is shared
 * with the dashboard, closing the sheet needs no result.
 */
import { Component, computed, input, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { locationOutline, storefrontOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { SearchFieldComponent } from '../../components/search-field-component';
import { StateComponent } from '../../components/state-component';
import { injectText } from '../../core/text/inject-text';
import type { DashboardFilterService } from '../dashboard-filter-service';

/**
 * Lets the user choose branches. Selecting or clearing a branch updates the dashboard immediately, so there is no
 * button to confirm the choice.
 */
@Component({
  selector: 'app-branch-modal',
  template: `
    <app-overlay-frame [heading]="'Branches' | translate">
      <div class="search">
        <ion-checkbox
          id="all-branches"
          [checked]="isAllSelected()"
          [attr.aria-label]="'All' | translate"
          (ionChange)="selectAll($event.detail.checked)"
        />
        <app-search-field [label]="'Search' | translate" [(term)]="term" />
      </div>
      @for (branch of shown(); track branch.id) {
        <ion-checkbox
          labelPlacement="end"
          justify="start"
          [checked]="branch.isSelected"
          (ionChange)="checkboxClick($event.detail.checked, branch.id)"
        >
          <span class="branch">
            <ion-icon [icon]="branch.isShop ? icons.shop : icons.location" aria-hidden="true" />
            <bdi>{{ branch.name | translate }}</bdi>
          </span>
        </ion-checkbox>
      } @empty {
        <app-state [icon]="icons.location" [text]="'No data found' | translate" />
      }
    </app-overlay-frame>
  `,
  styleUrl: './branch-modal-component.css',
  imports: [IonCheckbox, IonIcon, OverlayFrameComponent, SearchFieldComponent, StateComponent, TranslatePipe],
})
export class BranchModalComponent {
  private readonly text = injectText();
  protected readonly icons = { location: locationOutline, shop: storefrontOutline };

  /**
   * Handed over by the component that opens the modal, so that both work on the same instance. A
   * separate instance would take the ticks without changing the dashboard.
   */
  readonly filter = input.required<DashboardFilterService>();
  protected readonly term = signal('');

  /**
   * Compares the term with the translated name, which is what the user sees, and ignores upper and
   * lower case. An empty term matches every branch.
   */
  protected readonly shown = computed(() => {
    const term = this.term().trim().toLowerCase();
    const nameOf = (name: string) => this.text(name).toLowerCase();
    return this.filter()
      .branches()
      .filter(({ name }) => nameOf(name).includes(term));
  });
  /**
   * Looks only at the branches that match the search: if two of five match and both are ticked,
   * this is `true` whatever the other three are. It is also `true` if none matches.
   */
  protected readonly isAllSelected = computed(() => this.shown().every(({ isSelected }) => isSelected));

  checkboxClick(isSelected: boolean, id: string): void {
    this.filter().tick([id], isSelected);
  }

  /** Ticks or unticks all branches that match the text in the search field. The other branches stay as they are. */
  selectAll(isSelected: boolean): void {
    // One call with all IDs changes the filter once. If this leaves no branch ticked, the filter's
    // `chosen` falls back to all branches.
    this.filter().tick(
      this.shown().map(({ id }) => id),
      isSelected,
    );
  }
}
