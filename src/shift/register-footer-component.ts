import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** The footer with the button that opens or closes a register. The text of the button is passed as content. */
@Component({
  selector: 'app-register-footer',
  template: `
    <ion-footer>
      <ion-toolbar>
        <ion-button
          expand="block"
          size="large"
          [id]="buttonId()"
          [disabled]="disabled() || working()"
          (click)="acted.emit()"
        >
          @if (working()) {
            <ion-spinner slot="start" name="crescent" />
          }
          <ng-content />
        </ion-button>
        <ng-content select="[second]" />
      </ion-toolbar>
    </ion-footer>
  `,
  styleUrl: './register-footer-component.css',
  imports: [IonButton, IonFooter, IonSpinner, IonToolbar],
})
export class RegisterFooterComponent {
  readonly buttonId = input.required<string>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Whether the register is being opened or closed at the moment. The button then shows a spinner. */
  readonly working = input(false, { transform: booleanAttribute });

  readonly acted = output();
}
