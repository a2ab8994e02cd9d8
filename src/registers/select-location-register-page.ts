/*
 * Lets a cashier pick a location and then one of its registers, and takes the device into that
 * register. `openModel` offers either list in the same modal, whose result lands in `locationData`
 * or `selectedRegister`. `openRegister` then goes one of two ways: a register that isn't opened
 * leads to the page that begins a shift, while one that this user has already opened is entered
 * directly after a check with the back end. The flags `loading`, `choosing` and `opening` keep a
 * second tap from starting a step that is still running.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { chevronDownOutline, logOutOutline } from 'ionicons/icons';
import { InactiveTabService } from '../app/inactive-tab/inactive-tab-service';
import { AuthService } from '../app/session/auth-service';
import { type LayoutType, RegisterStatus } from '../core/app-enums';
import { ApiService } from '../core/back-end/api-service';
import { CommonService } from '../core/common-service';
import { answerOf } from '../core/http/answer-of';
import { SessionEvents } from '../core/session-events';
import { userOf } from '../core/user-resolver';
import { leavingWatch } from './leaving-watch';
import {
  LocationRegisterModalComponent,
  type LocationRegisterModalResult,
  ScopeType,
} from './location-register-modal-component';
import { LocationService } from './location-service';
import { RegisterEntryService } from './register-entry-service';
import { RegisterService } from './register-service';
import { RegisterStatusComponent } from './register-status-component';
import type { LocationWithRegisters, Register } from './register-types';

/** Where a cashier without a register takes one. */
@Component({
  selector: 'app-select-location-register',
  templateUrl: './select-location-register-page.html',
  styleUrl: './select-location-register-page.css',
  imports: [
    IonBackButton,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonSpinner,
    IonToolbar,
    RegisterStatusComponent,
    TranslatePipe,
  ],
})
export class SelectLocationRegisterPage {
  private readonly route = inject(ActivatedRoute);
  private readonly modals = inject(ModalController);
  private readonly translate = inject(TranslateService);
  private readonly common = inject(CommonService);
  private readonly api = inject(ApiService);
  private readonly auth = inject(AuthService);
  private readonly locations = inject(LocationService);
  private readonly registers = inject(RegisterService);
  private readonly entry = inject(RegisterEntryService);
  private readonly session = inject(InactiveTabService);
  private readonly watchLeaving = leavingWatch();

  protected readonly icons = { choose: chevronDownOutline, logOut: logOutOutline };
  protected readonly scopes = ScopeType;

  /** A second tap opens no second modal. */
  private choosing = false;
  /**
   * `undefined` means not loaded, which makes `openModel` ask again. An empty list counts as
   * loaded.
   */
  private readonly locationList = signal<readonly LocationWithRegisters[] | undefined>(undefined);
  readonly loading = signal(false);

  readonly locationData = signal<LocationWithRegisters | undefined>(undefined);
  readonly selectedRegister = signal<Register | undefined>(undefined);
  /**
   * Set together with `selectedRegister`, but not cleared by `choose`, so it means nothing unless
   * a register is selected.
   */
  private selectedRegisterType: LayoutType | undefined;
  /**
   * While true, it blocks a second opening and also the modal, so the choice can't change halfway.
   */
  readonly opening = signal(false);

  constructor() {
    this.common.setCurrentScreen('SelectLocationRegister');
    void this.getLocation();
    // After an expired sign-in the page may show again, for another merchant.
    inject(SessionEvents)
      .signedOut.pipe(takeUntilDestroyed())
      .subscribe(() => this.locationList.set(undefined));
  }

  /** Each time the page shows, also after a way back, the choice begins anew. */
  ionViewWillEnter(): void {
    // `locationList` is kept, so a way back to this page needs no new request.
    this.choose(undefined);
  }

  async getLocation(): Promise<void> {
    // Taken before the request, so that an answer or failure arriving after the page was left is
    // ignored.
    const isLeft = this.watchLeaving();
    this.loading.set(true);
    try {
      const locations = await answerOf(this.locations.getLocation());
      if (!isLeft()) this.locationList.set(locations);
    } catch {
      if (!isLeft()) void this.common.failureMessage();
    } finally {
      this.loading.set(false);
    }
  }

