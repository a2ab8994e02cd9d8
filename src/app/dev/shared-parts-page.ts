/*
 * Starts the scanner, the date range picker and the announcements from buttons, next to three
 * groups of sample components. `scanActive` switches the template: while it is true, the content
 * is gone and the scan box is told to scan. A scanned code and a typed code both end in `onCode`,
 * which shows the code and goes through `stopScanner`, so the content comes back.
 */
import { Component, inject, signal } from '@angular/core';
import { form } from '@angular/forms/signals';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';
import { MessageService } from '../../core/messages/message-service';
import { AnnouncementService } from '../../core/announcements/announcement-service';
import { BarcodeScanner } from '../../platform/device/barcode-scanner';
import { presetRange } from '../../components/date-range/date-range';
import {
  type DateFilterForm,
  DatetimeRangePickerComponent,
} from '../../components/date-range/datetime-range-picker-component';
import { BarcodeService } from '../../scanning/barcode-service';
import { ScanboxComponent } from '../../scanning/scanbox-component';
import { ChooserParts } from './chooser-parts';
import { FrameParts } from './frame-parts';
import { ProductParts } from './product-parts';

/** A page on which developers can check the components that several screens share. */
@Component({
  selector: 'app-shared-parts',
  template: `
    <app-header title="Shared parts" buttonType="menu" />
    @if (!scanActive()) {
      <ion-content>
        <ion-button id="scan" (click)="scan()">Scan a code</ion-button>
        <output id="code">{{ code() }}</output>
        <ion-button id="pick-range" (click)="pickRange()">Pick dates and times</ion-button>
        <output id="range">{{ rangeText() }}</output>
        <ion-button id="announce" (click)="announce()">Show announcements</ion-button>
        <app-chooser-parts />
        <app-product-parts />
        <app-frame-parts />
      </ion-content>
    }
    <app-scanbox [scanActive]="scanActive()" (stopScanner)="stopScanner()" (codeTyped)="onCode($event)" />
  `,
  styles: `
    ion-content {
      --padding-start: var(--till-space-4);
      --padding-end: var(--till-space-4);
      --padding-top: var(--till-space-4);
    }
    output {
      display: block;
      min-block-size: 2.5rem;
    }
  `,
  imports: [ChooserParts, FrameParts, ProductParts, HeaderComponent, IonButton, IonContent, ScanboxComponent],
})
export class SharedPartsPage {
  private readonly barcodes = inject(BarcodeService);
  private readonly scanner = inject(BarcodeScanner);
  private readonly messages = inject(MessageService);
  private readonly announcements = inject(AnnouncementService);
  private readonly overlays = inject(OverlayService);

  readonly scanActive = signal(false);
  readonly code = signal('');
  readonly rangeText = signal('');
  /**
   * `form` needs an injection context, which a field initializer has. The picker gets this same
   * object at each opening, not a fresh one with this month's range.
   */
  private readonly filter: DateFilterForm = form(
    signal({
      dateInstance: presetRange('thisMonth', new Date()),
      dateSelectionType: 'This month',
      timeSelectionType: true,
    }),
  );

  async scan(): Promise<void> {
    const permission = await this.barcodes.checkPermission();
    if (permission === 'denied') return this.barcodes.showPermissionAlert();
    // Any answer other than `denied` and `pending` lets the scan go on.
    if (permission === 'pending') return this.messages.error('permission denied');
    // Set before `start` is awaited, so the content gives way without waiting for the scanner.
    this.scanActive.set(true);
    await this.scanner.start((code) => this.onCode(code));
  }

  onCode(code: string): void {
    this.code.set(code);
    this.stopScanner();
  }

  /**
   * Also runs when the scan box asks to stop without a code; the last code then stays in `code`.
   */
  stopScanner(): void {
    this.scanner.stop();
    this.scanActive.set(false);
  }

  async pickRange(): Promise<void> {
    const picked = await this.overlays.openSheet(DatetimeRangePickerComponent, {
      inputs: { appliedFilters: this.filter, showThisWeekOpt: true },
      tall: true,
    });
    // If the sheet yields nothing, the text of the previous choice stays.
    if (picked) this.rangeText.set(JSON.stringify(picked));
  }

  announce(): void {
    this.announcements.mayShow.next(true);
  }
}
