import { booleanAttribute, Component, effect, ElementRef, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { fromEvent } from 'rxjs';

/** Ionic's parts take up their room a moment after they were added. */
const SETTLING_MS = 100;

/** Stands at the end of a list and fetches what comes next, before somebody gets there. */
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
  /** how many entries stand above it */
  readonly count = input.required<number>();
  /** Something is on its way already, or could not be had. */
  readonly isHeld = input(false);
  /** Settles when the next entries are there, or can't be had. */
  readonly fetchMore = input.required<() => Promise<void>>();
  /** translated */
  readonly loadingText = input.required<string>();

  constructor() {
    const resized = toSignal(fromEvent(window, 'resize'));
    // Ionic notices who scrolls, and a list that is shorter than the screen doesn't scroll.
    effect((onCleanup) => {
      resized();
      if (!this.hasMore() || this.isHeld() || this.count() === 0) return;
      const check = setTimeout(() => this.isInSight() && void this.fetchMore()(), SETTLING_MS);
      onCleanup(() => clearTimeout(check));
    });
  }

  protected async loadMore(scroller: IonInfiniteScroll): Promise<void> {
    await this.fetchMore()();
    await scroller.complete();
  }

  /** Not while another page lies above this one. */
  private isInSight(): boolean {
    const { height, top } = this.element.getBoundingClientRect();
    return height > 0 && top < window.innerHeight;
  }
}
