import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonAccordion } from '@ionic/angular/ion-accordion';
import { IonAccordionGroup } from '@ionic/angular/ion-accordion-group';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBackOutline, chevronDownOutline, cloudOfflineOutline } from 'ionicons/icons';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { StateComponent } from '../../components/state-component';
import { answerOf } from '../../core/http/answer-of';
import { UsageEvents } from '../../core/session/usage-events';
import { userOf } from '../../core/session/user-resolver';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import type { LocationWithRegisters, Register } from '../../registers/register-types';
import { RegisterEntryService } from '../register-entry-service';
import { LocationService } from './location-service';
import { RegisterChoice } from './register-choice';
import { RegisterRowComponent } from './register-row-component';

/** The page on which a cashier can switch to another register with one tap. */
@Component({
  selector: 'app-switch-location',
  templateUrl: './switch-location-page.html',
  styleUrl: './switch-location-page.css',
  imports: [
    IonAccordion,
    IonAccordionGroup,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
    OfflineModeComponent,
    RegisterRowComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class SwitchLocationPage {
  private readonly route = inject(ActivatedRoute);
  private readonly storage = inject(StorageService);
  private readonly locations = inject(LocationService);
  private readonly entry = inject(RegisterEntryService);

  protected readonly icons = {
    back: chevronBackOutline,
    expand: chevronDownOutline,
    failed: cloudOfflineOutline,
  };
  protected readonly choice = new RegisterChoice();

  /** The locations with their registers, or `undefined` while the list is loading. */
  readonly locationList = signal<readonly LocationWithRegisters[] | undefined>(undefined);
  readonly isLoadingFailed = signal(false);
  readonly selectedRegisterId = Number(this.storage.getItem(LocalKey.registerId));
  /**
   * The ID of the current register's location, as a list with one entry. Only this location is expanded when the list
   * of locations first appears.
   */
  readonly ownSections = signal<string[]>([]);

  constructor() {
    inject(UsageEvents).showScreen('SwitchLocation');
  }

  /**
   * Reloads the list of locations each time the page appears. The old list stays visible until the new one is loaded.
   */
  ionViewWillEnter(): void {
    void this.getLocation();
  }

  async getLocation(): Promise<void> {
    this.isLoadingFailed.set(false);
    try {
      const locations = await answerOf(this.locations.getLocation());
      if (!this.locationList()) this.ownSections.set(this.sectionsWithOwn(locations));
      this.locationList.set(locations);
    } catch (error) {
      console.error('The locations could not be loaded.', error);
      if (this.locationList()) return;
      this.isLoadingFailed.set(true);
    }
  }

  /**
   * Switches to the register that the user has tapped. If the register is closed, opens the page for starting its shift
   * instead.
   */
  dismiss({ id }: Register): Promise<void> {
    return this.choice.choose(id, (isLeft) => this.entry.openOrEnter(id, userOf(this.route), isLeft));
  }

  previousPage(): Promise<void> {
    return this.entry.openPage();
  }

  private sectionsWithOwn(locations: readonly LocationWithRegisters[]): string[] {
    return locations
      .filter(({ registers }) => registers.some(({ id }) => id === this.selectedRegisterId))
      .map(({ id }) => String(id));
  }
}
