import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from './marketing-popup-entry';

/**
 * Holds the announcements for merchants, which come from the remote configuration. `mayShow` becomes `true` as soon as
 * the app may show them.
 */
@Service()
export class AnnouncementService {
  readonly entries = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly mayShow = new BehaviorSubject(false);
}
