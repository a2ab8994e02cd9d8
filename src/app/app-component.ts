import { DOCUMENT } from '@angular/common';
import { Component, computed, DestroyRef, effect, inject, Injector, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ChildrenOutletContexts, PRIMARY_OUTLET, Router } from '@angular/router';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { throttleTime } from 'rxjs';
import { AlertService } from '../core/messages/alert-service';
import { closeAll } from '../core/messages/close-all';
import { CommonService, type Direction } from '../core/common-service';
import { currentUrl } from '../core/current-url';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { answerOf } from '../core/http/answer-of';
import { IdentityTokenService } from '../core/identity/identity-token-service';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { signInPage } from '../core/session/sign-in-page';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { LocalKey, SecureKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { environment } from '../environments/environment';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { resumePayments, showUnfinishedInvoices } from './resume-payments';
import { BackButton, LEAVE_PAGE_PRIORITY } from '../platform/device/back-button';
import { CrashReports } from '../platform/clouds/crash-reports';
import { Device } from '../platform/device/device';
import { RemoteConfig } from '../platform/clouds/remote-config';
import { InactiveTabComponent } from '../registers/selling-session/inactive-tab-component';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { sellPageUrl } from '../registers/sell-page-url';
import { PageOutlet } from './failed-page';
import { MarketingPopupComponent } from './marketing/marketing-popup-component';
import type { MarketingPopupEntry } from '../core/announcements/marketing-popup-entry';
import { NetworkService } from '../core/connection/network-service';
import { injectText } from '../core/text/inject-text';
import { type AppUpdateDetails, NotificationService } from './notifications/notification-service';
import { PrinterWarningsComponent } from '../printing/printouts/printer-warnings-component';
import { ScannerTyping } from '../sell-pages/search/scanner-typing';
import { AuthService } from '../sign-in/auth-service';
import { OtherTabs } from '../sign-in/other-tabs';
import { StoredSignInService } from '../sign-in/stored-sign-in-service';
import { SideMenuComponent } from './side-menu/side-menu-component';
import { UsbPrinterWatch } from './usb-printer-watch';

const REMOTE_CONFIG_INTERVAL_MS = 3_000;
const REMOTE_CONFIG_LIMIT_MS = 5_000;
/** How long the start of the app waits for the remote configuration at most. */
const REMOTE_CONFIG_HEAD_START_MS = 1_000;
/** On a device without storage space, every tap fails. Show the message about it only once in this time. */
const DEVICE_FULL_MESSAGE_INTERVAL_MS = 60_000;

const loadUpload = fetchAhead(() => import('../offline/sales/offline-upload-service'));
const loadReceipts = fetchAhead(() => import('../receipts/receipt-printer'));

/** On these pages, the back button asks whether to close the app. */
const topPages = ['/custom-sell', '/classic-sell', '/invoice-list', '/settings', '/app-dashboard'];
/** These pages replace the sell page in the browser's history. The back button opens the sell page again. */
const registerPages = ['/switch-location', '/close-register'];

/** The root component. It starts the app, restores the sign-in, and reacts to events that concern the whole device. */
@Component({
  selector: 'app-root',
  templateUrl: './app-component.html',
  styleUrl: './app-component.css',
  imports: [
    InactiveTabComponent,
    IonApp,
    IonRouterOutlet,
    MarketingPopupComponent,
    SideMenuComponent,
    PrinterWarningsComponent,
  ],
})
export class AppComponent {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly alerts = inject(AlertController);
  private readonly modals = inject(ModalController);
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();
  private readonly common = inject(CommonService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly network = inject(NetworkService);
  private readonly identity = inject(IdentityTokenService);
  private readonly storedSignIn = inject(StoredSignInService);
  private readonly sellingSession = inject(InactiveTabService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly notifications = inject(NotificationService);
  private readonly usbPrinters = inject(UsbPrinterWatch);
  private readonly device = inject(Device);
  private readonly remoteConfig = inject(RemoteConfig);
  private readonly crashReports = inject(CrashReports);
  private readonly backButton = inject(BackButton);
  private readonly page = inject(DOCUMENT).documentElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);

  readonly langCss = signal<Direction>(this.storage.getItem(LocalKey.language) === 'ar' ? 'rtl' : 'ltr');

  readonly hasOutlet = inject(PageOutlet).isThere;
  readonly isSessionPage = this.sellingSession.isSessionPage;
  private readonly url = currentUrl();
  /**
   * Whether the first page isn't open yet. It opens after the stored sign-in, which can take a moment on a slow
   * network.
   */
  readonly isStarting = computed(() => this.url() === '/');
  /**
   * Whether a page for signed-in users is open. The parts of the app that only these pages need are loaded then, so
   * that they don't slow down the sign-in page.
   */
  readonly isPastSignIn = computed(() => !this.isStarting() && !this.url().startsWith('/auth'));

  private alertPresented = false;

  constructor() {
    // Create this service now, so that it receives the keystrokes of barcode scanners from the start.
    inject(ScannerTyping);
    const auth = inject(AuthService);
    inject(AlertService)
      .logoutRequested.pipe(takeUntilDestroyed())
      .subscribe(() => void auth.logout());
    this.storage.overflowed
      .pipe(throttleTime(DEVICE_FULL_MESSAGE_INTERVAL_MS), takeUntilDestroyed())
      .subscribe(() => {
        void this.common.errorMessage(this.text('This device is out of storage. Free up space to go on.'));
      });
    this.restartWithOtherTabs();
    effect(() => {
      this.page.dir = this.langCss();
      this.page.lang = this.langCss() === 'rtl' ? 'ar' : 'en';
    });
    const outlets = inject(ChildrenOutletContexts);
    effect(() => {
      // The page outlet doesn't tell the router when it is removed. The router would go on opening pages in it.
      if (this.isSessionPage()) outlets.onChildOutletDestroyed(PRIMARY_OUTLET);
    });
    effect(() => {
      // When a sign-in ends, the page below an open dialog is gone, so close the dialog, too.
      if (!this.isPastSignIn()) void closeAll(this.modals);
    });
    this.destroyRef.onDestroy(() => void this.sellingSession.releaseRegisterSession());
    const isOnline = this.connection.online;
    effect(() => {
      if (this.isPastSignIn() && isOnline()) void this.uploadOfflineSales();
    });
    effect(() => {
      if (!this.isPastSignIn()) return;
      void this.goOnPrinting();
      resumePayments(this.injector)
        .then(() => showUnfinishedInvoices(this.injector))
        .catch((error: unknown) => {
          console.error('Open payments go on with the first sell page.', error);
        });
    });
    void this.start();
  }

  async initialliseApp(): Promise<void> {
    await this.device.ready();
    void this.crashReports.start();
    this.setAppDirection();
    void this.checkIsTokenExpired();
    this.watchNetworkConnection();
    this.watchAppState();
    this.handleBackButtonPriorities();
    if (!this.device.isDesktop) this.notifications.initPushNotification();
    this.usbPrinters.start();
    void this.common.checkSurepay();
  }

  /** Changes the texts and the writing direction whenever the user chooses another language. */
  setAppDirection(): void {
    this.common.setApplicationDirection.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((direction) => {
      const language = this.storage.getItem(LocalKey.language);
      if (language) this.translate.use(language);
      this.langCss.set(language ? (language === 'ar' ? 'rtl' : 'ltr') : direction);
    });
    this.common.setApplicationDirection.next(this.langCss());
  }

  /** Signs in again with the stored credentials, or opens the page where the user signs in. */
  async checkIsTokenExpired(): Promise<void> {
    const token = await this.secureStorage.getItem(SecureKey.idToken);
    if (token) {
      await this.storedSignIn.initAutoLogin();
      this.sellingSession.checkInactiveStatus();
    } else {
      await this.navigation.navigateRoot(signInPage(this.storage), { replaceUrl: true });
    }
  }

  watchNetworkConnection(): void {
    const say = (state: string) => `${this.text('Internet Connection')} ${this.text(state)}`;
    let reports = 0;
    this.connection.connectionChanged.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((isOnline) => {
      reports++;
      if (!isOnline) void this.common.errorMessage(say('Disconnected'));
      else if (reports > 1) void this.common.successMessage(say('Connected'), undefined, true);
    });
  }

  watchAppState(): void {
    this.network
      .checkState()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((isActive) => {
        console.log(`App in the ${isActive ? 'foreground' : 'background'}`);
        // Print what another tab has left unprinted, in case that tab has been closed.
        if (isActive && this.isPastSignIn()) void this.goOnPrinting();
      });
  }

  handleBackButtonPriorities(): void {
    const stop = this.backButton.onPress(LEAVE_PAGE_PRIORITY, () => {
      const isSignInPage =
        this.router.url === '/auth/login' && this.storage.getItem(LocalKey.language) !== null;
      if (isSignInPage || topPages.includes(this.router.url)) void this.showExitConfirm();
      else if (registerPages.includes(this.router.url)) void this.backToSale();
      else history.back();
    });
    this.destroyRef.onDestroy(stop);
  }

  async showExitConfirm(): Promise<void> {
    if (this.alertPresented) return;
    this.alertPresented = true;
    const alert = await this.alerts.create({
      header: this.text('App termination'),
      message: this.text('Do you want to close the app?'),
      backdropDismiss: false,
      buttons: [
        { text: this.text('Stay'), role: 'cancel' },
        { text: this.text('Exit'), handler: () => this.device.exitApp() },
      ],
    });
    void alert.onDidDismiss().then(() => (this.alertPresented = false));
    await alert.present();
  }

  /** Opens the sell page. The page for closing a register can't be left while the register is being closed. */
  private async backToSale(): Promise<void> {
    if (this.payment.isUnderWay()) return;
    await this.navigation.navigateRoot(sellPageUrl(this.storage), { replaceUrl: true });
  }

  private async start(): Promise<void> {
    this.router.setUpLocationChangeListener();
    if (environment.production && this.connection.isOnline) {
      const configured = this.applyRemoteConfig();
      this.identity.delaySignInsUntil(configured);
      await Promise.race([
        configured,
        new Promise((resolve) => setTimeout(resolve, REMOTE_CONFIG_HEAD_START_MS)),
      ]);
    }
    await this.initialliseApp();
  }

  /** Starts to upload the offline sales in the background. */
  private async uploadOfflineSales(): Promise<void> {
    const { OfflineUploadService } = await loadUpload();
    await this.injector.get(OfflineUploadService).start();
  }

  /** Prints in the background what was still unprinted when the app was last closed. */
  private async goOnPrinting(): Promise<void> {
    const { ReceiptPrinter } = await loadReceipts();
    await this.injector.get(ReceiptPrinter).recover();
  }

  /**
   * Restarts the app when another tab has ended the sign-in. That tab has already cleared the storage, and the restart
   * clears what this tab has in memory.
   */
  private restartWithOtherTabs(): void {
    const { location } = window;
    inject(OtherTabs)
      .signInEnded.pipe(takeUntilDestroyed())
      .subscribe(() => void this.payment.whenOver().then(() => location.replace('/')));
  }

  /** Applies the remote configuration. If it can't be loaded, the app uses the values that it was built with. */
  private async applyRemoteConfig(): Promise<void> {
    try {
      await answerOf(this.remoteConfig.fetchAndActivate(REMOTE_CONFIG_INTERVAL_MS), REMOTE_CONFIG_LIMIT_MS);
      environment.userPoolId = this.remoteConfig.text('userPoolId') || environment.userPoolId;
      environment.clientId = this.remoteConfig.text('clientId') || environment.clientId;
    } catch (error) {
      console.warn('The remote configuration can’t be read.', error);
      return;
    }
    this.common.showMarketingImagePopup(this.remoteRecord<MarketingPopupEntry[]>('marketingPopupMobile'));
    const update = this.remoteRecord<AppUpdateDetails>('updateDetails');
    if (update) void this.notifications.checkAppUpdate(update);
  }

  /**
   * Reads a JSON value from the remote configuration. It is normal that a value is missing. If a value can't be parsed,
   * the user sees a general error message.
   */
  private remoteRecord<T>(key: string): T | null {
    const text = this.remoteConfig.text(key);
    if (text === '') return null;
    try {
      return JSON.parse(text) as T;
    } catch (error) {
      console.error(`Remote configuration, ${key}:`, error);
      void this.common.failureMessage();
      return null;
    }
  }
}
