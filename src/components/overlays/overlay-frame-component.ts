import { afterRenderEffect, Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import { OverlayRef } from './overlay-ref';

/**
 * The frame of every dialog, sheet and popover. It has a heading, a close button and the content, which scrolls.
 * Content with the attribute `mainAction` is shown below the scrolling part and is always visible.
 */
@Component({
  selector: 'app-overlay-frame',
  template: `
    <header>
      <h2 data-messages>
        <bdi>{{ heading() }}</bdi>
      </h2>
      <ng-content select="[headerAction]" />
      <ion-button
        class="icon-button close-overlay"
        fill="clear"
        color="medium"
        [attr.aria-label]="'Close' | translate"
        (click)="overlay.cancel()"
      >
        <ion-icon slot="icon-only" [icon]="closeIcon" aria-hidden="true" />
      </ion-button>
    </header>
    <div class="content ion-content-scroll-host"><ng-content /></div>
    <footer data-buttons><ng-content select="[mainAction]" /></footer>
  `,
  styleUrl: './overlay-frame-component.css',
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class OverlayFrameComponent {
  protected readonly overlay = inject(OverlayRef);
  protected readonly closeIcon = closeOutline;

  /** The heading, already translated. */
  readonly heading = input.required<string>();

  constructor() {
    afterRenderEffect(() => this.overlay.setAccessibleName(this.heading()));
  }
}
