import { computed, DestroyRef, inject, Service, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { filter, interval, merge, skip } from 'rxjs';
import { RegisterStatus } from '../../core/app-enums';
import { NetworkService } from '../../core/connection/network-service';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { currentUrl } from '../../core/current-url';
import { answerOf } from '../../core/http/answer-of';
import { inBackground } from '../../core/http/back-end-request';
import { closeAll } from '../../core/messages/close-all';
import { LoaderService } from '../../core/messages/loader-service';
import { MessageService } from '../../core/messages/message-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { SessionEvents } from '../../core/session/session-events';
import { SignedInUser } from '../../core/session/signed-in-user';
import { parseJson } from '../../core/storage/parse-json';
import { SecureStorageService } from '../../core/storage/secure-storage-service';
import { LocalKey, SecureKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { navigationEnded } from '../../core/timing/navigation-ended';
import { RetryDelay } from '../../core/timing/retry-delay';
import { InventoryNotificationService } from '../../notifications/inventory-notification-service';
import {
  type NotificationRecord,
  NotificationSource,
  NotificationType,
} from '../../notifications/notification-types';
import { RegisterRefusal, RegisterRefusedError, requireUsable } from '../register-refused-error';
import { RegisterService } from '../register-service';
import { nextSession, type SellingSession, type RegisterEvent } from './selling-session';

/**
 * Pages that stay usable while another device is using the register. They are safe, because cashiers can't make sales
 * on them. The sign-in pages and the settings stay usable too, but they aren't in this list, because
 * `checkSessionRouteWise` recognises them by a part of their URL. "/" is the URL while the app is starting.
 */
const unguardedPages = [
  '/',
  '/app-dashboard',
  '/select-location-register',
  '/switch-location',
  '/open-register',
  '/close-register',
];

interface Question {
  /** Whether to take over the register from another device that is using it. */
  readonly force?: boolean;
  /** Whether the app has just loaded the register's data from the back end, and needn't load it again. */
  readonly isJustRead?: boolean;
}

type Answer = 'yes' | 'no' | 'no answer' | RegisterRefusedError;

const TOKEN_LENGTH = 12;
const ASK_INTERVAL_MS = 5 * 60_000;
/**
 * The shortest and the longest pause before the app repeats an unanswered request to the back end. The request asks
 * whether this device may use the register. The pause grows with each attempt.
 */
const [FIRST_PAUSE_MS, MAX_PAUSE_MS] = [5_000, 60_000];
/**
 * How long the cashier can go on selling after a notification that another device has taken over the register.
 * Meanwhile, the app asks the back end whether the notification is correct. If there is no answer by then, the sell
 * page is locked until the answer arrives.
 */
const ANNOUNCEMENT_LIMIT_MS = 2_000;
/**
 * The time limits for taking over the register and for releasing it at sign-out. They are short, because the cashier
 * has to wait.
 */
const [TAKE_LIMIT_MS, RELEASE_LIMIT_MS] = [5_000, 2_000];
const MESSAGE_MS = 5_000;

/**
 * Makes sure that only one device at a time uses a register. The service asks the back end to reserve the register for
 * this device, and the back end refuses if another device has already reserved it. The service asks again when the
 * answer may have changed, for example when the device is back online.
 */
@Service()
export class InactiveTabService {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly popovers = inject(PopoverController);
  private readonly modals = inject(ModalController);
  private readonly text = injectText();
  private readonly messages = inject(MessageService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly user = inject(SignedInUser);
  private readonly connection = inject(OnlineOfflineService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly registers = inject(RegisterService);

  private readonly session = signal<SellingSession>(
    this.getRegisterByID() === null ? 'no register' : 'unknown',
  );
  /** Whether this device's register is currently in use on another device. */
  readonly isScreenInUse = computed(() => this.session() === 'elsewhere');

  private readonly url = currentUrl();
  /** Whether to replace the current page with a warning that the register is in use on another device. */
  readonly isSessionPage = computed(
    () => this.isScreenInUse() && this.checkSessionRouteWise() && !this.payment.isUnderWay(),
  );

  private deviceToken: string | undefined;
  /**
   * The latest request that asks the back end whether this device may use the register. Responses to earlier requests
   * are ignored.
   */
  private latestQuestion: Question | undefined;
  private forcedBooking: Promise<unknown> = Promise.resolve();
  private readonly pause = new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS);
  private announcementTimer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    merge(
      this.connection.connectionChanged.pipe(skip(1), filter(Boolean)),
      inject(NetworkService).checkState().pipe(filter(Boolean)),
      interval(ASK_INTERVAL_MS),
    )
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.checkInactiveStatus());
    inject(InventoryNotificationService)
      .getNotifications({
        type: NotificationType.ActiveRegisterSession,
        silent: true,
        source: NotificationSource.Pos,
        onlyNew: true,
      })
      .subscribe((announced) => void this.onAnnounced(announced));
    inject(SessionEvents).signedOut.subscribe(() => this.leaveRegister());
    inject(DestroyRef).onDestroy(() => {
      this.stopAsking();
      clearTimeout(this.announcementTimer);
    });
  }

  get isOffline(): boolean {
    return !this.connection.isOnline;
  }

  /**
   * Returns the token that identifies this device. The token stays the same until the device releases its register at a
   * sign-out.
   */
  async initial(): Promise<string> {
    const stored = await this.secureStorage.getItem(SecureKey.sellingSessionToken);
    this.deviceToken ??= stored ?? randomToken();
    // Store this device's token again if it is missing, because the storage is cleared when another user signs in. The
    // back end has reserved the register under this token.
    if (stored !== this.deviceToken) {
      await this.secureStorage.setItem(SecureKey.sellingSessionToken, this.deviceToken);
    }
    return this.deviceToken;
  }

  getRegisterByID(): number | null {
    return parseJson<number>(this.storage.getItem(LocalKey.registerId));
  }

  /**
   * Asks the back end whether this device may still use its register for sales, or whether another device has taken it
   * over. Doesn't wait for the answer.
   */
  checkInactiveStatus(): void {
    void this.bookRegisterSession(false, false);
  }

  /**
   * Asks the back end to reserve the register for this device. If another device is using the register, the back end
   * refuses. With `forceBooking`, this device takes the register over instead.
   */
  async bookRegisterSession(forceBooking: boolean, showSpinner: boolean): Promise<void> {
    if (showSpinner) await this.loader.presentSpinner();
    // An earlier call of this method may have asked the back end to take the register away from another device. Wait
    // until the back end has answered. With two requests at the same time, it would be unclear which answer counts.
    await this.forcedBooking;
    const asked = this.ask({ force: forceBooking });
    if (forceBooking) this.forcedBooking = asked;
    await asked;
    if (showSpinner) await this.loader.dismissSpinner();
  }

  /** Reserves the register that the cashier has just chosen, and releases the previous one, whose ID is `leftId`. */
  changeRegister(leftId: number | null): void {
    // Release the old register (`leftId`) if this device has changed to another one. The caller has already stored the
    // new register's ID, so `getRegisterByID` returns the new ID.
    if (leftId !== this.getRegisterByID()) {
      if (leftId !== null && !this.isScreenInUse()) {
        void this.releaseRegister(leftId).then(() => {
          // The cashier may have returned to this register while the app was releasing it. In this case, reserve the
          // register for this device again.
          if (this.getRegisterByID() === leftId) this.checkInactiveStatus();
        });
      }
      this.updateSession('register taken');
    }
    void this.ask({ isJustRead: true });
  }

  /**
   * Removes the chosen register from this device, so that the cashier has to choose one again. Before calling this
   * method, close the sell page and all other pages that don't work without a register.
   */
  leaveRegister(): void {
    this.stopAsking();
    for (const key of [LocalKey.registerId, LocalKey.registerName, LocalKey.openedRegister]) {
      this.storage.removeItem(key);
    }
    this.updateSession('register left');
  }

  /** Returns whether the current page must be locked while the register is in use on another device. */
  checkSessionRouteWise(): boolean {
    const [path = ''] = this.url().split(/[?#]/);
    return !unguardedPages.includes(path) && !path.startsWith('/auth/') && !path.includes('/settings');
  }

  /**
   * Releases the register at sign-out, so that other devices can use it. Waits at most two seconds for the back end, so
   * that the sign-out is quick.
   *
   * Returns `false` if the back end may still have the register reserved for this device. The device must then keep its
   * identifying token: with a new token, the back end would treat it as another device and wouldn't let it use the
   * register.
   */
  async releaseRegisterSession(): Promise<boolean> {
    this.latestQuestion = undefined;
    const registerId = this.getRegisterByID();
    const isFree = registerId === null || this.isScreenInUse() || (await this.tryGivingBack(registerId));
    if (isFree) this.deviceToken = undefined;
    else await this.initial();
    return isFree;
  }

  private async tryGivingBack(registerId: number): Promise<boolean> {
    if (this.isOffline) return false;
    const late = new Promise<false>((resolve) => setTimeout(() => resolve(false), RELEASE_LIMIT_MS));
    return Promise.race([this.releaseRegister(registerId), late]);
  }

  /**
   * Stops checking with the back end whether this device may still use the register. If a request is already running,
   * its response is ignored.
   */
  private stopAsking(): void {
    this.latestQuestion = undefined;
    this.pause.cancel();
  }

  private async ask(question: Question): Promise<void> {
    this.latestQuestion = question;
    this.pause.cancel();
    const registerId = this.getRegisterByID();
    if (registerId === null) {
      // If this tab had a register until now, another tab has closed the register. All tabs share the stored ID.
      if (this.session() !== 'no register')
        await this.leaveRefused(new RegisterRefusedError(RegisterRefusal.CLOSED));
      return;
    }

    const answer = await this.answerTo(question, registerId);
    if (this.latestQuestion !== question) return;
    if (answer instanceof RegisterRefusedError) {
      await this.leaveRefused(answer);
    } else if (answer === 'no answer') {
      this.updateSession(question.force ? 'taken without an answer' : answer);
      // The back end hasn't answered, so ask again after a pause. Without a network, this isn't necessary, because the
      // app calls `checkInactiveStatus` anyway as soon as the device is back online.
      if (!this.isOffline) this.pause.schedule(() => this.checkInactiveStatus());
    } else {
      this.updateSession(answer);
    }
  }

  private async answerTo(question: Question, registerId: number): Promise<Answer> {
    if (this.isOffline) return 'no answer';
    try {
      const answer = this.readAndBook(question, registerId);
      return await (question.force ? answerOf(answer, TAKE_LIMIT_MS) : answer);
    } catch (error) {
      if (error instanceof RegisterRefusedError) return error;
      if (this.latestQuestion === question)
        console.warn('The app could not check who is selling on the register. It will try again.', error);
      return 'no answer';
    }
  }

  private async readAndBook(question: Question, registerId: number): Promise<Answer> {
    if (!question.isJustRead) {
      const { id } = await this.user.get();
      const { status } = requireUsable(
        await answerOf(this.registers.findRegister(registerId, inBackground())),
        id,
      );
      if (status !== RegisterStatus.OPENED) throw new RegisterRefusedError(RegisterRefusal.CLOSED);
      // Don't reserve the register if this call is out of date. While the register's data was loading, a newer call may
      // have started, or the device may have released the register.
      if (this.latestQuestion !== question) return 'no answer';
    }
    return (await this.book(registerId, question.force)) ? 'yes' : 'no';
  }

  private async book(registerId: number, forceBooking = false): Promise<boolean> {
    const token = await this.initial();
    const { id: userId } = await this.user.get();
    const booking = { registerId, token, forceBooking, userId };
    return Boolean(await answerOf(this.registers.bookRegisterSellingSession(booking)));
  }

  /**
   * Stops using a register that no longer accepts sales from this user, for example because it has been closed. Closes
   * the current page first, because a sell page must never be open without a register.
   */
  private async leaveRefused({ message }: RegisterRefusedError): Promise<void> {
    if (this.payment.isUnderWay()) {
      await this.payment.whenOver();
      this.checkInactiveStatus();
      return;
    }
    // Wait until the app has finished changing pages, so that the check below looks at the right page. If that page
    // needs a register, open the page for choosing a register instead, because the user can't use the current register
    // any more.
    await navigationEnded(this.router);
    if (this.checkSessionRouteWise() || this.url().startsWith('/close-register')) {
      if (!(await this.navigation.navigateRoot('/select-location-register', { replaceUrl: true }))) {
        // This register can't be used, but the page for choosing another one couldn't open, because the cashier was
        // opening a different page at that moment. Check again after a pause.
        this.pause.schedule(() => this.checkInactiveStatus());
        return;
      }
      // Close the dialogs of the previous page. Otherwise, the dialogs would cover the page for choosing a register.
      void closeAll(this.popovers);
      void closeAll(this.modals);
    }
    this.leaveRegister();
    await this.messages.warning(this.text(message), MESSAGE_MS);
  }

  /**
   * Releases the register, unless another device is using it. First tries to reserve the register for this device,
   * which fails if another device has it. This check is necessary because the release request names only the user, so
   * it would also release a register that the same user is using on another device.
   */
  private async releaseRegister(registerId: number): Promise<boolean> {
    try {
      if (await this.book(registerId)) {
        const { id } = await this.user.get();
        await answerOf(this.registers.unRegisterSellingSession(id, registerId));
      }
      return true;
    } catch (error) {
      console.warn('The register could not be released. It may stay booked for this device.', error);
      return false;
    }
  }

  private async onAnnounced(announced: readonly NotificationRecord[]): Promise<void> {
    if (announced.length === 0) return;
    const ownToken = await this.initial();
    const registerId = this.getRegisterByID();
    const latest = announced.find(({ m }) => (m?.d?.registerId ?? registerId) === registerId);
    if (registerId === null || !latest || latest.m?.d?.token === ownToken) return;

    // Ask the back end which device may use the register. Another device has announced that it is using the register,
    // but the announcement may be outdated. Its date doesn't help, because the clocks of devices differ.
    this.checkInactiveStatus();
    if (latest.isHistory) return;
    clearTimeout(this.announcementTimer);
    this.announcementTimer = setTimeout(
      () => this.updateSession('announced elsewhere'),
      ANNOUNCEMENT_LIMIT_MS,
    );
  }

  private updateSession(event: RegisterEvent): void {
    if (event !== 'no answer') clearTimeout(this.announcementTimer);
    this.session.update((session) => nextSession(session, event));
  }
}

function randomToken(): string {
  const numbers = crypto.getRandomValues(new Uint32Array(TOKEN_LENGTH));
  return Array.from(numbers, (number) => (number % 36).toString(36)).join('');
}
