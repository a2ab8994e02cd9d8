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
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { MessageService } from '../../core/messages/message-service';
import { UsageEvents } from '../../core/session/usage-events';
import { SettingService } from '../../core/settings/setting-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { navigationEnded } from '../../core/timing/navigation-ended';
import { RegisterRefusedError } from '../../registers/register-refused-error';
import { createLeaveCheck } from '../choosing/create-leave-check';
import { type OpenRegisterNavigationState, RegisterEntryService } from '../register-entry-service';
import { RegisterFooterComponent } from '../register-footer-component';
import { CashCountComponent } from './cash-count-component';
import { CashTotal } from './cash-total';

const MESSAGE_MS = 5_000;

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
  private readonly settings = inject(SettingService);
  private readonly text = injectText();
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
      if (error instanceof RegisterRefusedError) {
        const reason = await this.reasonFor(error, registerData.name);
        if (isLeft()) return;
        await this.leave();
        void this.messages.warning(reason, MESSAGE_MS);
        return;
      }
      console.error('The register could not be opened.', error);
      if (!isLeft()) void this.messages.failure();
    } finally {
      this.opening.set(false);
    }
  }

  /** Says why the register can't be opened. If another user has opened it, names this user. */
  private async reasonFor(
    { message, openedByUserId }: RegisterRefusedError,
    register: string,
  ): Promise<string> {
    if (!openedByUserId) return this.text(message);
    try {
      const name = await answerOf(this.settings.getUser(openedByUserId), OPTIONAL_ANSWER_LIMIT_MS);
      return this.text('{{name}} has already opened {{register}}. Choose another register.', {
        name,
        register,
      });
    } catch (error) {
      console.warn('The name of the user who has opened the register could not be loaded.', error);
      return this.text(message);
    }
  }

  /**
   * Lets the cashier choose a register again. Call this if this register can't be opened, or if the page doesn't know
   * which register to open, for example after a reload.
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
