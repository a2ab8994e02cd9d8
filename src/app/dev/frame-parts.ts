/*
 * Gives developers a page on which shared frames and overlays can be opened with sample data. The
 * open methods pass a number of lines to SampleOverlay, whose button closes the overlay with that
 * same number, and the result lands in chosen. A correct round trip therefore shows the number of
 * lines that went in. The tooltip returns nothing to the page, and the rows, the city and the
 * search term are separate signals for the other samples.
 */
import { Component, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { cartOutline, cloudOfflineOutline, printOutline, trashOutline } from 'ionicons/icons';
import { ChoiceRowComponent } from '../../components/choice-row-component';
import { FieldErrorComponent } from '../../components/field-error-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OverlayService } from '../../components/overlays/overlay-service';
import { TooltipPopoverComponent } from '../../components/overlays/tooltip-popover-component';
import { HeaderActionComponent } from '../../components/page/header-action-component';
import { HeaderComponent } from '../../components/page/header-component';
import { isTablet } from '../../components/page/is-tablet';
import { TwoPanesComponent } from '../../components/page/two-panes-component';
import { SearchFieldComponent } from '../../components/search-field-component';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { SwipeRowComponent } from '../../components/swipe-row-component';

/** Sample content for dialogs, sheets and popovers: some lines of text and a button. */
@Component({
  selector: 'app-sample-overlay',
  template: `
    <app-overlay-frame heading="Choose a number">
      @for (line of lines(); track $index) {
        <p>{{ line }}</p>
      }
      <ion-button mainAction (click)="overlay.close(lines().length)">Choose</ion-button>
    </app-overlay-frame>
  `,
  imports: [IonButton, OverlayFrameComponent],
})
export class SampleOverlay {
  /**
   * The type argument says that this overlay closes with a number. It must fit the type of chosen
   * in FrameParts, which stores the result.
   */
  readonly overlay = inject<OverlayRef<number>>(OverlayRef);
  readonly lines = input<readonly string[]>([]);
}

const cities = [
  'Riyadh',
  'Jeddah',
  'Mecca',
  'Medina',
  'Dammam',
  'Taif',
  'Tabuk',
  'Buraidah',
  'Khobar',
  'Abha',
];

/**
 * Shows dialogs, sheets, page frames, chips and tabs without the rest of the app, so that developers can check them.
 */
@Component({
  selector: 'app-frame-parts',
  templateUrl: './frame-parts.html',
  styleUrl: './frame-parts.css',
  imports: [
    ChoiceRowComponent,
    FieldErrorComponent,
    HeaderActionComponent,
    HeaderComponent,
    IonButton,
    IonContent,
    IonInput,
    OfflineModeComponent,
    SearchFieldComponent,
    SkeletonComponent,
    StateComponent,
    SwipeRowComponent,
    TwoPanesComponent,
  ],
})
export class FrameParts {
  private readonly overlays = inject(OverlayService);

  protected readonly icons = {
    delete: trashOutline,
    empty: cartOutline,
    failed: cloudOfflineOutline,
    print: printOutline,
  };
  protected readonly isTablet = isTablet();

  /**
   * This is undefined until an overlay has returned a number.
   */
  readonly chosen = signal<number | undefined>(undefined);
  /**
   * The slice makes a new array with the first three cities, so removing a row leaves the shared
   * list whole.
   */
  readonly rows = signal(cities.slice(0, 3));
  /**
   * The first value has to match an entry of cities for a choice to be marked at the start.
   */
  readonly city = signal<string | undefined>('Riyadh');
  readonly term = signal('');
  /**
   * The right-hand side reads the constant of the module and not this field. The counts are
   * multiples of 7, from 0 for Riyadh to 63 for Abha, so they include a zero and have one or two
   * digits.
   */
  protected readonly cities = cities.map((name, index) => ({ value: name, label: name, count: index * 7 }));

  /**
   * Forty lines make the content long, which shows how the dialog deals with text that may not
   * fit. Choosing sets chosen to 40.
   */
  async openDialog(): Promise<void> {
    this.chosen.set(await this.overlays.openDialog(SampleOverlay, { inputs: { lines: linesOf(40) } }));
  }

  /**
   * The caller gives the number of lines, so the same method can show a short and a tall sheet.
   */
  async openSheet(count: number): Promise<void> {
    this.chosen.set(await this.overlays.openSheet(SampleOverlay, { inputs: { lines: linesOf(count) } }));
  }

  /**
   * The click event goes along because a popover, unlike the dialog and the sheet, takes its place
   * from the element that was clicked.
   */
  async openPopover(event: Event): Promise<void> {
    this.chosen.set(await this.overlays.openPopover(SampleOverlay, { event, inputs: { lines: linesOf(3) } }));
  }

  async showTooltip(event: Event): Promise<void> {
    const unsupportedList = cities.map((name) => ({ name }));
    await this.overlays.openPopover(TooltipPopoverComponent, {
      event,
      inputs: { tooltipMsg: 'You are not connected to the internet', unsupportedList },
    });
  }

  /**
   * The filter returns a new array, which the signal needs in order to notice the change. Rows are
   * told apart by their text, so equal texts would disappear together.
   */
  remove(row: string): void {
    this.rows.update((rows) => rows.filter((other) => other !== row));
  }
}

function linesOf(count: number): string[] {
  return Array.from({ length: count }, (_, index) => `Line ${index + 1}`);
}
