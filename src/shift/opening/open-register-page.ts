import { Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { navigationEnded } from '../../core/timing/navigation-ended';
import { createLeaveCheck } from '../choosing/create-leave-check';
import { type OpenRegisterNavigationState, RegisterEntryService } from '../register-entry-service';
import { RegisterFooterComponent } from '../register-footer-component';
import { CashCountComponent } from './cash-count-component';
import { CashTotal } from './cash-total';

/**
 * The page on which a cashier starts a shift. The cashier enters how much cash is in the register and then opens the
 * register.
 */
@Component({
  selector: 'app-open-register',
  templateUrl: './open-register-page.html',
  styleUrl: './open-register-page.css',
  imports: [
    AmountFieldComponent,
    CashCountComponent,
    ClearButtonComponent,
    IonBackButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    RegisterFooterComponent,
    TranslatePipe,
  ],
})
export class OpenRegisterPage {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly messages = inject(MessageService);
  private readonly storage = inject(StorageService);
  private readonly entry = inject(RegisterEntryService);
  private readonly watchLeaving = createLeaveCheck();

  private readonly registerUserData = this.router.currentNavigation()?.extras.state as
    OpenRegisterNavigationState | undefined;
  readonly registerData = this.registerUserData?.registerData;

  readonly cash = new CashTotal();
  readonly opening = signal(false);

  constructor() {
    inject(UsageEvents).showScreen('OpenRegister');
    if (!this.registerUserData) void this.leave();
  }

  async onSubmit(): Promise<void> {
    if (!this.registerUserData || this.opening()) return;
    const { registerData, userData, layoutType, activePage } = this.registerUserData;
    const isLeft = this.watchLeaving();
    this.opening.set(true);
    try {
      const register = await this.entry.open(registerData.id, userData.id, this.cash.amount());
      if (!isLeft()) await this.entry.enter(register, layoutType, activePage);
    } catch (error) {
      console.error('The register could not be opened.', error);
      if (!isLeft()) void this.messages.failure();
    } finally {
      this.opening.set(false);
    }
  }

  /**
   * Lets the cashier choose the register again. Call this if the page doesn't know which register to open, for example
   * after a reload.
   */
  private async leave(): Promise<void> {
    // After a reload, the app is still opening this page. If another page replaced this one now, the app would assume
    // that this page can't be opened, and would open the user's home page.
    await navigationEnded(this.router);
    const hasRegister = this.storage.getItem(LocalKey.registerId) !== null;
    const page = hasRegister ? '/switch-location' : '/select-location-register';
    await this.navigation.navigateRoot(page, { replaceUrl: true });
  }
}
