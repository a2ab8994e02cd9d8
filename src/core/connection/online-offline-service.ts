import { inject, Service, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, fromEvent, map, merge, type Observable, skip } from 'rxjs';
import { UsageEvents } from '../session/usage-events';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { BackEndReach } from './back-end-reach';

/** Knows whether the app is online, which means that the device has a network and the back end answers. */
@Service()
export class OnlineOfflineService {
  private readonly storage = inject(StorageService);
  private readonly reach = inject(BackEndReach);
  private readonly usage = inject(UsageEvents);
  private readonly connection = new BehaviorSubject(this.isOnline);

  /** Emits whether the app is online: the current state at once, and then every change. */
  readonly connectionChanged: Observable<boolean> = this.connection.asObservable();
  readonly online = toSignal(this.connection, { requireSync: true });

  /** Whether the setting "Offline mode" is on. With this setting, the shop can sell without a network. */
  readonly offlineMode = toSignal(
    this.storage.changed.pipe(
      filter((key) => key === LocalKey.offlineMode),
      map(() => this.isOfflineMode),
    ),
    { initialValue: this.isOfflineMode },
  );

  /**
   * Whether each of the three offline banners is expanded. The first banner is about the connection, the second about
   * an almost full queue of offline sales, and the third about a full queue. All pages share this state.
   */
  readonly bannerStatus = signal(allExpanded());

  constructor() {
    const report = () => {
      // If the network is back but the back end hasn't answered yet, the app is still offline, so there is no change to
      // report.
      if (navigator.onLine && !this.isOnline && !this.connection.value) return;
      this.bannerStatus.set(allExpanded());
      this.connection.next(this.isOnline);
    };
    merge(
      fromEvent(window, 'online'),
      fromEvent(window, 'offline'),
      this.reach.isReachable$.pipe(
        skip(1),
        filter(() => navigator.onLine),
      ),
    )
      .pipe(takeUntilDestroyed())
      .subscribe(report);
  }

  get isOnline(): boolean {
    return this.reach.isOnline;
  }

  setOfflineMode(isOn: boolean): void {
    if (isOn) this.usage.log('offlineMode_activate', {});
    this.storage.setItem(LocalKey.offlineMode, isOn);
  }

  /** The current value of `offlineMode`, for code that doesn't have to react to later changes. */
  get isOfflineMode(): boolean {
    return parseJson<boolean>(this.storage.getItem(LocalKey.offlineMode)) ?? false;
  }
}

function allExpanded() {
  return { first: true, second: true, third: true };
}
