import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from './marketing-popup-entry';

/** Holds the announcements to merchants from remote configuration, and whether they may be shown yet. */
@Service()
export class AnnouncementService {
  readonly entries = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly mayShow = new BehaviorSubject(false);
}
