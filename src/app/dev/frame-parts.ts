import { Component, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';

/** Some lines and a choice, in whatever overlay it is opened. */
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
  readonly overlay = inject<OverlayRef<number>>(OverlayRef);
  readonly lines = input<readonly string[]>([]);
}

/** Dialogs, sheets, page frames, chips, tabs and states, each by itself. */
@Component({
  selector: 'app-frame-parts',
  templateUrl: './frame-parts.html',
  styleUrl: './frame-parts.css',
  imports: [HeaderComponent, IonButton],
})
export class FrameParts {
  private readonly overlays = inject(OverlayService);

  readonly chosen = signal<number | undefined>(undefined);

  async openDialog(): Promise<void> {
    this.chosen.set(await this.overlays.openDialog(SampleOverlay, { inputs: { lines: linesOf(40) } }));
  }

  async openSheet(count: number): Promise<void> {
    this.chosen.set(await this.overlays.openSheet(SampleOverlay, { inputs: { lines: linesOf(count) } }));
  }

  async openPopover(event: Event): Promise<void> {
    this.chosen.set(await this.overlays.openPopover(SampleOverlay, { event, inputs: { lines: linesOf(3) } }));
  }
}

function linesOf(count: number): string[] {
  return Array.from({ length: count }, (_, index) => `Line ${index + 1}`);
}
