import { Component, computed, DestroyRef, effect, inject, Injector } from '@angular/core';
import { ChildrenOutletContexts, PRIMARY_OUTLET, Router } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { NavController } from '@ionic/angular/nav-controller';
import { NetworkService } from '../core/connection/network-service';
import { currentUrl } from '../core/current-url';
import { signInPage } from '../core/session/sign-in-page';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SecureKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { CrashReports } from '../platform/clouds/crash-reports';
import { Device } from '../platform/device/device';
import { PrinterWarningsComponent } from '../printing/printouts/printer-warnings-component';
import { InactiveTabComponent } from '../registers/selling-session/inactive-tab-component';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { ScannerTyping } from '../sell-pages/search/scanner-typing';
import { StoredSignInService } from '../sign-in/stored-sign-in-service';
import { PageOutlet } from './failed-page';
import { MarketingPopupComponent } from './marketing/marketing-popup-component';
import { NotificationService } from './notifications/notification-service';
import { PageHeading } from './page-heading';
import { SideMenuComponent } from './side-menu/side-menu-component';
import { AppLanguage } from './start/app-language';
import { BackNavigation } from './start/back-navigation';
import { DeviceMessages } from './start/device-messages';
import { followSignOuts } from './start/follow-sign-outs';
import { RemoteSettings } from './start/remote-settings';
import { continuePrinting, continueUnfinishedWork } from './start/unfinished-work';
import { UsbPrinterWatch } from './start/usb-printer-watch';

/**
 * The root component. Its constructor starts the services that can run right away. `initialliseApp` starts the services
 * that have to wait until the device is ready.
 */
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
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly device = inject(Device);
  private readonly crashReports = inject(CrashReports);
  private readonly language = inject(AppLanguage);
  private readonly deviceMessages = inject(DeviceMessages);
  private readonly storedSignIn = inject(StoredSignInService);
  private readonly sellingSession = inject(InactiveTabService);
  private readonly network = inject(NetworkService);
  private readonly backNavigation = inject(BackNavigation);
  private readonly notifications = inject(NotificationService);
  private readonly usbPrinters = inject(UsbPrinterWatch);
  private readonly terminal = inject(CardTerminalService);
  private readonly injector = inject(Injector);

  readonly langCss = this.language.direction;
  protected readonly heading = inject(PageHeading);
  readonly hasOutlet = inject(PageOutlet).isThere;
  readonly isSessionPage = this.sellingSession.isSessionPage;
  private readonly url = currentUrl();
  /**
   * Whether the app is still starting and no page is open yet. On a slow network, the start can take a moment, because
   * the app first signs the user in again.
   */
  readonly isStarting = computed(() => this.url() === '/');
  /**
   * Whether a page for signed-in users is open. The side menu and some other parts of the app are only loaded after
   * such a page has opened, so that they don't slow down the sign-in page.
   */
  readonly isPastSignIn = computed(() => !this.isStarting() && !this.url().startsWith('/auth'));

  constructor() {
    const outlets = inject(ChildrenOutletContexts);
    effect(() => {
      // While another device uses the register, the template shows a message instead of the `ion-router-outlet`. Tell
      // the router that the outlet is gone. Otherwise, the router would try to open the next pages in the missing
      // outlet.
      if (this.isSessionPage()) outlets.onChildOutletDestroyed(PRIMARY_OUTLET);
    });
    inject(DestroyRef).onDestroy(() => void this.sellingSession.releaseRegisterSession());

    // Create this service now, because it listens for the keystrokes of barcode scanners. Otherwise, it would miss the
    // scans before the first sell page opens.
    inject(ScannerTyping);
    followSignOuts(this.isPastSignIn);
    this.deviceMessages.watchStorage();
    continueUnfinishedWork(this.isPastSignIn);
    inject(Router).setUpLocationChangeListener();
    void inject(RemoteSettings)
      .load()
      .then(() => this.initialliseApp());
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
    void this.terminal.lookForPaymentDevice();
  }

  setAppDirection(): void {
    this.language.start();
  }

  /** Signs the last user in again if the device still has their ID token. Otherwise, opens the sign-in page. */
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
    this.deviceMessages.watchConnection();
  }

  watchAppState(): void {
    this.network.checkState().subscribe((isActive) => {
      console.log(`The app is now in the ${isActive ? 'foreground' : 'background'}.`);
      // The user has returned to the app. If another tab was closed before it had printed all its receipts, print the
      // remaining receipts now.
      if (isActive && this.isPastSignIn()) void continuePrinting(this.injector);
    });
  }

  handleBackButtonPriorities(): void {
    this.backNavigation.start();
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  showExitConfirm(): Promise<void> {
    return this.backNavigation.showExitConfirm();
  }
}
