import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonMenu } from '@ionic/angular/ion-menu';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import {
  analyticsOutline,
  arrowForwardOutline,
  cartOutline,
  documentTextOutline,
  ellipseOutline,
  globeOutline,
  headsetOutline,
  logOutOutline,
  openOutline,
  readerOutline,
  settingsOutline,
  statsChartOutline,
} from 'ionicons/icons';
import { firstValueFrom, map } from 'rxjs';
import { OverlayService } from '../../components/overlays/overlay-service';
import { EarlyMenuTap } from '../../components/page/early-menu-tap';
import { sideMenuId } from '../../components/page/side-menu-id';
import { PermissionKey, PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { currentUrl } from '../../core/current-url';
import { MessageService } from '../../core/messages/message-service';
import { PermissionHelperService } from '../../core/permissions/permission-helper-service';
import { PermissionService } from '../../core/permissions/permission-service';
import { SessionEvents } from '../../core/session/session-events';
import { SignedInUser } from '../../core/session/signed-in-user';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import { settingValueOf } from '../../core/settings/setting-value-of';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { TextDirection } from '../../core/text/text-direction';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { WebPages } from '../../core/web-pages';
import { environment } from '../../environments/environment';
import { PushRegistration } from '../../notifications/push-registration';
import { SupportChat } from '../../platform/clouds/support-chat';
import { sellPageUrl } from '../../registers/sell-page-url';
import { AuthService } from '../../sign-in/auth-service';
import { FirstPageService } from '../../sign-in/first-page-service';
import { MerchantService } from '../../sign-in/merchant-service';
import { ShopSettings } from '../../state/shop-settings';
import { PageHeading } from '../page-heading';

const loadConnections = fetchAhead(() => import('../connections/connection-modal-component'));

/**
 * A menu entry that opens a page. If the user has to choose a register first, the `title` tells the app which page to
 * open afterwards.
 */
interface SideMenuPage {
  readonly title: 'Invoices' | 'Quotations' | 'Setting';
  readonly url: string;
  readonly icon: string;
}

const invoices: SideMenuPage = { title: 'Invoices', url: '/invoice-list', icon: documentTextOutline };
const quotations: SideMenuPage = { title: 'Quotations', url: '/quotation-list', icon: readerOutline };
const setting: SideMenuPage = { title: 'Setting', url: '/settings', icon: settingsOutline };

/**
 * The page on which the user chooses a register. While it is open, the menu can't be opened with a swipe, because the
 * user should choose a register first.
 */
const REGISTER_CHOICE = '/select-location-register';

/** The app's menu. It opens from the left in English, and from the right in Arabic. */
@Component({
  selector: 'app-side-menu',
  templateUrl: './side-menu-component.html',
  styleUrl: './side-menu-component.css',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonMenu,
    TranslatePipe,
  ],
})
export class SideMenuComponent {
  private readonly navigation = inject(NavController);
  private readonly menus = inject(MenuController);
  private readonly overlays = inject(OverlayService);
  private readonly settings = inject(ShopSettings);
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();
  private readonly textDirection = inject(TextDirection);
  private readonly messages = inject(MessageService);
  private readonly webPages = inject(WebPages);
  private readonly permissions = inject(PermissionService);
  private readonly storage = inject(StorageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly pagePermissions = inject(PermissionHelperService);
  private readonly user = inject(SignedInUser);
  private readonly firstPage = inject(FirstPageService);
  private readonly pushes = inject(PushRegistration);
  private readonly auth = inject(AuthService);
  private readonly chat = inject(SupportChat);

  protected readonly icons = {
    connections: analyticsOutline,
    dashboard: statsChartOutline,
    hollowCircle: ellipseOutline,
    language: globeOutline,
    logout: logOutOutline,
    open: openOutline,
    sell: cartOutline,
    support: headsetOutline,
    switchRegister: arrowForwardOutline,
  };

  protected readonly heading = inject(PageHeading);
  protected readonly direction = toSignal(this.textDirection.current, { requireSync: true });
  readonly menuId = computed(() => sideMenuId(this.direction()));
  readonly isOffline = toSignal(this.connection.connectionChanged.pipe(map((isOnline) => !isOnline)), {
    requireSync: true,
  });
  private readonly url = currentUrl();
  readonly currentPage = computed(() => this.url().split('?')[0]);
  readonly swipeDisabled = computed(
    () => this.url().startsWith('/auth/') || this.currentPage() === REGISTER_CHOICE,
  );

  private readonly posSettings = signal<readonly PosSetting[]>([]);
  /** The menu entries for this user and register. They are updated whenever the menu opens. */
  readonly offer = signal(this.currentOffer());
  private readonly list = viewChild(IonContent);
  private readonly drawer = viewChild.required<unknown, ElementRef<HTMLElement>>(IonMenu, {
    read: ElementRef,
  });
  /**
   * Settles when the menu has finished opening. If the user swipes only half-way, the menu closes by itself, and this
   * promise settles when the menu is closed. `undefined` until the menu opens for the first time.
   */
  private opened: PromiseWithResolvers<void> | undefined;

  constructor() {
    const earlyTap = inject(EarlyMenuTap);
    afterNextRender(() => {
      if (earlyTap.consumeTap()) void this.menus.open(this.menuId());
    });
    effect(() => {
      // If the user is signed out while the menu is open, close the menu.
      if (this.url().startsWith('/auth/') && this.opened) void this.closeMenu();
    });
    inject(MerchantService)
      .permissions.pipe(takeUntilDestroyed())
      .subscribe(() => void this.getPOSettings());
    inject(SessionEvents)
      .signedOut.pipe(takeUntilDestroyed())
      .subscribe(() => this.posSettings.set([]));
  }

  async menuOpened(): Promise<void> {
    this.opened = Promise.withResolvers();
    void this.list()?.scrollToTop();
    this.offer.set(this.currentOffer());
    if (this.posSettings().length > 0) return;
    await this.getPOSettings();
    this.offer.set(this.currentOffer());
  }

  /**
   * Tells `closeMenu`, which waits for this call, that the menu has stopped moving. Call this whenever the menu has
   * finished opening or closing, even if it has closed again because the user swiped only half-way.
   */
  menuHasStopped(): void {
    this.opened?.resolve();
  }

  /** Loads the POS settings. Without a network, the last known settings are kept. */
  async getPOSettings(): Promise<void> {
    if (this.isOffline()) return;
    this.posSettings.set(await this.settings.get('posSettings'));
  }

  checkPosPermission(name: PosSettingKey): boolean {
    return settingValueOf(this.posSettings(), name) === SETTING_VALUE_ON;
  }

  /**
   * Returns the URL of the sell page. If no register is chosen, returns the URL of the page for choosing one. That page
   * needs a network, so the result is `undefined` if no register is chosen and the app is offline.
   */
  getSellUrl(): string | undefined {
    if (!this.checkRegisterId()) return this.isOffline() ? undefined : REGISTER_CHOICE;
    return sellPageUrl(this.storage);
  }

  openSell(): void {
    const url = this.getSellUrl();
    void this.closeMenu();
    if (url) void this.navigation.navigateRoot(url);
    else void this.messages.offline();
  }

  openDashboard(): void {
    void this.closeMenu();
    void this.navigation.navigateRoot('/app-dashboard');
  }

  /**
   * Opens the page of a menu entry. Every page except the settings needs a register. If the user hasn't chosen a
   * register yet, the page for choosing one opens first.
   */
  openPage({ title, url }: SideMenuPage): void {
    const needsRegister = url !== setting.url && !this.checkRegisterId();
    void this.closeMenu();
    void this.navigation.navigateRoot(needsRegister ? REGISTER_CHOICE : url, {
      queryParams: { navPage: title },
      replaceUrl: !needsRegister,
    });
  }

  switchRegister(): void {
    this.openRegisterPage('/switch-location');
  }

  closeRegister(): void {
    this.openRegisterPage('/close-register');
  }

  async getSupport(): Promise<void> {
    void this.closeMenu();
    if (!environment.enableIntercom) return;
    try {
      await this.chat.openComposer('');
    } catch (error) {
      this.sayFailed('The support chat could not be opened.', error);
    }
  }

  async changeLang(): Promise<void> {
    // Close the menu before the language changes. Arabic and English use different menu components, so the open menu
    // would otherwise be removed without being closed, and the page behind it could stay blocked.
    await this.closeMenu();
    const language = this.storage.getItem(LocalKey.language) === 'ar' ? 'en' : 'ar';
    try {
      await firstValueFrom(this.translate.use(language));
    } catch (error) {
      this.sayFailed('The translations for the new language could not be loaded.', error);
      return;
    }
    this.storage.setItem(LocalKey.language, language);
    this.textDirection.current.next(language === 'ar' ? 'rtl' : 'ltr');
    this.pushes.renew(this.user.current());
    await this.messages.success(this.text('langChangeMessage'), undefined, true);
    // By now, the menu for the other writing direction has replaced this menu, which removes the focus once more.
    this.heading.takeLostFocus();
  }

  openWebPlatform(): void {
    void this.webPages.open(environment.webPlatformUrl);
  }

  async logout(): Promise<void> {
    await this.closeMenu();
    await this.auth.logout();
  }

  async openConnections(): Promise<void> {
    void this.closeMenu();
    const { ConnectionModalComponent } = await loadConnections();
    await this.overlays.openSheet(ConnectionModalComponent);
  }

  /**
   * Closes the menu. While it is closing, the menu ignores further taps, so that a double tap starts only one action.
   */
  private async closeMenu(): Promise<void> {
    const drawer = this.drawer().nativeElement;
    drawer.inert = true;
    // The menu can't be closed while it is still opening. So wait until it has finished opening.
    await this.opened?.promise;
    await this.menus.close();
    drawer.inert = false;
  }

  private checkRegisterId(): boolean {
    return Boolean(this.storage.getItem(LocalKey.registerId));
  }

  private currentOffer() {
    const sells = this.permissions.has(PermissionKey.SELL);
    const pages = [
      ...(this.pagePermissions.mayOpenInvoices() ? [invoices] : []),
      ...(this.checkPosPermission(PosSettingKey.Quotation) ? [quotations] : []),
      ...(this.pagePermissions.mayOpenSettings() ? [setting] : []),
    ];
    return {
      userName: this.user.current()?.name,
      registerName: this.storage.getItem(LocalKey.registerName),
      canCloseRegister: this.pagePermissions.mayCloseRegister(),
      dashboard: this.firstPage.mayBeDashboard(),
      sells,
      appPages: pages,
    };
  }

  private openRegisterPage(url: string): void {
    void this.closeMenu();
    if (this.isOffline()) void this.messages.offline();
    else void this.navigation.navigateForward(url, { replaceUrl: true });
  }

  private sayFailed(problem: string, error: unknown): void {
    console.warn(problem, error);
    void this.messages.failure();
  }
}
