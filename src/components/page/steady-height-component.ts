import {
  afterNextRender,
  afterRenderEffect,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  viewChild,
} from '@angular/core';
import { OverlayService } from '../overlays/overlay-service';

/**
 * Keeps its height while the user can tap the page, so that a banner that appears or disappears by itself doesn't move
 * the products under the user's finger. The height follows the banner when the page appears, when a dialog closes, when
 * the page below shows other content, and when the user taps the banner. Until then, a new banner stays hidden, and a
 * removed banner leaves an empty space.
 */
@Component({
  selector: 'app-steady-height',
  template: `<div #content><ng-content /></div>`,
  styles: `
    :host {
      display: block;
      flex: none;
      overflow: clip;
    }
    :host([hidden]) {
      display: none;
    }
  `,
  host: { '(click)': 'fitAfterTap()' },
})
export class SteadyHeightComponent {
  private readonly overlays = inject(OverlayService);
  private readonly injector = inject(Injector);
  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  /** Whether the height follows the banner at once. Set this while a tap on the page can't do any harm. */
  readonly isFree = input(false);
  /**
   * What the page shows below the banner, such as the results of a search. When this value changes, everything below the
   * banner changes anyway, so the height can follow the banner.
   */
  readonly contentBelow = input<unknown>();

  private width = 0;

  constructor() {
    const observer = new ResizeObserver(() => {
      const { offsetWidth } = this.content().nativeElement;
      // The width changes when the user turns the device, and when the page appears, because a hidden page has no width.
      if (offsetWidth !== this.width || this.isFree()) this.fit();
      this.width = offsetWidth;
    });
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    afterNextRender(() => observer.observe(this.content().nativeElement));
    afterRenderEffect(() => {
      // Read these inputs, so that this effect also runs when they change.
      this.contentBelow();
      this.isFree();
      if (this.overlays.inFront() === 'nothing') this.fit();
    });
  }

  protected fitAfterTap(): void {
    afterNextRender(() => this.fit(), { injector: this.injector });
  }

  private fit(): void {
    this.element.style.blockSize = `${this.content().nativeElement.offsetHeight}px`;
  }
}
