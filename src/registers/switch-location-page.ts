/*
 * Shows the locations with their registers and moves the cashier to the register that they tap.
 * The constructor starts loading the list, and `dismiss` then looks the tapped register up and
 * either goes on to opening it or enters it directly. The signals carry the state to the template:
 * `looking` also blocks further taps during an attempt, and `refused` collects the registers for
 * which the lookup found nothing. After a wait, the code checks whether the cashier has left the
 * page before it goes on.
 */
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
import { chevronBackOutline, chevronDownOutline } from 'ionicons/icons';
import { RegisterStatus } from '../core/app-enums';
import { ApiService } from '../core/back-end/api-service';
import { CommonService } from '../core/common-service';
import { answerOf } from '../core/http/answer-of';
import { LocalKey } from '../core/storage-keys';
import { StorageService } from '../core/storage-service';
import { userOf } from '../core/user-resolver';
import { leavingWatch } from './leaving-watch';
import { LocationService } from './location-service';
import { RegisterEntryService } from './register-entry-service';
import { RegisterRowComponent } from './register-row-component';
import type { LocationWithRegisters, Register } from './register-types';

/** Where a cashier moves on to another register, with one tap. */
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
    RegisterRowComponent,
    TranslatePipe,
  ],
})
export class SwitchLocationPage {
  private readonly route = inject(ActivatedRoute);
  private readonly common = inject(CommonService);
  private readonly storage = inject(StorageService);
  private readonly api = inject(ApiService);
  private readonly locations = inject(LocationService);
  private readonly entry = inject(RegisterEntryService);
  private readonly watchLeaving = leavingWatch();

  protected readonly icons = { back: chevronBackOutline, expand: chevronDownOutline };
  protected readonly inactive = RegisterStatus.INACTIVE;

  /** Undefined while loading. */
  readonly locationList = signal<readonly LocationWithRegisters[] | undefined>(undefined);
  readonly isLoadingFailed = signal(false);
  /**
   * This has to be a number, because `getLocation` compares it with the register IDs by `===`. It
   * is read once, when the page is created.
   */
  readonly selectedRegisterId = Number(this.storage.getItem(LocalKey.registerId));
  /** The sections open at first: that of the cashier's own register. */
  readonly ownSections = signal<string[]>([]);

  /** The register that is being looked up or entered. */
  readonly looking = signal<Register | undefined>(undefined);
  /** Registers that turned out to be opened by somebody else. */
  readonly refused = signal<readonly Register[]>([]);

  constructor() {
    this.common.setCurrentScreen('SwitchLocation');
    void this.getLocation();
  }

  async getLocation(): Promise<void> {
    // Clears the failure of an earlier attempt, so the method can be called again to retry.
    this.isLoadingFailed.set(false);
    try {
      const locations = await answerOf(this.locations.getLocation());
      // If the cashier's register is 12 and location 3 contains it, `ownSections` becomes ['3'].
      // If no location contains it, the list is empty and no section is open at first.
      const own = locations.filter(({ registers }) =>
        registers.some(({ id }) => id === this.selectedRegisterId),
      );
      // Both signals are set without a wait in between, so the list is never rendered before its
      // open sections are known.
      this.ownSections.set(own.map(({ id }) => String(id)));
      this.locationList.set(locations);
    } catch {
      // After a failed first load, `locationList` is still undefined, which otherwise means
      // "loading". Only this flag tells the two apart.
      this.isLoadingFailed.set(true);
      void this.common.failureMessage();
    }
  }

  /** Enters the register, or goes on to open it. */
  async dismiss(listed: Register): Promise<void> {
    // One attempt at a time: `looking` is set before the first `await`, so a second tap finds it
    // set and does nothing.
    if (this.looking()) return;
    const isLeft = this.watchLeaving();
    this.looking.set(listed);
    try {
      const user = userOf(this.route);
      const found = await this.entry.lookUp(listed, user?.id);
      // The cashier may have left during the lookup. Without this check, the app would navigate or
      // show a refusal for a page that is gone. The `finally` block still runs.
      if (isLeft()) return;
      const isOpened = listed.status === RegisterStatus.OPENED;
      if (!found) {
        this.refused.update((refused) => [...refused, listed]);
      } else if (!isOpened && user) {
        await this.entry.goToOpening(found, user);
      } else if (isOpened && (await answerOf(this.api.getRegisterAuth(listed.id)))) {
        // Asking for the authorization was another wait, so the check is repeated before the
        // register of this device changes.
        if (isLeft()) return;
        this.entry.enter(found.register, found.layoutType);
        await this.entry.openPage();
      } else {
        // Reached if an opened register isn't authorized, or if a register that isn't open was
        // found but the user is unknown.
        void this.common.failureMessage();
      }
    } catch {
      if (!isLeft()) void this.common.failureMessage();
    } finally {
      // Runs after the early returns too. If `looking` stayed set, the page would ignore every
      // later tap.
      this.looking.set(undefined);
    }
  }

  removeErr(register: Register): void {
    // Compares the objects themselves, not their IDs. A register that was refused twice is in the
    // list twice, and both entries go.
    this.refused.update((refused) => refused.filter((other) => other !== register));
  }

  /**
   * Opens the same page as after a successful change, but without `enter`, so the register stays
   * as it was.
   */
  previousPage(): Promise<void> {
    return this.entry.openPage();
  }
}
