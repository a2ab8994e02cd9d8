import { afterRenderEffect, Component, inject, input, output, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { toWesternDigits } from '../core/text/to-western-digits';
import { Camera } from '../platform/device/camera';

/** Covers the screen while a code is scanned: the camera's picture shows through the frame. */
@Component({
  selector: 'app-scanbox',
  templateUrl: './scanbox-component.html',
  styleUrl: './scanbox-component.css',
  imports: [IonButton, IonInput, TranslatePipe],
})
export class ScanboxComponent {
  readonly scanActive = input(false);
  readonly stopScanner = output();
  /** On a machine without a camera the frame holds a field instead. */
  readonly codeTyped = output<string>();

  readonly hasCamera = signal(true);
  private readonly codeField = viewChild(IonInput);

  constructor() {
    void inject(Camera)
      .isPresent()
      .then((isPresent) => this.hasCamera.set(isPresent));
    // A hand scanner types where the focus is.
    afterRenderEffect(() => {
      const field = this.codeField();
      void field?.getInputElement().then((input) => input.focus());
    });
  }

  closeScanBox(): void {
    this.stopScanner.emit();
  }

  submitCode(text: string | number | null | undefined): void {
    const code = toWesternDigits(String(text ?? '')).trim();
    if (code) this.codeTyped.emit(code);
  }
}
