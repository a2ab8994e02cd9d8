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
import { dropSecondTap } from './drop-second-tap';
import { layFloor, onBackToFloor } from './history-floor';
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

/** Ionic's own, too: alerts, the lists of its selects, loaders. */
const kinds = ['Modal', 'Popover', 'Alert', 'ActionSheet', 'Loading'] as const;
const overlayTags = 'ion-modal, ion-popover, ion-alert, ion-action-sheet';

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

  /** The last tap, if it was on an overlay. */
  private tap: PointerEvent | undefined;

  constructor() {
    const when = (moment: 'WillPresent' | 'WillDismiss') =>
      merge(...kinds.map((kind) => fromEvent(document, `ion${kind}${moment}`))).pipe(takeUntilDestroyed());
    when('WillPresent').subscribe(({ target }) => {
      // A hint that leaves the focus to the page isn't in its way.
      const { focusTrap = true } = target as Partial<OverlayElement>;
      if (focusTrap) this.put(target);
    });
    when('WillDismiss').subscribe(({ target }) => {
      if (this.tap) dropSecondTap(this.tap);
      this.take(target);
    });
    fromEvent<PointerEvent>(document, 'pointerdown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((tap) => {
        const isOnOverlay = tap.target instanceof Element && tap.target.closest(overlayTags) !== null;
        this.tap = isOnOverlay ? tap : undefined;
      });
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      const isBack = event instanceof NavigationStart && event.navigationTrigger === 'popstate';
      if (isBack && this.goBack()) this.router.currentNavigation()?.abort();
    });
    onBackToFloor(() => this.goBack());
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

  /**
   * For the browser’s Back button: leaves the uppermost dialog, if the dialog allows it. An alert waits for its answer.
   * Returns false when only the page can be left.
   */
  private goBack(): boolean {
    const isLoader = (overlay: unknown) => overlay instanceof Element && overlay.matches('ion-loading');
    const uppermost = this.above().findLast((overlay) => !isLoader(overlay));
    if (uppermost instanceof Element && uppermost.matches('ion-modal, ion-popover'))
      void (uppermost as OverlayElement).dismiss();
    return uppermost !== undefined;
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
      const closing = element.onWillDismiss<ResultOf<Content>>();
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
    layFloor();
    this.above.update((all) => (all.includes(overlay) ? all : [...all, overlay]));
  }

  private take(overlay: unknown): void {
    this.above.update((all) => all.filter((other) => other !== overlay));
    if (this.above().length === 0) showPageAgain();
  }
}

/**
 * Of two overlays that close together, Ionic takes neither for the last one, and leaves the page hidden from
 * screen readers.
 */
function showPageAgain(): void {
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
