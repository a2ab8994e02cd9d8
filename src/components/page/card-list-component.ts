import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudOfflineOutline } from 'ionicons/icons';
import { SkeletonComponent } from '../skeleton-component';
import { StateComponent } from '../state-component';
import { EndlessScrollComponent } from './endless-scroll-component';

export type ListStatus = 'loading' | 'loaded' | 'failed';

/**
 * A scrolling list of cards. The parent passes the cards as content, and loads more when the list reports that the user
 * has reached the end.
 */
@Component({
  selector: 'app-card-list',
  template: `
    <ng-content select="[above]" />
    <div class="cards"><ng-content /></div>
    @switch (status()) {
      @case ('loading') {
        @if (count() === 0) {
          <app-skeleton shape="lines" [count]="6" />
        }
      }
      @case ('failed') {
        <app-state
          [icon]="failedIcon"
          [text]="failedText()"
          [action]="'Retry' | translate"
          (acted)="retried.emit()"
        />
      }
      @case ('loaded') {
        @if (count() === 0) {
          <app-state [icon]="emptyIcon()" [text]="emptyText()" />
        }
      }
    }
    <app-endless-scroll
      [hasMore]="hasMore()"
      [count]="count()"
      [isPaused]="status() !== 'loaded'"
      [fetchMore]="fetchMore()"
      [loadingText]="loadingText()"
    />
  `,
  styles: `
    :host {
      display: block;
      box-sizing: border-box;
      min-block-size: 100%;
      padding: var(--till-space-4);
    }
    .cards {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 21rem), 1fr));
      gap: var(--till-space-3);
    }
  `,
  imports: [EndlessScrollComponent, SkeletonComponent, StateComponent, TranslatePipe],
})
export class CardListComponent {
  protected readonly failedIcon = cloudOfflineOutline;

  readonly status = input.required<ListStatus>();
  readonly count = input.required<number>();
  readonly hasMore = input(false);
  /**
   * Loads the next cards. The promise must never reject. Otherwise the list would wait for these cards forever and
   * never load any more.
   */
  readonly fetchMore = input.required<() => Promise<void>>();
  readonly loadingText = input.required<string>();
  readonly failedText = input.required<string>();
  readonly emptyText = input.required<string>();
  readonly emptyIcon = input.required<string>();

  readonly retried = output();
}
