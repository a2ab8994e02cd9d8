/*
 * Shows the message and a capped list of names from its inputs, and uses the injected `OverlayRef`
 * both to name the overlay for assistive technology and to close it.
 */
import { afterRenderEffect, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import { injectText } from '../../core/text/inject-text';
import { OverlayRef } from './overlay-ref';

/**
 * The cut in `listed` and the index in `lastPlace` both derive from this limit, so they stay in
 * step when it changes.
 */
const MAX_NAMES = 5;

/** Shows a short message. If the message is about several products, the names of the first few are listed below it. */
@Component({
  selector: 'app-tooltip-popover',
  template: `
    <header>
      <p id="tooltip-msg">{{ tooltipMsg() | translate }}</p>
      <button id="tooltip-close" type="button" [attr.aria-label]="'Close' | translate" (click)="close()">
        <ion-icon [icon]="closeIcon" aria-hidden="true" />
      </button>
    </header>
    @if (unsupportedList().length > 0) {
      <ul>
        @for (entry of listed(); track $index) {
          <li>
            - <bdi>{{ entry.name }}</bdi>&nbsp;&nbsp;
            @if ($index === lastPlace) {
              <span class="badge" dir="ltr">+{{ unsupportedList().length - listed().length }}</span>
            }
          </li>
        }
      </ul>
    }
  `,
  styleUrl: './tooltip-popover-component.css',
  imports: [IonIcon, TranslatePipe],
})
export class TooltipPopoverComponent {
  private readonly overlay = inject(OverlayRef);
  protected readonly closeIcon = closeOutline;
  protected readonly lastPlace = MAX_NAMES - 1;

  /** The message: a translation key, or a text that is already translated. */
  readonly tooltipMsg = input.required<string>();
  readonly unsupportedList = input<readonly { readonly name: string }[]>([]);
  /**
   * `slice` copies, so the parent's array stays untouched. A list of three names is returned
   * whole.
   */
  protected readonly listed = computed(() => this.unsupportedList().slice(0, MAX_NAMES));

  constructor() {
    // Effect callbacks run without an injection context, so this is obtained in the constructor.
    const text = injectText();
    // Reading `tooltipMsg` inside the effect makes it run again after a render in which the
    // message has changed, which keeps the accessible name current.
    afterRenderEffect(() => this.overlay.setAccessibleName(text(this.tooltipMsg())));
  }

  close(): void {
    void this.overlay.close();
  }
}
