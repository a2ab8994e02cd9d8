/*
 * Supplies the text, the icons and the close action of a modal that explains how selling offline
 * differs from selling online. The class fetches and computes nothing: its template reads two
 * constant fields, and the only action closes the modal through Ionic.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline, informationCircleOutline } from 'ionicons/icons';

/** What changes for the shop while the network is away. */
@Component({
  selector: 'app-learn-more',
  templateUrl: './learn-more-component.html',
  styleUrl: './learn-more-component.css',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
})
export class LearnMoreComponent {
  private readonly modals = inject(ModalController);
  /**
   * Protected, because templates can read protected members while other classes can't.
   */
  protected readonly icons = { close: closeOutline, info: informationCircleOutline };

  /**
   * `texts` is a list even for a single sentence, so that all hints have the same shape; the
   * tracking hint has two. The figures, such as the 250 invoices, are only wording here: changing
   * them changes no limit.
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

  close(): Promise<boolean> {
    // Without arguments, Ionic closes the topmost modal and hands no data to the code that opened
    // it.
    return this.modals.dismiss();
  }
}
