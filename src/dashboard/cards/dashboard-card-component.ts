import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { Figures } from '../figures';
import { FiguresStateComponent } from './figures-state-component';
import { InfoButtonComponent } from './info-button-component';

/**
 * The frame of every dashboard card. It shows an icon, a heading, an optional info button, and a placeholder while the
 * figures are loading.
 */
@Component({
  selector: 'app-dashboard-card',
  template: `
    <header>
      <ion-icon [icon]="icon()" aria-hidden="true" />
      <h2>{{ heading() | translate }}</h2>
      @if (explanation(); as text) {
        <app-info-button [text]="text" />
      }
    </header>
    @if (figures(); as figures) {
      <app-figures-state [figures]="figures" [placeholderCount]="placeholderCount()" />
    }
    <ng-content />
  `,
  styleUrl: './dashboard-card-component.css',
  imports: [FiguresStateComponent, InfoButtonComponent, IonIcon, TranslatePipe],
})
export class DashboardCardComponent {
  readonly icon = input.required<string>();
  /** The translation key of the heading. */
  readonly heading = input.required<string>();
  /** The translation key of the text behind the info button. If this is `undefined`, the card has no info button. */
  readonly explanation = input<string>();
  readonly figures = input<Figures<unknown>>();
  readonly placeholderCount = input(1);
}
