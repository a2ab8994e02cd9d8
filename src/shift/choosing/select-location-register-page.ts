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
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline, logOutOutline } from 'ionicons/icons';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { answerOf } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { SessionEvents } from '../../core/session/session-events';
import { UsageEvents } from '../../core/session/usage-events';
import { userOf } from '../../core/session/user-resolver';
import { injectText } from '../../core/text/inject-text';
import { RegisterRefusedError } from '../../registers/register-refused-error';
import { RegisterService } from '../../registers/register-service';
import type { LocationWithRegisters, Register } from '../../registers/register-types';
import { AuthService } from '../../sign-in/auth-service';
import { FirstPageService } from '../../sign-in/first-page-service';
import { RegisterEntryService } from '../register-entry-service';
import { createLeaveCheck } from './create-leave-check';
import { LocationRegisterModalComponent, ScopeType } from './location-register-modal-component';
import { LocationService } from './location-service';
import { RegisterStatusComponent } from './register-status-component';

/**
 * The page on which a cashier chooses a location and then one of its registers. It opens if no register is chosen yet.
 */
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
    OfflineModeComponent,
    RegisterStatusComponent,
    TranslatePipe,
  ],
})
export class SelectLocationRegisterPage {
  private readonly route = inject(ActivatedRoute);
  private readonly overlays = inject(OverlayService);
  private readonly text = injectText();
  private readonly messages = inject(MessageService);
  private readonly auth = inject(AuthService);
  private readonly firstPage = inject(FirstPageService);
  private readonly locations = inject(LocationService);
  private readonly registers = inject(RegisterService);
  private readonly entry = inject(RegisterEntryService);
  private readonly watchLeaving = createLeaveCheck();

  protected readonly icons = { choose: chevronDownOutline, logOut: logOutOutline };
  protected readonly scopes = ScopeType;

  /**
   * Whether the list of locations or registers is open or about to open. While this is `true`, a second tap doesn't
   * open another list.
   */
  private choosing = false;
  private readonly locationList = signal<readonly LocationWithRegisters[] | undefined>(undefined);
  private loadingList: Promise<void> | undefined;
  /** Whether the user has tapped "Choose Location" and is waiting for the list of locations. */
  readonly loading = signal(false);

  /**
   * The URL that the back button opens if there is no previous page, for example after signing in. If this is
   * `undefined` and there is no previous page, the button is hidden.
   */
  protected readonly backTo = signal<string | undefined>(undefined);
  readonly locationData = signal<LocationWithRegisters | undefined>(undefined);
  readonly selectedRegister = signal<Register | undefined>(undefined);
  readonly opening = signal(false);

  constructor() {
    inject(UsageEvents).showScreen('SelectLocationRegister');
    // Forget the locations when the user signs out, because the next user of this page may belong to another merchant.
    inject(SessionEvents)
      .signedOut.pipe(takeUntilDestroyed())
      .subscribe(() => this.locationList.set(undefined));
  }

  /**
   * Clears the earlier choice each time the page appears, so that a user who comes back has to choose a location and a
   * register again. Ionic calls this method.
   */
  ionViewWillEnter(): void {
    this.choose(undefined);
    this.backTo.set(this.firstPage.mayBeDashboard() ? '/app-dashboard' : undefined);
    void this.getLocation();
  }

  /** Loads the list of locations. If the list is already being loaded, the caller waits for the same request. */
  getLocation(): Promise<void> {
    return (this.loadingList ??= this.loadList().finally(() => (this.loadingList = undefined)));
  }

  async openModel(type: ScopeType): Promise<void> {
    const user = userOf(this.route);
    if (this.choosing || this.opening() || !user) return;
    const isLeft = this.watchLeaving();
    this.choosing = true;
    try {
      const loaded = this.getLocation();
      // Only wait if the page has no list of locations yet. An older list is shown at once, and updated when the new
      // list arrives.
      if (!this.locationList()) {
        this.loading.set(true);
        await loaded;
      }
      if (this.locationList() && !isLeft()) await this.showModal(type, user);
    } finally {
      this.loading.set(false);
      this.choosing = false;
    }
  }

  async openRegister(): Promise<void> {
    const register = this.selectedRegister();
    if (!register || this.opening()) return;

    const isLeft = this.watchLeaving();
    this.opening.set(true);
    try {
      await this.registers.updateUserData();
      const activePage = this.route.snapshot.queryParamMap.get('navPage');
      await this.entry.openOrEnter(register.id, userOf(this.route), isLeft, activePage);
    } catch (error) {
      if (isLeft()) return;
      if (error instanceof RegisterRefusedError) {
        void this.messages.error(this.text(error.message));
      } else {
        console.error(`Register ${register.id} could not be selected.`, error);
        void this.messages.failure();
      }
    } finally {
      this.opening.set(false);
    }
  }

  logOut(): Promise<void> {
    return this.auth.logout();
  }

  private async loadList(): Promise<void> {
    const isLeft = this.watchLeaving();
    try {
      const locations = await answerOf(this.locations.getLocation());
      if (!isLeft()) this.locationList.set(locations);
    } catch (error) {
      console.error('The locations could not be loaded.', error);
      if (!isLeft() && !this.locationList()) void this.messages.failure();
    }
  }

  private async showModal(type: ScopeType, user: MerchantRecord): Promise<void> {
    const result = await this.overlays.openSheet(LocationRegisterModalComponent, {
      inputs: { type, locations: this.locationList, locationId: this.locationData()?.id, user },
    });
    if (result?.type === ScopeType.LOCATION) {
      this.choose(result.data);
    } else if (result) {
      this.selectedRegister.set(result.data);
    }
  }

  private choose(location: LocationWithRegisters | undefined): void {
    this.locationData.set(location);
    this.selectedRegister.set(undefined);
  }
}
