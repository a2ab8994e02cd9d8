import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from './marketing-popup-entry';

/**
 * Holds the announcements for merchants, which come from the remote configuration. The dashboard and the sell page in
 * list layout set `mayShow` to `true` when they are open. No announcement is shown before that.
 */
@Service()
export class AnnouncementService {
  readonly entries = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly mayShow = new BehaviorSubject(false);
}
