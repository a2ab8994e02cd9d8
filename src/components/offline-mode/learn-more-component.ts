/*
 * Holds a fixed list of hints and closes the dialog that shows them. `showLearnMore` loads this
 * class with a dynamic import and hands it to `OverlayService.openDialog`, whose injector supplies
 * the `OverlayRef` used here.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircleOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../overlays/overlay-frame-component';
import { OverlayRef } from '../overlays/overlay-ref';

/** Lists the limits of offline mode, for example how many invoices the shop can make. */
@Component({
  selector: 'app-learn-more',
  templateUrl: './learn-more-component.html',
  styleUrl: './learn-more-component.css',
  imports: [IonButton, IonIcon, OverlayFrameComponent, TranslatePipe],
})
export class LearnMoreComponent {
  private readonly overlay = inject(OverlayRef);
  protected readonly icons = { info: informationCircleOutline };

  /**
   * Plain text: the 250 is written out here and isn't read from any setting. `texts` is a list, so
   * that one title can stand above several sentences.
   */
  protected readonly hints = [
    { title: 'Available Invoices', texts: ['You can make up to 250 invoices in the offline mode'] },
    {
      title: 'Data synchronization',
      texts: ['Your invoices will be synchronized within 2-3 hours after get back online'],
    },
    { title: 'Post Pay Method', texts: ["Post Pay Method won't be available in the offline mode"] },
    {
      title: 'Tracking information',
      texts: [
        "Tracking information won't be included in the invoice",
        "Tracking information won't be accurate",
      ],
    },
    { title: 'Products Quantity', texts: ['Products with quantity less than or equal to 0 may be sold'] },
    { title: 'Product cost', texts: ["Products cost which affect your profit won't be accurate"] },
  ];

  /**
   * Passes no result, so the promise of `openDialog` resolves to `undefined`. Unlike `cancel`,
   * this would close the dialog even if a leave guard objected.
   */
  close(): Promise<void> {
    return this.overlay.close();
  }
}