  async openModel(type: ScopeType): Promise<void> {
    // While the locations are still loading, a tap does nothing.
    if (this.loading() || this.choosing || this.opening()) return;
    this.choosing = true;
    try {
      // What couldn't be loaded is asked for again when it is needed.
      if (!this.locationList()) await this.getLocation();
      // Read again because `getLocation` handles its own failure: the list is then still missing
      // and no modal opens.
      const locations = this.locationList();
      if (locations) await this.showModal(type, locations);
    } finally {
      this.choosing = false;
    }
  }

  async openRegister(): Promise<void> {
    const register = this.selectedRegister();
    const layoutType = this.selectedRegisterType;
    if (!register || !layoutType || this.opening()) return;

    // Decides the page after entry: `Invoices` leads to the invoice list, a missing value to the
    // sell page.
    const activePage = this.route.snapshot.queryParamMap.get('navPage');
    const isLeft = this.watchLeaving();
    this.opening.set(true);
    try {
      await this.registers.updateUserData();
      const user = userOf(this.route);
      if (!user) {
        void this.common.failureMessage();
      } else if (register.status !== RegisterStatus.OPENED) {
        await this.entry.goToOpening({ register, layoutType }, user, activePage);
      } else if (register.openedByUserId !== user.id) {
        // For example, a register opened by user 5 is refused to user 3, without asking the back
        // end.
        void this.common.errorMessage(
          this.translate.instant('Register is already opened by another user') as string,
        );
      } else if (await answerOf(this.api.getRegisterAuth(register.id))) {
        // Entering overwrites the device's stored register and empties the cart, so it must not
        // happen once the user has gone elsewhere. `finally` still resets `opening`.
        if (isLeft()) return;
        // Has to come before `openPage`, which works out the sell page's URL from the storage that
        // is filled here.
        this.entry.enter(register, layoutType);
        this.session.checkInactiveStatus();
        await this.entry.openPage(activePage);
      } else {
        void this.common.failureMessage();
      }
    } catch {
      if (!isLeft()) void this.common.failureMessage();
    } finally {
      this.opening.set(false);
    }
  }

  logOut(): Promise<void> {
    return this.auth.logout();
  }

  private async showModal(type: ScopeType, locationList: readonly LocationWithRegisters[]): Promise<void> {
    // `data` holds the chosen location's registers, or an empty list before a location is chosen.
    // On a phone, the breakpoint 0 allows the sheet to be swiped shut.
    const modal = await this.modals.create({
      component: LocationRegisterModalComponent,
      componentProps: { type, locationList, data: this.locationData()?.registers ?? [] },
      cssClass: 'select-register-modal',
      ...(isPhone() ? { breakpoints: [0, 1], initialBreakpoint: 1, handle: true } : {}),
      htmlAttributes: {
        'aria-label': this.translate.instant(
          type === ScopeType.LOCATION ? 'Select a Location' : 'Select a Register',
        ) as string,
      },
    });
    await modal.present();
    // Without a result, as when the modal is closed with nothing chosen, the earlier choice stays.
    const { data: result } = await modal.onWillDismiss<LocationRegisterModalResult | undefined>();
    if (result?.type === ScopeType.LOCATION) {
      this.choose(result.data);
    } else if (result) {
      this.selectedRegister.set(result.data);
      this.selectedRegisterType = result.layout;
    }
  }

  /**
   * Always drops the register too, since it belonged to the previous location's list.
   */
  private choose(location: LocationWithRegisters | undefined): void {
    this.locationData.set(location);
    this.selectedRegister.set(undefined);
  }
}

/** On a phone the choice comes up from below, where the thumb is. */
function isPhone(): boolean {
  // Evaluated each time the modal opens, so a resized window counts: 767 pixels is a phone, 768
  // isn't.
  return matchMedia('(max-width: 767px)').matches;
}
