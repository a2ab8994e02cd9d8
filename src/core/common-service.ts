/*
 * Shows toasts, modals and popovers, and answers questions about the device and the account from
 * stored data and platform calls. The single-text messages all end in the private `toast` method,
 * while the closable error list builds its own toast. `nfcEnable` and `checkSurepay` update two
 * public flags; until they have run, the flags hold their starting values: NFC available, no
 * built-in terminal. Permissions, saved printers and the `posReborn` flag are parsed from storage
 * on each call, so a stored change counts from the next call on.
 */
import { inject, Service } from '@angular/core';
import type { ToastButton } from '@ionic/angular';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { ToastController } from '@ionic/angular/toast-controller';
import { TranslateService } from '@ngx-translate/core';
import { checkmarkCircle, close } from 'ionicons/icons';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from '../app/marketing/marketing-popup-entry';
import { environment } from '../environments/environment';
import { Device } from '../platform/device';
import { InAppBrowser } from '../platform/in-app-browser';
import { Nfc } from '../platform/nfc';
import { PaymentDevice } from '../platform/payment-device';
import { SoftPos } from '../platform/soft-pos';
import { SurepayDeviceModels, TrackType, VariantType } from './app-constants';
import { ProductType } from './app-enums';
import { htmlEntities } from './html-entities';
import type { MerchantRecord, UserPermissionEntry } from './merchant-record';
import { parseJson } from './parse-json';
import { SecureStorageService } from './secure-storage-service';
import { LocalKey, SecureKey } from './storage-keys';
import { StorageService } from './storage-service';

export type Direction = 'ltr' | 'rtl';

/** What an add-to-cart event needs to know of a variant. */
interface AddedVariant {
  readonly trackType?: string | null;
  readonly type?: string;
  readonly Product?: { readonly type?: string };
}

const DEFAULT_MS = 2_000;
const ERROR_LIST_MS = 20_000;

/**
 * Turns a product type into the `type` parameter of an add event: `ProductType.VARIANT` holds
 * 'variable' but becomes 'variant'. Types without an entry, such as `ECARD`, give undefined, and
 * both senders then skip the event.
 */
const addEventTypes: Readonly<Record<string, string>> = {
  [ProductType.SIMPLE]: 'simple',
  [ProductType.VARIANT]: 'variant',
  [ProductType.COMPOSITE]: 'composite',
};

