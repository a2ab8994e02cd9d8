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
import { goBackWithinPage } from '../../platform/device/back-button';
import { isTablet } from '../page/is-tablet';
import { dropSecondTap } from './drop-second-tap';
import { addHistoryGuard, onBackToGuard } from './history-guard';
import { OverlayRef } from './overlay-ref';

type Written<Input> = Input extends InputSignalWithTransform<infer _, infer Value> ? Value : never;

/** The inputs of a component with the types of their values. */
export type InputsOf<Content> = {
  readonly [Name in keyof Content as Written<Content[Name]> extends never ? never : Name]?: Written<
    Content[Name]
  >;
};

/** The type of the result that a component closes with, taken from its property `overlay`. */
export type ResultOf<Content> = Content extends { readonly overlay: OverlayRef<infer Result> }
  ? Result
  : never;

interface OverlayOptions<Content> {
  readonly inputs?: InputsOf<Content>;
  /** The ID of the overlay's HTML element. */
  readonly id?: string;
  /** Whether a tap beside the overlay closes it. The default is `true`. */
  readonly backdropDismiss?: boolean;
}

interface SheetOptions<Content> extends OverlayOptions<Content> {
  /**
   * The heights at which the sheet can stop on a phone, as fractions of the full height. If 0 is one of them, the user
   * can close the sheet by swiping it down. The sheet opens at the greatest height.
   */
  readonly breakpoints?: readonly number[];
  /**
   * Whether the sheet is always as high as the screen allows. Set this if the height of the content changes during use.
   */
  readonly tall?: boolean;
}

interface PopoverOptions<Content> extends OverlayOptions<Content> {
  /** The tap next to which the popover appears. Without it, the popover is shown in the middle of the screen. */
  readonly event?: Event;
}

type OverlayElement = HTMLIonModalElement | HTMLIonPopoverElement;

/**
 * What is in front of the page: nothing, an overlay that is busy and needs no input, or an overlay that waits for the
 * user.
 */
export type InFront = 'nothing' | 'busy' | 'question';

/** The kinds of overlays that Ionic has. Ionic opens some of them itself, such as the list of a select field. */
const kinds = ['Modal', 'Popover', 'Alert', 'ActionSheet', 'Loading'] as const;
const overlayTags = 'ion-modal, ion-popover, ion-alert, ion-action-sheet';

/**
 * Opens components in dialogs, sheets and popovers above the page. Each call resolves when the overlay closes: with its
 * result, or with `undefined` if the user has closed it without one. Each component needs an `app-overlay-frame` for
 * its heading, close button, content and main button.
 */
@Service()
export class OverlayService {
  private readonly modals = inject(ModalController);
  private readonly popovers = inject(PopoverController);
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);

  /**
   * The components that are being opened. A second tap on a button can arrive before the overlay covers the button, and
   * must not open the same component again.
   */
  private readonly opening = new Set<Type<unknown>>();

  /**
   * Everything that is open or about to open above the page, the topmost last. An overlay is removed when it starts to
   * close.
   */
  private readonly openOverlays = signal<readonly unknown[]>([]);
  private readonly refs = new WeakMap<Element, OverlayRef<unknown>>();
  readonly inFront = computed((): InFront => {
    const uppermost = this.openOverlays().at(-1);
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
      // A hint that leaves the focus on the page doesn't keep the user from working there, so don't count it.
      const { focusTrap = true } = target as Partial<OverlayElement>;
      if (focusTrap) this.addOverlay(target);
    });
    when('WillDismiss').subscribe(({ target }) => {
      if (this.tap) dropSecondTap(this.tap);
      this.removeOverlay(target);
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
    fromEvent(document, 'ionWillOpen').pipe(takeUntilDestroyed()).subscribe(addHistoryGuard);
    onBackToGuard(() => this.goBack());
  }

  /** Opens a component that fills the whole screen. */
  openDialog<Content>(
    component: Type<Content>,
    options: OverlayOptions<Content> = {},
  ): Promise<ResultOf<Content> | undefined> {
    return this.open(component, options, (shared) =>
      this.modals.create({ ...shared, cssClass: 'full-screen-modal' }),
    );
  }

  /**
   * Opens a component as a sheet. On a phone, the sheet slides up from the lower edge; on a tablet, it is in the middle
   * of the screen. It is as high as its content.
   */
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

  /** Resolves when the topmost overlay isn't busy, or when none is open. */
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

  /** Whether the user can use this element: no overlay covers it, and its own overlay is neither busy nor closing. */
  isInFront(element: Element): boolean {
    const uppermost = this.openOverlays().at(-1);
    return uppermost instanceof Element
      ? this.inFront() === 'question' && uppermost.contains(element)
      : !uppermost && !element.closest('ion-modal, ion-popover, ion-alert');
  }

  /**
   * Handles the browser's Back button: closes the topmost dialog, if the dialog allows it. An alert stays open until
   * the user answers it. If nothing is open above the page, closes the side menu or the search instead. Returns
   * `false` if none of these is open, so that the browser can leave the page.
   */
  private goBack(): boolean {
    const isLoader = (overlay: unknown) => overlay instanceof Element && overlay.matches('ion-loading');
    const uppermost = this.openOverlays().findLast((overlay) => !isLoader(overlay));
    if (uppermost instanceof Element && uppermost.matches('ion-modal, ion-popover'))
      void (uppermost as OverlayElement).dismiss();
    return uppermost !== undefined || goBackWithinPage();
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
    this.addOverlay(component);
    try {
      // A factory, because `element` doesn't exist yet. The component is created later, when the overlay is shown.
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
      this.addOverlay(element);
      this.removeOverlay(component);
      const closing = element.onWillDismiss<ResultOf<Content>>();
      await element.present();
      // Hide the handle of a sheet from screen readers. It is only useful for swiping, and its name is always in
      // English.
      element.shadowRoot?.querySelector('.modal-handle')?.setAttribute('aria-hidden', 'true');
      this.opening.delete(component);
      const { data } = await closing;
      return data;
    } finally {
      this.opening.delete(component);
      this.removeOverlay(component);
    }
  }

  private addOverlay(overlay: unknown): void {
    addHistoryGuard();
    this.openOverlays.update((all) => (all.includes(overlay) ? all : [...all, overlay]));
  }

  private removeOverlay(overlay: unknown): void {
    this.openOverlays.update((all) => all.filter((other) => other !== overlay));
    if (this.openOverlays().length === 0) showPageAgain();
  }
}

/**
 * Lets the user scroll the page again and makes it visible to screen readers. Ionic does this when the last overlay
 * closes, but fails to if two overlays close at the same time.
 */
function showPageAgain(): void {
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
