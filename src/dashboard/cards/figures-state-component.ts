import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SkeletonComponent } from '../../components/skeleton-component';
import type { Figures } from '../figures';

/**
 * Shows a placeholder until the figures are loaded. If loading has failed, shows an error message with a button to
 * retry.
 */
@Component({
  selector: 'app-figures-state',
  template: `
    @if (figures().hasFailed()) {
      <p role="status">
        {{ 'The data could not be loaded' | translate }}
        <button type="button" class="text-link" (click)="figures().retry()">{{ 'Retry' | translate }}</button>
      </p>
    } @else if (figures().value() === undefined) {
      <app-skeleton shape="lines" [count]="placeholderCount()" />
    }
  `,
  styles: `
    p {
      margin: 0;
      color: var(--till-text-muted);
    }
  `,
  imports: [SkeletonComponent, TranslatePipe],
})
export class FiguresStateComponent {
  readonly figures = input.required<Figures<unknown>>();
  /** How many grey placeholders to show while the figures are loading. Each one looks like two lines of text. */
  readonly placeholderCount = input(1);
}
