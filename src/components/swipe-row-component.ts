import { Component, input, output, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';

/**
 * A row with an action, such as deleting. The user swipes the row sideways to see the button for the action. A long
 * swipe starts the action at once.
 */
@Component({
  selector: 'app-swipe-row',
  template: `
    <ion-item-sliding [disabled]="disabled()">
      <ion-item lines="none"><ng-content /></ion-item>
      <ion-item-options side="end" (ionSwipe)="act()">
        <ion-item-option [expandable]="true" [color]="color()" [attr.aria-label]="action()" (click)="act()">
          <ion-icon slot="icon-only" [icon]="icon()" aria-hidden="true" />
        </ion-item-option>
      </ion-item-options>
    </ion-item-sliding>
  `,
  styles: `
    ion-item {
      --padding-start: 0;
      --inner-padding-end: 0;
      --min-height: var(--till-touch);
    }
    ion-item-option {
      min-inline-size: 4rem;
      font-size: 1.375rem;
    }
  `,
  imports: [IonIcon, IonItem, IonItemOption, IonItemOptions, IonItemSliding],
})
export class SwipeRowComponent {
  /** The name of the action, already translated. */
  readonly action = input.required<string>();
  readonly icon = input.required<string>();
  readonly color = input('danger');
  readonly disabled = input(false);
  readonly acted = output();

  private readonly row = viewChild.required(IonItemSliding);

  /**
   * Moves the swiped row back into its place before the action starts. If the action asks for confirmation and the user
   * says no, the row then looks as it did before the swipe.
   */
  act(): void {
    void this.row().close();
    this.acted.emit();
  }
}
