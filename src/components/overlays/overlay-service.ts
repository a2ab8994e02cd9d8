import {
  computed,
  effect,
  inject,
  Injector,
  type InputSignalWithTransform,
  Service,
  signal,
  type Type,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { fromEvent, merge } from 'rxjs';
import { isTablet } from '../page/is-tablet';
import { OverlayRef } from './overlay-ref';

type Written<Input> = Input extends InputSignalWithTransform<infer _, infer Value> ? Value : never;

/** What a component takes, by the names of its inputs. */
export type InputsOf<Content> = {
  readonly [Name in keyof Content as Written<Content[Name]> extends never ? never : Name]?: Written<
    Content[Name]
  >;
};

/** What a component closes with, as its `overlay` says. */
export type ResultOf<Content> = Content extends { readonly overlay: OverlayRef<infer Result> }
  ? Result
  : never;

interface OverlayOptions<Content> {
  readonly inputs?: InputsOf<Content>;
  /** of the overlay's element */
  readonly id?: string;
  /** A tap beside it closes it, unless this is false. */
  readonly backdropDismiss?: boolean;
}

interface SheetOptions<Content> extends OverlayOptions<Content> {
  /** Parts of its height at which it rests on a phone; 0 lets a finger close it. It opens at the highest. */
  readonly breakpoints?: readonly number[];
  /** As high as the screen allows, for content that grows and shrinks while it is used. */
  readonly tall?: boolean;
}

interface PopoverOptions<Content> extends OverlayOptions<Content> {
  /** The tap that it appears beside; without one it lies in the middle. */
  readonly event?: Event;
}

type OverlayElement = HTMLIonModalElement | HTMLIonPopoverElement;

/** What is in front of the page: nothing that stays, something that ends by itself, or something that asks. */
export type InFront = 'nothing' | 'busy' | 'question';

/** Sooner than anybody can mean the page that has just come to light. */
const LATE_TAP_MS = 300;

/** Ionic's own, too: alerts, the lists of its selects, loaders. */
const kinds = ['Modal', 'Popover', 'Alert', 'ActionSheet', 'Loading'] as const;

/**
 * Opens components above the page. Each call settles when the overlay closes: with its result, or with
 * nothing when it was left without one. The components bring an `app-overlay-frame` for their title,
 * close button, scrolling content and main button.
 */
@Service()
export class OverlayService {
  private readonly modals = inject(ModalController);
  private readonly popovers = inject(PopoverController);
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);

  /** The uppermost last. */
  private readonly shown: OverlayElement[] = [];
  /** What is on its way to the screen: a second tap arrives before the first has covered the button. */
  private readonly opening = new Set<Type<unknown>>();

  /** What has begun to open above the page and not to close; the uppermost last. */
  private readonly above = signal<readonly unknown[]>([]);
  private readonly refs = new WeakMap<Element, OverlayRef<unknown>>();
  readonly inFront = computed((): InFront => {
    const uppermost = this.above().at(-1);
    if (!uppermost) return 'nothing';
    const isBusy =
      uppermost instanceof Element &&
      (uppermost.matches('ion-loading') || this.refs.get(uppermost)?.isBusy());
    return isBusy ? 'busy' : 'question';
  });

  constructor() {
    const when = (moment: 'WillPresent' | 'WillDismiss') =>
      merge(...kinds.map((kind) => fromEvent(document, `ion${kind}${moment}`))).pipe(takeUntilDestroyed());
    when('WillPresent').subscribe(({ target }) => {
      // A hint that leaves the focus to the page isn't in its way.
      const { focusTrap = true } = target as Partial<OverlayElement>;
      if (focusTrap) this.put(target);
    });
    when('WillDismiss').subscribe(({ target }) => {
      if (target instanceof Element && this.refs.get(target)?.isBusy())
        target.addEventListener('didDismiss', dropLateTaps, { once: true });
      this.take(target);
    });
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationStart && event.navigationTrigger === 'popstate') this.leaveFirst();
    });
  }

  /** Fills the screen. */
  openDialog<Content>(
    component: Type<Content>,
    options: OverlayOptions<Content> = {},
  ): Promise<ResultOf<Content> | undefined> {
    return this.open(component, options, (shared) =>
      this.modals.create({ ...shared, cssClass: 'full-screen-modal' }),
    );
  }

  /** Rises from the lower edge of a phone and lies in the middle of a tablet, as high as its content. */
  openSheet<Content>(
    component: Type<Content>,
    { breakpoints = [0, 1], tall = false, ...options }: SheetOptions<Content> = {},
  ): Promise<ResultOf<Content> | undefined> {
    const height = tall ? ['tall'] : [];
    const place = isTablet()
      ? { cssClass: ['card-modal', ...height] }
      : {
          cssClass: ['sheet-modal', ...height],
          breakpoints: [...breakpoints],
          initialBreakpoint: Math.max(...breakpoints),
        };
    return this.open(component, options, (shared) => this.modals.create({ ...shared, ...place }));
  }

  openPopover<Content>(
    component: Type<Content>,
    { event, ...options }: PopoverOptions<Content> = {},
  ): Promise<ResultOf<Content> | undefined> {
    return this.open(component, options, (shared) =>
      this.popovers.create({
        ...shared,
        event,
        cssClass: 'card-popover',
        htmlAttributes: { role: 'dialog' },
      }),
    );
  }

  /** Settles when nothing in front of the page works by itself any more. */
  async whenIdle(): Promise<void> {
    if (this.inFront() !== 'busy') return;
    await new Promise<void>((resolve) => {
      const watch = effect(
        () => {
          if (this.inFront() === 'busy') return;
          watch.destroy();
          resolve();
        },
        { injector: this.injector },
      );
    });
  }

  /** It isn't covered, and what it lies in neither closes nor works by itself. */
  isInFront(element: Element): boolean {
    const uppermost = this.above().at(-1);
    return uppermost instanceof Element
      ? this.inFront() === 'question' && uppermost.contains(element)
      : !uppermost && !element.closest('ion-modal, ion-popover, ion-alert');
  }

  /** The browser’s Back button leaves the uppermost overlay, not the page below it. */
  private leaveFirst(): void {
    const uppermost = this.shown.at(-1);
    if (!uppermost) return;
    this.router.currentNavigation()?.abort();
    void uppermost.dismiss();
  }

  private async open<Content>(
    component: Type<Content>,
    { inputs, id, backdropDismiss = true }: OverlayOptions<Content>,
    create: (shared: {
      readonly component: Type<Content>;
      readonly componentProps?: InputsOf<Content>;
      readonly injector: Injector;
      readonly backdropDismiss: boolean;
      readonly id?: string;
    }) => Promise<OverlayElement>,
  ): Promise<ResultOf<Content> | undefined> {
    if (this.opening.has(component)) return undefined;
    this.opening.add(component);
    this.put(component);
    try {
      // The component is made when its overlay is shown, and asks for it then.
      const injector: Injector = Injector.create({
        parent: this.injector,
        providers: [{ provide: OverlayRef, useFactory: () => this.refs.get(element) }],
      });
      const element: OverlayElement = await create({
        component,
        componentProps: inputs,
        injector,
        backdropDismiss,
        ...(id && { id }),
      });
      this.refs.set(element, new OverlayRef(element));
      this.put(element);
      this.take(component);
      this.shown.push(element);
      const closing = element.onWillDismiss<ResultOf<Content>>();
      void closing.then(() => this.shown.splice(this.shown.indexOf(element), 1));
      await element.present();
      // A finger's handle, with an English name.
      element.shadowRoot?.querySelector('.modal-handle')?.setAttribute('aria-hidden', 'true');
      this.opening.delete(component);
      const { data } = await closing;
      return data;
    } finally {
      this.opening.delete(component);
      this.take(component);
    }
  }

  private put(overlay: unknown): void {
    this.above.update((all) => (all.includes(overlay) ? all : [...all, overlay]));
  }

  private take(overlay: unknown): void {
    this.above.update((all) => all.filter((other) => other !== overlay));
    if (this.above().length === 0) showPageAgain();
  }
}

/** Whoever taps "Pay" once more as it closes doesn't want the goods that lie under the finger by then. */
function dropLateTaps(): void {
  document
    .querySelector('ion-router-outlet')
    ?.animate({ pointerEvents: ['none', 'none'] }, { duration: LATE_TAP_MS });
}

/**
 * Of two overlays that close together, Ionic takes neither for the last one, and leaves the page hidden from
 * screen readers.
 */
function showPageAgain(): void {
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
