import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject, Service, signal } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { RegisterStatus } from '../../core/app-enums';
import { currentUrl } from '../../core/current-url';
import { answerOf } from '../../core/http/answer-of';
import { LoaderService } from '../../core/loader-service';
import type { MerchantRecord } from '../../core/merchant-record';
import { parseJson } from '../../core/parse-json';
import { SecureStorageService } from '../../core/secure-storage-service';
import { SessionEvents } from '../../core/session-events';
import { LocalKey, SecureKey } from '../../core/storage-keys';
import { StorageService } from '../../core/storage-service';
import { InventoryNotificationService } from '../../dashboard/notifications/inventory-notification-service';
import {
  type NotificationRecord,
  NotificationSource,
  NotificationType,
} from '../../dashboard/notifications/notification-types';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { RegisterService } from '../../registers/register-service';

/** Pages that stay open on a device whose register sells elsewhere. Before the first page there is "/". */
const unguardedPages = [
  '/',
  '/app-dashboard',
  '/select-location-register',
  '/switch-location',
  '/auth/login',
  '/open-register',
  '/close-register',
];

const tokenLength = 12;
/** A user who signs out waits no longer than this for a booking under way. */
const RELEASE_LIMIT_MS = 2_000;

/** Lets a register sell on one device at a time: this device books it, and hears when another one takes it. */
@Service()
export class InactiveTabService {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly loader = inject(LoaderService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly registers = inject(RegisterService);
  private readonly notifications = inject(InventoryNotificationService);

  /** Another device sells on this device's register. */
  readonly isScreenInUse = signal(false);

  private readonly url = currentUrl();
  /** The inactive-tab screen stands in place of the open page. */
  readonly isSessionPage = computed(() => this.isScreenInUse() && this.checkSessionRouteWise());

  /** The register whose selling session this device holds: the only one that it may give back. */
  private heldRegisterId: number | undefined;
  /** Until the back end has answered once, the register counts as sold on elsewhere. */
  private isAnswered = false;
  private latestBooking = 0;
  private bookingUnderWay: Promise<unknown> = Promise.resolve();

  constructor() {
    this.notifications
      .getNotifications({
        type: NotificationType.ActiveRegisterSession,
        silent: true,
        source: NotificationSource.Pos,
        onlyNew: true,
      })
      .subscribe((announced) => void this.onAnnounced(announced));
    inject(SessionEvents).signedOut.subscribe(() => {
      this.latestBooking++;
      this.heldRegisterId = undefined;
      this.isAnswered = false;
      this.isScreenInUse.set(false);
    });
  }

  get isOffline(): boolean {
    return !this.connection.isOnline;
  }

  /** What stands for this device until the next sign-out. */
  async initial(): Promise<string> {
    const stored = await this.secureStorage.getItem(SecureKey.sellingSessionToken);
    if (stored) return stored;
    const token = randomToken();
    await this.secureStorage.setItem(SecureKey.sellingSessionToken, token);
    return token;
  }

  getRegisterByID(): number | null {
    return parseJson<number>(this.storage.getItem(LocalKey.registerId));
  }

  /** Books the device's register, if it has one. Nobody waits for the answer. */
  checkInactiveStatus(): void {
    void this.bookRegisterSession(false, false);
  }

  /** Asks for the register's selling session; with force, takes it from whichever device has it. */
  async bookRegisterSession(forceBooking: boolean, showSpinner: boolean): Promise<void> {
    const booking = ++this.latestBooking;
    const token = await this.initial();
    const user = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
    const registerId = this.getRegisterByID();
    if (registerId === null || this.isOffline) {
      this.isScreenInUse.set(false);
      return;
    }
    if (showSpinner) await this.loader.presentSpinner();
    const request = { registerId, token, forceBooking, userId: user?.id };
    const answer = answerOf(this.registers.bookRegisterSellingSession(request));
    this.bookingUnderWay = answer.catch(() => undefined);
    try {
      const isBooked = Boolean(await answer);
      if (booking !== this.latestBooking) return;
      this.isAnswered = true;
      this.heldRegisterId = isBooked ? registerId : undefined;
      this.judge(registerId, !isBooked);
    } catch (error) {
      // An expired sign-in says nothing about the register; the booking is repeated after the next one.
      const isSignedOut = error instanceof HttpErrorResponse && error.status === 401;
      if (booking === this.latestBooking && !isSignedOut && !this.isAnswered) this.judge(registerId, true);
    } finally {
      if (showSpinner) await this.loader.dismissSpinner();
    }
  }

  /** Whether the open page sells, or leads to selling. */
  checkSessionRouteWise(): boolean {
    const url = this.url();
    return !unguardedPages.includes(url) && !url.includes('/settings');
  }

  /** Leaves a register that was closed or switched off meanwhile. */
  async checkRegisterStatus(): Promise<void> {
    const registerId = this.getRegisterByID();
    if (registerId === null || this.isOffline || this.router.url === '/auth/login') return;
    try {
      const { status } = await answerOf(this.registers.getRegister(registerId));
      if (status !== RegisterStatus.CLOSED && status !== RegisterStatus.INACTIVE) return;
      if (this.getRegisterByID() !== registerId) return;
    } catch (error) {
      console.warn('The register’s status is unknown; it stays chosen.', error);
      return;
    }
    for (const key of [LocalKey.registerId, LocalKey.registerName, LocalKey.openedRegister]) {
      this.storage.removeItem(key);
    }
    this.isScreenInUse.set(false);
    await this.navigation.navigateRoot('/select-location-register');
  }

  /** Settles once the request is on its way; its answer changes nothing here. */
  async releaseRegisterSession(): Promise<void> {
    // A register booked after this would stay with a device token that sign-out is about to forget.
    await Promise.race([
      this.bookingUnderWay,
      new Promise((resolve) => setTimeout(resolve, RELEASE_LIMIT_MS)),
    ]);
    const registerId = this.heldRegisterId;
    const user = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
    if (registerId === undefined || !user) return;
    this.heldRegisterId = undefined;
    this.registers.unRegisterSellingSession(user.id, registerId).subscribe({
      error: (error: unknown) => console.warn('The register stays booked for this device.', error),
    });
  }

  /**
   * An announcement may come late, and clocks differ. It only says that a register has moved; who sells on
   * it now, the back end knows.
   */
  private async onAnnounced(announced: readonly NotificationRecord[]): Promise<void> {
    if (announced.length === 0) return;
    const ownToken = await this.initial();
    const hasMoved = (registerId: number | null | undefined) => {
      const latest = announced.find(
        ({ m }) => m?.d?.registerId === undefined || m.d.registerId === registerId,
      );
      return latest !== undefined && latest.m?.d?.token !== ownToken;
    };
    if (hasMoved(this.heldRegisterId)) this.heldRegisterId = undefined;
    if (!hasMoved(this.getRegisterByID())) return;

    // An answer that is still on its way may be older than the announcement.
    await this.bookingUnderWay;
    this.isAnswered = false;
    await this.bookRegisterSession(false, false);
  }

  /** A late answer says nothing about the register to which the cashier has gone on meanwhile. */
  private judge(registerId: number, isInUse: boolean): void {
    if (this.getRegisterByID() === registerId) this.isScreenInUse.set(isInUse);
  }
}

/** Lower-case letters and digits. */
function randomToken(): string {
  const numbers = crypto.getRandomValues(new Uint32Array(tokenLength));
  return Array.from(numbers, (number) => (number % 36).toString(36)).join('');
}
