import { inject, Service, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, fromEvent, map, merge, type Observable, skip } from 'rxjs';
import { BackEndReach } from './back-end-reach';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** The app's one source of connectivity: the device's network, with a back end that answers behind it. */
@Service()
export class OnlineOfflineService {
  private readonly storage = inject(StorageService);
  private readonly reach = inject(BackEndReach);
  private readonly connection = new BehaviorSubject(this.isOnline);

  /** Gives the current state at once, then one value for every change. */
  readonly connectionChanged: Observable<boolean> = this.connection.asObservable();
  /** The same for what is computed. */
  readonly online = toSignal(this.connection, { requireSync: true });

  /** The user's own switch on the settings page: the till sells without a network too. */
  readonly offlineMode = toSignal(
    this.storage.changed.pipe(
      filter((key) => key === LocalKey.offlineMode),
      map(() => this.isOfflineMode),
    ),
    { initialValue: this.isOfflineMode },
  );

  /** Which of the offline banners are shown in full; shared by all pages. */
  readonly bannerStatus = signal(allExpanded());

  constructor() {
    const report = () => {
      // The network is back, and whether the back end is too shows in a moment.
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

  /** `offlineMode` for who only asks once. */
  get isOfflineMode(): boolean {
    return parseJson<boolean>(this.storage.getItem(LocalKey.offlineMode)) ?? false;
  }
}

function allExpanded() {
  return { first: true, second: true, third: true };
}
