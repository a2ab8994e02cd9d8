import { afterRenderEffect, Component, ElementRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { close } from 'ionicons/icons';
import { combineLatest, first } from 'rxjs';
import { AnnouncementService } from '../../core/announcements/announcement-service';
import type { MarketingPopupEntry } from '../../core/announcements/marketing-popup-entry';
import { StorageService } from '../../core/storage/storage-service';
import { isWebAddress } from '../../core/text/web-address';
import { Device } from '../../platform/device/device';
import { InAppBrowser } from '../../platform/device/in-app-browser';
import { isDue } from './is-due';

/**
 * Shows announcements to the user, one after another. The first one appears as soon as a page such as the dashboard
 * allows announcements, so that none of them covers the sign-in page.
 */
@Component({
  selector: 'app-marketing-popup',
  templateUrl: './marketing-popup-component.html',
  styleUrl: './marketing-popup-component.css',
  imports: [IonButton, IonIcon, TranslatePipe],
})
export class MarketingPopupComponent {
  private readonly announcements = inject(AnnouncementService);
  private readonly browser = inject(InAppBrowser);
  private readonly storage = inject(StorageService);
  private readonly device = inject(Device);

  protected readonly icons = { close };

  /** The announcement that is shown at the moment. */
  readonly marketingData = signal<MarketingPopupEntry | undefined>(undefined);

  private marketingModalList: readonly MarketingPopupEntry[] = [];

  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly card = viewChild<ElementRef<HTMLElement>>('card');

  constructor() {
    // Wait until the announcements are loaded and a page has allowed them with `mayShow`. Either can happen first.
    combineLatest([this.announcements.entries, this.announcements.mayShow])
      .pipe(
        first(([entries, mayShow]) => mayShow && entries.length > 0),
        takeUntilDestroyed(),
      )
      .subscribe(([entries]) => {
        this.marketingModalList = entries;
        this.getNextMarketingModal(0);
      });
    afterRenderEffect(() => {
      this.disableBackground(this.marketingData() !== undefined);
      this.card()?.nativeElement.focus();
    });
  }

  getNextMarketingModal(start: number): void {
    const next = this.marketingModalList.slice(start).find((entry) => this.checkMarketingPopup(entry));
    this.marketingData.set(next);
    if (next) this.storage.setItem(String(next.id), new Date().toISOString());
  }

  onClosePopup(id: MarketingPopupEntry['id']): void {
    this.getNextMarketingModal(this.marketingModalList.findIndex((entry) => entry.id === id) + 1);
  }

  redirectClick({ id, actionUrl }: MarketingPopupEntry): void {
    if (isWebAddress(actionUrl)) void this.browser.open(actionUrl, { mirrored: false });
    else this.onClosePopup(id);
  }

  /**
   * Disables everything behind an announcement: the pages and the side menu, which come before this component in the
   * DOM. Alerts and toasts come after this component, so they can still be used.
   */
  private disableBackground(isShowing: boolean): void {
    let behind = this.element.previousElementSibling;
    while (behind) {
      behind.toggleAttribute('inert', isShowing);
      behind = behind.previousElementSibling;
    }
  }

  private checkMarketingPopup(entry: MarketingPopupEntry): boolean {
    const platform = this.device.platform === 'android' ? 'android' : 'ios';
    const isMeantForUs =
      typeof entry.platform === 'string' && entry.platform.toLowerCase().includes(platform);
    const lastShown = this.storage.getItem(String(entry.id));
    return (
      entry.isActive &&
      isMeantForUs &&
      isDue(entry, lastShown === null ? undefined : new Date(lastShown), new Date())
    );
  }
}
