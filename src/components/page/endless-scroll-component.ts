import { booleanAttribute, Component, effect, ElementRef, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { fromEvent } from 'rxjs';

/**
 * How long to wait before checking whether the end of the list is visible. Ionic's components get their full height
 * only a moment after they are added to the page. Until then, the list is too short, and its end would wrongly count as
 * visible.
 */
const SETTLING_MS = 100;

/** Loads more entries of a list shortly before the user reaches its end. Place this component after the last entry. */
@Component({
  selector: 'app-endless-scroll',
  template: `
    <ion-infinite-scroll
      #scroller
      threshold="100px"
      [disabled]="!hasMore()"
      (ionInfinite)="loadMore(scroller)"
    >
      <ion-infinite-scroll-content loadingSpinner="circles" [loadingText]="loadingText()" />
    </ion-infinite-scroll>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
  imports: [IonInfiniteScroll, IonInfiniteScrollContent],
})
export class EndlessScrollComponent {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly hasMore = input(false, { transform: booleanAttribute });
  readonly count = input.required<number>();
  /**
   * Turns off automatic loading. Normally, the list loads more entries whenever its end is visible, even if the user
   * doesn't scroll. Set this while entries are being loaded, so that they aren't requested twice, and after an error,
   * so that the failed request isn't repeated endlessly. Scrolling to the end still loads more.
   */
  readonly isPaused = input(false);
  /**
   * Loads the next entries. The promise must never reject. Otherwise the list would wait for these entries forever and
   * never load any more.
   */
  readonly fetchMore = input.required<() => Promise<void>>();
  /** The text that is shown while entries are loading, already translated. */
  readonly loadingText = input.required<string>();

  constructor() {
    const resized = toSignal(fromEvent(window, 'resize'));
    // Ionic only loads more entries when the user scrolls. A list that is shorter than the screen can't be scrolled, so
    // check here whether the end of the list is visible.
    effect((onCleanup) => {
      resized();
      if (!this.hasMore() || this.isPaused() || this.count() === 0) return;
      const check = setTimeout(() => this.isInSight() && void this.fetchMore()(), SETTLING_MS);
      onCleanup(() => clearTimeout(check));
    });
  }

  protected async loadMore(scroller: IonInfiniteScroll): Promise<void> {
    await this.fetchMore()();
    await scroller.complete();
  }

  /**
   * Whether the end of the list is on the screen. While another page covers this one, `height` is 0, so the result is
   * `false`.
   */
  private isInSight(): boolean {
    const { height, top } = this.element.getBoundingClientRect();
    return height > 0 && top < window.innerHeight;
  }
}