/** Short messages to the user, and the small device and account questions that many screens ask. */
@Service()
export class CommonService {
  private readonly toasts = inject(ToastController);
  private readonly modals = inject(ModalController);
  private readonly popovers = inject(PopoverController);
  private readonly translate = inject(TranslateService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly device = inject(Device);
  private readonly browser = inject(InAppBrowser);
  private readonly nfc = inject(Nfc);
  private readonly softPos = inject(SoftPos);
  private readonly paymentDevice = inject(PaymentDevice);

  /** Text direction of the whole app. */
  readonly setApplicationDirection = new BehaviorSubject<Direction>('ltr');
  /** A general discount was given: the list sell screen takes its lines' own discounts back. */
  readonly setGeneralDiscount = new BehaviorSubject(false);
  readonly marketingData$ = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly isShowMarketingPopup$ = new BehaviorSubject(false);

  /**
   * Starts as true and turns false only when `nfcEnable` fails with the message NO_NFC, so NFC
   * that merely can't be used right now doesn't count as missing.
   */
  isNfcAvailable = true;
  /** This is a payment device with a built-in card terminal. */
  surepayDevice = false;

  /**
   * The toast that `normalMessage` showed last, kept so that `dismissToast` can close it from
   * outside. The other kinds of message aren't tracked here.
   */
  private normalToast: HTMLIonToastElement | undefined;

  async successMessage(message: string, duration?: number, dark = false): Promise<void> {
    await this.toast('toast-success', message, duration, {
      cssClass: 'text-center',
      color: dark ? 'dark' : 'primary',
    });
  }

  async returnMessage(message: string, duration?: number): Promise<void> {
    await this.toast('return-toast', message, duration, {});
  }

  async warningMessage(message: string, duration?: number): Promise<void> {
    await this.toast('warning-toast', message, duration, { cssClass: 'text-center', color: 'warning' });
  }

  async errorMessage(message: string, duration?: number): Promise<void> {
    await this.toast('error-toast', message, duration, { cssClass: 'text-center', color: 'danger' });
  }

  /** For what the user can do nothing about but try again. */
  failureMessage(): Promise<void> {
    return this.errorMessage(this.translate.instant('Something Went Wrong') as string);
  }

  /** Several texts, a paragraph each, that stay until they are closed or 20 seconds have passed. */
  async errorMessageWithClose(lines: readonly string[], duration?: number): Promise<void> {
    // Built here and not through `toast`, because that method passes the whole message through
    // `htmlEntities`, paragraph tags included. Here each line is converted first and the tags are
    // added afterwards. The close handler can refer to `toast` because it runs only on a tap, long
    // after the constant has been assigned.
    const toast: HTMLIonToastElement = await this.toasts.create({
      id: 'error-toast',
      message: lines.map((line) => `<p>${htmlEntities(line)}</p>`).join(''),
      duration: duration || ERROR_LIST_MS,
      cssClass: 'text-center',
      color: 'danger',
      positionAnchor: footerInSight(),
      buttons: [this.closeButton(() => void toast.dismiss())],
    });
    await toast.present();
  }

  /** Replaces whatever toast is showing. */
  async normalMessage(
    message: string,
    withClose = false,
    duration?: number,
    closeOnly = false,
  ): Promise<void> {
    // Waits for the old toast to go before the new one is created, so the two don't overlap. Only
    // the topmost toast is closed.
    await (await this.toasts.getTop())?.dismiss();
    const buttons: ToastButton[] = [];
    // `closeOnly` matters only together with `withClose`; without that, the toast has no buttons
    // at all.
    if (withClose) {
      // Returning false tells Ionic to keep the toast open, so the check mark works as a mere icon
      // and a tap on it does nothing.
      if (!closeOnly) buttons.push({ side: 'start', icon: checkmarkCircle, handler: () => false });
      buttons.push(this.closeButton(() => void this.dismissToast()));
    }
    this.normalToast = await this.toast('normal-toast', message, duration, {
      cssClass: 'toastBottom',
      animated: false,
      buttons,
    });
  }

  async dismissToast(): Promise<void> {
    await this.normalToast?.dismiss();
    this.normalToast = undefined;
  }

  /** Shows a web page inside the app. */
  async openUrl(url: string, language: string | null): Promise<void> {
    // Every language other than 'en' opens the page mirrored, and so does null.
    await this.browser.open(url, { mirrored: language !== 'en' });
  }

  /**
   * Needs an exact match of `eventPath`. If no permissions are stored, the answer is false, so a
   * missing list denies access.
   */
  checkPermission(eventPath: string): boolean {
    const granted = parseJson<UserPermissionEntry[]>(this.storage.getItem(LocalKey.userPermissions));
    return granted?.some((entry) => entry.eventPath === eventPath) ?? false;
  }

  /** Explains offline mode once per device. */
  async checkOfflineInfo(): Promise<void> {
    if (this.storage.getItem(LocalKey.visitedOfflineInfo)) return;
    // Loaded on demand, so devices that have the flag set never fetch this component here.
    const { OfflineInfoComponent } = await import('../app/offline-info-component');
    const modal = await this.modals.create({
      component: OfflineInfoComponent,
      cssClass: 'full-screen-modal',
    });
    await modal.present();
  }

  /** Analytics hook; nothing is sent. */
  logEvent(_name: string, _params: Readonly<Record<string, unknown>>): void {}

  /** Analytics hook; nothing is sent. */
  setCurrentScreen(_name: string): void {}

  /**
   * Tracking wins over packaging, and packaging over the product's type. A tracked package is
   * therefore reported by its tracking, and an untracked variant of a composite product as
   * 'composite'.
   */
  sendAddEventBySearchOrScan(variant: AddedVariant, eventName: string): void {
    const type = variant.trackType
      ? variant.trackType === TrackType.SERIAL
        ? 'track_by_serial'
        : 'track_by_batch'
      : variant.type === VariantType.Package
        ? 'packed'
        : addEventTypes[variant.Product?.type ?? ''];
    if (type) this.logEvent(eventName, { type });
  }

  sendAddEventByClick(product: {
    readonly type?: string;
    readonly ProductVariants?: readonly AddedVariant[];
  }): void {
    // A product counts as tracked as soon as one of its variants is; the first variant with a
    // track type decides. For example, variants with null and `BATCH` give 'track_by_batch',
    // whatever the product's own type is.
    const trackType = product.ProductVariants?.find((variant) => variant.trackType)?.trackType;
    const type = trackType
      ? trackType === TrackType.BATCH
        ? 'track_by_batch'
        : 'track_by_serial'
      : addEventTypes[product.type ?? ''];
    if (type) this.logEvent('add_by_click', { type });
  }

  /** Points out, beside the tapped element, that several printers can be connected. */
  async userTour(event: Event): Promise<void> {
    const { PrinterHintComponent } = await import('../app/printer-hint-component');
    const hint = await this.popovers.create({
      component: PrinterHintComponent,
      event,
      mode: 'ios',
      translucent: false,
    });
    await hint.present();
  }

  /** Position of a saved printer by its address, or -1. */
  checkExistPrinter(address: string): number {
    const printers =
      parseJson<{ printerAddress?: string }[]>(this.storage.getItem(LocalKey.savedPrinters)) ?? [];
    // With duplicates this is the position of the first match. With nothing stored, the empty list
    // gives -1.
    return printers.findIndex((printer) => printer.printerAddress === address);
  }

  /** Ends the session of the phone's own card terminal. */
  async disconnectTerminal(): Promise<void> {
    const token = await this.secureStorage.getItem(SecureKey.JwtToken);
    if (!token) return;
    // The terminal is initialized with the stored token before the logout. If that fails, the
    // method returns early and keeps both the token and the connected terminal in storage, so a
    // later call can try again. They are removed only after the logout has succeeded.
    const { status } = await this.softPos.initNearpay({ token, isProd: environment.production });
    if (!status) {
      console.log('initRes status false');
      return;
    }
    await this.softPos.logoutNearpay({ token: '' });
    await this.secureStorage.removeItem(SecureKey.JwtToken);
    this.storage.removeItem(LocalKey.connectedTerminal);
  }

  /**
   * False without a merchant, and also if the merchant's ID is missing or empty.
   */
  getNearPayStatus(merchant: MerchantRecord | null): boolean {
    return Boolean(merchant?.nearpayMerchantId);
  }

  /**
   * Never rejects because of NFC: any failure gives false. To tell missing NFC from NFC that is
   * unavailable for another reason, read `isNfcAvailable` after this call.
   */
  async nfcEnable(): Promise<boolean> {
    try {
      await this.nfc.enabled();
      this.isNfcAvailable = true;
      return true;
    } catch (reason) {
      if (reason instanceof Error && reason.message === 'NO_NFC') this.isNfcAvailable = false;
      return false;
    }
  }

  /** The model of a payment device that the app knows; wakes an unknown one by asking for its state. */
  async checkSurepayDevice(): Promise<string | undefined> {
    const { model } = await this.device.info();
    if (SurepayDeviceModels.some((known) => known.model === model)) return model;

    // Waking the device doesn't change the result: a model outside `SurepayDeviceModels` still
    // gives undefined, and `checkSurepay` then sets `surepayDevice` to false.
    const { result } = await this.paymentDevice.getSurepayConnectionStatus(true);
    if (result) await this.paymentDevice.getConnectedDeviceInfo('');
    return undefined;
  }

  async checkSurepay(): Promise<void> {
    try {
      this.surepayDevice = (await this.checkSurepayDevice()) !== undefined;
    } catch (error) {
      // Other devices have no such terminal to ask.
      console.log('No built-in card terminal.', error);
    }
  }

  async isSunmiDevice(): Promise<boolean> {
    const { manufacturer } = await this.device.info();
    // Ignores case and matches anywhere in the manufacturer's name, so a longer name containing
    // either word counts too.
    return /sunmi|vstc/i.test(manufacturer);
  }

  /**
   * Null is published as an empty list, so subscribers needn't handle it. `isShowMarketingPopup$`
   * isn't touched.
   */
  showMarketingImagePopup(entries: readonly MarketingPopupEntry[] | null): void {
    this.marketingData$.next(entries ?? []);
  }

  /** Whether the newer back end sells; null before the first sign-in has told. */
  checkIsPosReborn(): boolean | null {
    return parseJson<boolean>(this.storage.getItem(LocalKey.posReborn));
  }

  /**
   * Resolves once the toast is on screen, not when it has gone, so callers don't wait out its
   * duration.
   */
  private async toast(
    id: string,
    message: string,
    duration: number | undefined,
    options: Parameters<ToastController['create']>[0],
  ): Promise<HTMLIonToastElement> {
    // `options` comes last so that a caller can override the defaults, as `normalMessage` does
    // with `animated`. A duration of 0 doesn't mean "stay open" here: like a missing one, it
    // becomes 2 seconds.
    const toast = await this.toasts.create({
      id,
      message: htmlEntities(message),
      duration: duration || DEFAULT_MS,
      animated: true,
      positionAnchor: footerInSight(),
      ...options,
    });
    await toast.present();
    return toast;
  }

  private closeButton(handler: () => void): ToastButton {
    const label = this.translate.instant('Close') as string;
    return {
      side: 'end',
      icon: close,
      htmlAttributes: { 'aria-label': label },
      handler,
    };
  }
}

/** Where a page keeps its main button. A message over it would hold up the next tap. */
function footerInSight(): HTMLElement | undefined {
  // Several footers can be in the document at once, because Ionic keeps earlier pages there;
  // hidden ones are skipped and the last match wins. A footer must also reach the window's bottom
  // edge: in a window 800 pixels high, one that ends at 800 counts, but one in a dialog that ends
  // at 600 doesn't. Without a match the toast gets no anchor.
  return [...document.querySelectorAll('ion-footer')].findLast(
    (footer) => footer.checkVisibility() && footer.getBoundingClientRect().bottom >= innerHeight,
  );
}
