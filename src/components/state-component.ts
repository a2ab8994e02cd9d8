import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/**
 * Fills a page whose content is still loading, is empty or couldn't be loaded. Shows an icon or a spinner, a sentence
 * and an optional button.
 */
@Component({
  selector: 'app-state',
  template: `
    @if (icon(); as icon) {
      <ion-icon [icon]="icon" aria-hidden="true" />
    } @else {
      <ion-spinner name="crescent" />
    }
    <p>{{ text() }}</p>
    @if (action(); as action) {
      <ion-button fill="outline" (click)="acted.emit()">{{ action }}</ion-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: var(--till-space-4);
      box-sizing: border-box;
      min-block-size: 100%;
      padding: var(--till-space-6) var(--till-space-5);
      color: var(--till-text-muted);
      text-align: center;
    }
    ion-icon,
    ion-spinner {
      inline-size: 3rem;
      block-size: 3rem;
    }
    ion-icon {
      color: var(--till-control-line);
    }
    p {
      max-inline-size: 24rem;
      margin: 0;
    }
  `,
  host: { role: 'status' },
  imports: [IonButton, IonIcon, IonSpinner],
})
export class StateComponent {
  /** If no icon is set, a spinner is shown. So leave the icon out while the content is loading. */
  readonly icon = input<string>();
  /** The sentence that explains the state of the page, already translated. */
  readonly text = input.required<string>();
  /** The text of the button, already translated. Without this text, there is no button. */
  readonly action = input<string>();
  readonly acted = output();
}
