import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from './marketing-popup-entry';

/**
 * Holds the announcements for merchants, which the app loads from the remote configuration. The app doesn't show them
 * until the classic sell page has opened and set `mayShow` to `true`.
 */
@Service()
export class AnnouncementService {
  readonly entries = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly mayShow = new BehaviorSubject(false);
}
