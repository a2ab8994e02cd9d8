/*
 * Signs a user in with email and password and shows why an attempt failed. A submit passes through
 * three gates (valid form, no attempt under way, device online), then login gets and remembers the
 * token, and checkAccountStatus has MerchantService load the user and open the first page.
 * Failures in these last two steps meet in fail, which hides the loader and shows a translated
 * message. Meanwhile the page follows the network state, which decides whether a submit may go
 * ahead and removes messages that no longer apply.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { email, form, FormField, required } from '@angular/forms/signals';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';
import { ClearButtonComponent } from '../components/clear-button-component';
import { FieldErrorComponent } from '../components/field-error-component';
import { NetworkService } from '../core/connection/network-service';
import {
  alertCircleOutline,
  arrowBackOutline,
  closeOutline,
  eyeOffOutline,
  eyeOutline,
} from '../core/first-icons';
import { answerOf } from '../core/http/answer-of';
import type { LoginCredentials } from '../core/identity/identity-token-service';
import { LoaderService } from '../core/messages/loader-service';
import type { MerchantRecord } from '../core/session/merchant-record';
import { UsageEvents } from '../core/session/usage-events';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { WebPages } from '../core/web-pages';
import { environment } from '../environments/environment';
import { Analytics, type PerformanceTrace } from '../platform/clouds/analytics';
import { SignInRefusedError } from '../platform/clouds/user-pool';
import { Device } from '../platform/device/device';
import { AuthService, DeviceFullError } from './auth-service';
import { MerchantService } from './merchant-service';

const OFFLINE = 'You are not connected to the internet';
const empty: LoginCredentials = { email: '', password: '' };

@Component({
  selector: 'app-login',
  templateUrl: './login-page.html',
  styleUrl: './sign-in.css',
  imports: [
    ClearButtonComponent,
    FieldErrorComponent,
    FormField,
    IonButton,
    IonContent,
    IonIcon,
    IonInput,
    TranslatePipe,
  ],
})
export class LoginPage {
  private readonly auth = inject(AuthService);
  private readonly merchant = inject(MerchantService);
  private readonly network = inject(NetworkService);
  private readonly loader = inject(LoaderService);
  private readonly webPages = inject(WebPages);
  private readonly storage = inject(StorageService);
  private readonly text = injectText();
  private readonly menu = inject(MenuController);
  private readonly navigation = inject(NavController);
  private readonly analytics = inject(Analytics);
  private readonly device = inject(Device);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly icons = {
    back: arrowBackOutline,
    close: closeOutline,
    error: alertCircleOutline,
    eyeClosed: eyeOffOutline,
    eyeOpen: eyeOutline,
  };

  private readonly typed = signal<LoginCredentials>(empty);
  readonly loginForm = form(this.typed, (path) => {
    required(path.email);
    email(path.email);
    required(path.password);
  });
  /**
   * The email and password of the last sign-in that was refused. Both fields are marked as wrong until the user changes
   * one of them.
   */
  private readonly refused = signal<LoginCredentials | undefined>(undefined);
  /**
   * Compares the objects themselves, not their text. An edit puts a new object into typed, so the
   * mark disappears at the first change and stays away even if the user types the same password
   * again. Before any refusal, undefined never equals the typed object.
   */
  readonly areRefused = computed(() => this.refused() === this.typed());

  readonly showPassword = signal(false);
  readonly errorMessage = signal<string | undefined>(undefined);
  readonly signingIn = signal(false);
  /** Whether the page shows the link "Create account". The app store for iOS doesn't allow this link. */
  readonly mayRegister = this.device.platform !== 'ios';

  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);
  /**
   * SelectLanguagePage adds language=selectLanguage to the address when it opens this page.
   */
  readonly cameFromLanguagePage = computed(() => this.query()?.get('language') === 'selectLanguage');

  /** Whether the device is online. This is a promise, because the device can take a moment to answer. */
  private isConnected: Promise<boolean> = Promise.resolve(true);
  private statusChanges: Subscription | undefined;

  constructor() {
    inject(UsageEvents).showScreen('Login');
    this.watchNetworkConnection();
    this.network
      .checkState()
      .pipe(takeUntilDestroyed())
      .subscribe((isActive) => {
        if (isActive) this.watchNetworkConnection();
        else this.network.removeNetworkListener();
      });
    // Reads the field only when the page is destroyed, because watchNetworkConnection may have
    // replaced the subscription several times by then.
    this.destroyRef.onDestroy(() => this.statusChanges?.unsubscribe());
  }

  /**
   * For the fields to be marked after a refusal, the credentials must be the very object held in
   * typed, as submit passes it. An equal copy would sign in just the same, but areRefused would
   * stay false.
   */
  async loginFormSubmit(credentials: LoginCredentials): Promise<void> {
    this.loginForm().markAsTouched();
    // The validity comes from the form's own fields, not from the argument. A second submit during
    // a running attempt is dropped without a message.
    if (this.loginForm().invalid() || this.signingIn()) return;
    this.removeErrorMessage();
    this.signingIn.set(true);
    try {
      // Waits if the device hasn't answered yet. The check comes before the loader is shown, so
      // the early return has no loader to hide, and the finally block still allows the next
      // attempt.
      if (!(await this.isConnected)) {
        this.showError(OFFLINE);
        return;
      }
      await this.loader.showLoader(this.text('Signing in...'));
      await this.login(credentials);
    } finally {
      this.signingIn.set(false);
    }
  }

  submit(): Promise<void> {
    return this.loginFormSubmit(this.typed());
  }

  togglePassword(): void {
    this.showPassword.update((shown) => !shown);
  }

  removeErrorMessage(): void {
    this.errorMessage.set(undefined);
  }

  resetControl(name: keyof LoginCredentials): void {
    // The copy is needed: a change inside the old object would not notify the signal, and
    // areRefused would go on marking the fields.
    this.typed.update((typed) => ({ ...typed, [name]: '' }));
  }

  backToLanguagePage(): Promise<boolean> {
    return this.navigation.navigateBack('/auth/select-language');
  }

  openWebPlatform(page: '/reset-password' | '/register'): Promise<void> {
    return this.webPages.open(environment.webPlatformUrl + page);
  }

  private async login(credentials: LoginCredentials): Promise<void> {
    // On a desktop there is no trace, hence the optional calls on it from here on.
    const trace = this.device.isDesktop ? undefined : this.analytics.startTrace('userLogin');
    try {
      const token = await answerOf(this.auth.login(credentials));
      // The sign-in is remembered before the user's data is loaded. If this step fails, the catch
      // below handles it like a failed login and checkAccountStatus doesn't run.
      await this.auth.rememberSignIn(token, credentials);
    } catch (error) {
      const message = reasonOf(error);
      trace?.putAttribute('errorMsg', message);
      trace?.stop();
      await this.fail(message, error);
      // Only a refusal marks the fields. After another error, such as a DeviceFullError, the
      // credentials may well be right, so just the message appears.
      if (error instanceof SignInRefusedError) this.refused.set(credentials);
      return;
    }
    await this.checkAccountStatus(credentials.email, trace);
  }

  private async checkAccountStatus(email: string, trace: PerformanceTrace | undefined): Promise<void> {
    try {
      // The callback runs as soon as the record is loaded, before the check of the user's
      // permission. A user who is then turned away has therefore already been reported to the
      // analytics.
      await this.merchant.completeSignIn(email, (record) => {
        void this.menu.enable(true);
        if (!this.device.isDesktop) this.reportSignIn(record);
        trace?.putAttribute('verified', record.email);
        trace?.stop();
      });
      // This is also reached after a user was turned away for lack of permission, because
      // completeSignIn resolves in that case too. The form's reset clears the touched state but
      // not the values, so those are emptied first.
      this.typed.set(empty);
      this.loginForm().reset();
    } catch (error) {
      await this.fail(reasonOf(error), error);
    }
  }

  private async fail(message: string, error: unknown): Promise<void> {
    console.warn('The sign-in failed.', error);
    // Hide the loader before the message appears. Hiding the loader moves the focus. If this happened after the
    // message, it would interrupt a user who is already correcting the password.
    await this.loader.hideLoader();
    this.showError(message);
  }

  private reportSignIn(record: MerchantRecord): void {
    // Not awaited, so the sign-in doesn't wait for the analytics. Both outcomes are handled here,
    // which keeps a failure from becoming an unhandled rejection.
    this.analytics.setUserId(String(record.id)).then(
      () => console.log('User id successfully set'),
      () => console.log('Error setting user id'),
    );
    this.analytics.logEvent('sign_in', { email_id: record.email, user_id: record.id });
    // Anything but 'ar', including no stored language, is reported as English.
    const speaksArabic = this.storage.getItem(LocalKey.language) === 'ar';
    this.analytics.setUserProperty('language_preference', speaksArabic ? 'Arabic' : 'English');
    this.analytics.setUserProperty('username', record.name);
    this.analytics.setUserProperty('company_name', record.companyName);
  }

  /**
   * Runs at construction and again each time checkState emits true. It ends the previous
   * subscription first, so that a change of the network isn't handled twice.
   */
  private watchNetworkConnection(): void {
    this.statusChanges?.unsubscribe();
    this.statusChanges = this.network.addNetworkListener().subscribe(({ connected }) => {
      this.isConnected = Promise.resolve(connected);
      if (connected) this.removeErrorMessage();
    });
    // A change reported while this query is pending puts a new promise into isConnected, so the
    // late answer can't replace the newer state. Unlike the listener above, the query removes only
    // the offline message and leaves, for example, 'Wrong Email or Password' in place.
    this.isConnected = this.network.getNetworkStatus().then(
      ({ connected }) => {
        // The device may have come back online while the app was in the background. The message "You are not connected
        // to the internet" is then out of date.
        if (connected && this.errorMessage() === this.text(OFFLINE)) this.removeErrorMessage();
        return connected;
      },
      // If the device can't say whether it is online, try to sign in anyway.
      () => true,
    );
  }

  private showError(message: string): void {
    // The signal holds the translated text, which is why watchNetworkConnection translates OFFLINE
    // before comparing.
    this.errorMessage.set(this.text(message));
  }
}

/** Returns the English error message for a failed sign-in. The caller translates the message. */
function reasonOf(error: unknown): string {
  if (error instanceof SignInRefusedError) return 'Wrong Email or Password';
  return error instanceof DeviceFullError
    ? 'This device is out of storage. Free up space to go on.'
    : 'Something Went Wrong';
}
