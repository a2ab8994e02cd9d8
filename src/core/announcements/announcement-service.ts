import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from './marketing-popup-entry';

/**
 * Holds the announcements for merchants, and knows whether the app may show them yet. The announcements come from the
 * remote configuration.
 */
@Service()
export class AnnouncementService {
  readonly entries = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly mayShow = new BehaviorSubject(false);
}
