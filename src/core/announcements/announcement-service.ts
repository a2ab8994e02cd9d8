import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { MarketingPopupEntry } from './marketing-popup-entry';

/** What remote configuration announces to merchants, and the word that it may be shown. */
@Service()
export class AnnouncementService {
  readonly entries = new BehaviorSubject<readonly MarketingPopupEntry[]>([]);
  readonly mayShow = new BehaviorSubject(false);
}
