import { afterRenderEffect, Component, inject, input, output, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { toWesternDigits } from '../core/text/to-western-digits';
import { Camera } from '../platform/device/camera';

/** Covers the screen while the camera is scanning. The user sees the camera's picture through a frame in the middle. */
@Component({
  selector: 'app-scanbox',
  templateUrl: './scanbox-component.html',
  styleUrl: './scanbox-component.css',
  imports: [IonButton, IonInput, TranslatePipe],
})
export class ScanboxComponent {
  readonly scanActive = input(false);
  readonly stopScanner = output();
  /** Emits the code that the user has typed. Only devices without a camera show a text field for codes. */
  readonly codeTyped = output<string>();

  readonly hasCamera = signal(true);
  private readonly codeField = viewChild(IonInput);

  constructor() {
    void inject(Camera)
      .isPresent()
      .then((isPresent) => this.hasCamera.set(isPresent));
    // Focus the text field, because a handheld scanner types its codes into the focused field.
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
