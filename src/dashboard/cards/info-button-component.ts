import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircleOutline } from 'ionicons/icons';
import { OverlayService } from '../../components/overlays/overlay-service';
import { TooltipPopoverComponent } from '../../components/overlays/tooltip-popover-component';

/** Explains at a tap what a figure is made of. */
@Component({
  selector: 'app-info-button',
  template: `
    <button type="button" [attr.aria-label]="'Details' | translate" (click)="explain($event)">
      <ion-icon [icon]="icon" aria-hidden="true" />
    </button>
  `,
  styleUrl: './info-button-component.css',
  imports: [IonIcon, TranslatePipe],
})
export class InfoButtonComponent {
  private readonly overlays = inject(OverlayService);
  protected readonly icon = informationCircleOutline;

  /** a translation key */
  readonly text = input.required<string>();

  explain(event: Event): void {
    void this.overlays.openPopover(TooltipPopoverComponent, { event, inputs: { tooltipMsg: this.text() } });
  }
}
