/*
 * Passes calls on to the injected services for messages, hints, permissions, card terminals,
 * announcements and usage events, and hands back what they return. A few methods adapt something
 * on the way: they replace a missing value, derive a flag or parse a stored one. The announcement
 * streams are the same objects that AnnouncementService holds, so subscribers on either side see
 * the same entries. The only state created here is the general-discount subject, which starts as
 * false and isn't changed by this class.
 */
import { inject, Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { Device } from '../../platform/device/device';
import { InAppBrowser } from '../../platform/device/in-app-browser';
import { AnnouncementService } from '../announcements/announcement-service';
import type { MarketingPopupEntry } from '../announcements/marketing-popup-entry';
import type { PermissionKey } from '../app-constants';
import { HintService } from '../hints/hint-service';
import { MessageService } from '../messages/message-service';
import { PermissionService } from '../permissions/permission-service';
import type { MerchantRecord } from '../session/merchant-record';
import { type AddedVariant, type ClickedProduct, UsageEvents } from '../session/usage-events';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { CardTerminalService } from '../terminal/card-terminal-service';
import { TerminalBinding } from '../terminal/terminal-binding';
import { TextDirection } from '../text/text-direction';

export type { Direction } from '../text/text-direction';

/**
 * Offers functions of many services in one place, under different names. Each method only calls the service that does
 * the work.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
@Service()
export class CommonService {
  private readonly hints = inject(HintService);
  private readonly terminal = inject(CardTerminalService);
  private readonly messages = inject(MessageService);
  private readonly announcements = inject(AnnouncementService);
  private readonly permissions = inject(PermissionService);
  private readonly usage = inject(UsageEvents);
  private readonly terminalBinding = inject(TerminalBinding);
  private readonly storage = inject(StorageService);
  private readonly device = inject(Device);
  private readonly browser = inject(InAppBrowser);

  readonly setApplicationDirection = inject(TextDirection).current;
  /**
   * Field initialisers run from top to bottom, so this line and the next must stay below the one
   * that injects the announcements.
   */
  readonly marketingData$ = this.announcements.entries;
  readonly isShowMarketingPopup$ = this.announcements.mayShow;
  /** Emits `true` when the whole cart gets a discount, so that subscribers can remove the discounts of single lines. */
  readonly setGeneralDiscount = new BehaviorSubject(false);

  successMessage(message: string, duration?: number, dark?: boolean): Promise<void> {
    return this.messages.success(message, duration, dark);
  }

  returnMessage(message: string, duration?: number): Promise<void> {
    return this.messages.returned(message, duration);
  }

  warningMessage(message: string, duration?: number): Promise<void> {
    return this.messages.warning(message, duration);
  }

  errorMessage(message: string, duration?: number): Promise<void> {
    return this.messages.error(message, duration);
  }

  failureMessage(): Promise<void> {
    return this.messages.failure();
  }

  offlineMessage(duration?: number): Promise<void> {
    return this.messages.offline(duration);
  }

  /**
   * Unlike the other message methods, this one gives the caller a function once the promise
   * resolves, so the result must be kept if that function is needed.
   */
  errorMessageWithClose(lines: readonly string[], duration?: number): Promise<() => void> {
    return this.messages.errorList(lines, duration);
  }

  normalMessage(message: string, withClose?: boolean, duration?: number, closeOnly?: boolean): Promise<void> {
    return this.messages.normal(message, withClose, duration, closeOnly);
  }

  dismissToast(): Promise<void> {
    return this.messages.dismissNormal();
  }

  checkPermission(eventPath: PermissionKey): boolean {
    return this.permissions.has(eventPath);
  }

  userTour(button: Element): Promise<void> {
    return this.hints.explainPrinters(button);
  }

  /**
   * Emits on the same subject as marketingData$. Null becomes an empty list, so subscribers don't
   * have to handle null from here.
   */
  showMarketingImagePopup(entries: readonly MarketingPopupEntry[] | null): void {
    this.announcements.entries.next(entries ?? []);
  }

  logEvent(name: string, params: Readonly<Record<string, unknown>>): void {
    this.usage.log(name, params);
  }

  setCurrentScreen(name: string): void {
    this.usage.showScreen(name);
  }

  /**
   * The track type takes precedence over the kind of product: a package that is tracked by serial
   * number is reported as track_by_serial, not as packed. If no type is found, nothing is logged.
   */
  sendAddEventBySearchOrScan(variant: AddedVariant, eventName: string): void {
    this.usage.addedBySearchOrScan(variant, eventName);
  }

  /**
   * The first variant that has a track type decides for the whole product. Only if there is none
   * does the product's own type count.
   */
  sendAddEventByClick(product: ClickedProduct): void {
    this.usage.addedByClick(product);
  }

  /**
   * This is a getter, so each access asks the terminal service again instead of keeping the answer
   * from when this service was created.
   */
  get surepayDevice(): boolean {
    return this.terminal.isPaymentDevice;
  }

  checkSurepayDevice(): Promise<string | undefined> {
    return this.terminal.paymentDeviceModel();
  }

  checkSurepay(): Promise<void> {
    return this.terminal.lookForPaymentDevice();
  }

  disconnectTerminal(): Promise<void> {
    return this.terminalBinding.release();
  }

  /**
   * A null merchant, a missing ID, an empty string and the number 0 all give false. The text "0"
   * gives true, because it isn't empty.
   */
  getNearPayStatus(merchant: MerchantRecord | null): boolean {
    return Boolean(merchant?.nearpayMerchantId);
  }

  isSunmiDevice(): Promise<boolean> {
    return this.device.isSunmi();
  }

  async openUrl(url: string, language: string | null): Promise<void> {
    // Only the exact value "en" turns mirroring off. Null, for a language that isn't known, turns
    // it on just as "ar" does.
    await this.browser.open(url, { mirrored: language !== 'en' });
  }

  /** Whether the app uses the back end's newer API. `null` if no user is signed in. */
  checkIsPosReborn(): boolean | null {
    // Null is passed on here, whereas ApiFamily.isNewer turns it into false. Callers that need to
    // tell the two apart must compare with null.
    return parseJson<boolean>(this.storage.getItem(LocalKey.posReborn));
  }

  checkOfflineInfo(): Promise<void> {
    return this.hints.explainOfflineMode();
  }

  get isNfcAvailable(): boolean {
    return this.terminal.hasNfc;
  }

  nfcEnable(): Promise<boolean> {
    return this.terminal.isNfcOn();
  }
}
