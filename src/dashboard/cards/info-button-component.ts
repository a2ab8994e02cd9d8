/*
 * Shows an icon button that opens a popover with an explanatory text when the user taps it.
 */
import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircleOutline } from 'ionicons/icons';
import { OverlayService } from '../../components/overlays/overlay-service';
import { TooltipPopoverComponent } from '../../components/overlays/tooltip-popover-component';

@Component({
  selector: 'app-info-button',
  template: `
    <ion-button
      class="icon-button"
      fill="clear"
      color="medium"
      [attr.aria-label]="'Details' | translate"
      (click)="explain($event)"
    >
      <ion-icon slot="icon-only" [icon]="icon" aria-hidden="true" />
    </ion-button>
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class InfoButtonComponent {
  private readonly overlays = inject(OverlayService);
  /**
   * Kept as a field because the template can only reach members of the class.
   */
  protected readonly icon = informationCircleOutline;

  /** The translation key of the text that appears when the user taps the button. */
  readonly text = input.required<string>();

  /**
   * Reads `text` at the moment of the tap, so the popover gets the key that is bound then. `void`
   * marks that nothing here waits for the popover.
   */
  explain(event: Event): void {
    void this.overlays.openPopover(TooltipPopoverComponent, { event, inputs: { tooltipMsg: this.text() } });
  }
}
