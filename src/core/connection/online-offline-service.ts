import { inject, Service, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, fromEvent, map, merge, type Observable, skip } from 'rxjs';
import { UsageEvents } from '../session/usage-events';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { BackEndReach } from './back-end-reach';

/**
 * Tells the rest of the app whether it is online. That means that the device has a network and the back end answers.
 */
@Service()
export class OnlineOfflineService {
  private readonly storage = inject(StorageService);
  private readonly reach = inject(BackEndReach);
  private readonly usage = inject(UsageEvents);
  private readonly connection = new BehaviorSubject(this.isOnline);

  /** Emits the current state at once, and then every change. */
  readonly connectionChanged: Observable<boolean> = this.connection.asObservable();
  /** Whether the app is online, as a signal. */
  readonly online = toSignal(this.connection, { requireSync: true });

  /** Whether the user has switched on "Offline mode" in the settings, which lets the app sell without a network. */
  readonly offlineMode = toSignal(
    this.storage.changed.pipe(
      filter((key) => key === LocalKey.offlineMode),
      map(() => this.isOfflineMode),
    ),
    { initialValue: this.isOfflineMode },
  );

  /** Whether each of the offline banners is expanded. All pages share this state. */
  readonly bannerStatus = signal(allExpanded());

  constructor() {
    const report = () => {
      // The network is back, but the back end hasn't answered yet. Report the change once it has.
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

  /** The current value of `offlineMode`, for code that doesn't need to follow its changes. */
  get isOfflineMode(): boolean {
    return parseJson<boolean>(this.storage.getItem(LocalKey.offlineMode)) ?? false;
  }
}

function allExpanded() {
  return { first: true, second: true, third: true };
}
