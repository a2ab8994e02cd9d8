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

/**
 * The inputs that can be set when a component is shown in a dialog. For example, `title = input<string>()` in the
 * component becomes `title?: string` here.
 */
export type InputsOf<Content> = {
  readonly [Name in keyof Content as Written<Content[Name]> extends never ? never : Name]?: Written<
    Content[Name]
  >;
};

/**
 * The type of the value that a dialog returns when it closes. The component in the dialog declares this type in its
 * property `overlay`.
 */
export type ResultOf<Content> = Content extends { readonly overlay: OverlayRef<infer Result> }
  ? Result
  : never;

interface OverlayOptions<Content> {
  readonly inputs?: InputsOf<Content>;
  readonly id?: string;
  /** Whether a tap outside the overlay closes it. The default is `true`. */
  readonly backdropDismiss?: boolean;
}

interface SheetOptions<Content> extends OverlayOptions<Content> {
  /**
   * The heights at which the sheet can stop on a phone, as fractions of the full height. If the list contains 0, the
   * user can close the sheet by swiping it down. The sheet opens at the greatest height.
   */
  readonly breakpoints?: readonly number[];
  /**
   * Whether the sheet always uses the full height. Set this if the content grows or shrinks while the sheet is open.
   * Otherwise the height of the sheet would change, too.
   */
  readonly tall?: boolean;
}

interface PopoverOptions<Content> extends OverlayOptions<Content> {
  /**
   * The tap that opens the popover. The popover appears next to the tapped element. If `event` is missing, the popover
   * appears in the middle of the screen.
   */
  readonly event?: Event;
}

type OverlayElement = HTMLIonModalElement | HTMLIonPopoverElement;

/**
 * What covers the page: nothing, an overlay that is busy with the user's last action, or an overlay that waits for the
 * user.
 */
export type InFront = 'nothing' | 'busy' | 'question';

/**
 * All kinds of overlays in Ionic. The service also has to notice overlays that it hasn't opened itself, such as the
 * list of options that Ionic opens for a select field.
 */
const kinds = ['Modal', 'Popover', 'Alert', 'ActionSheet', 'Loading'] as const;

/**
 * Opens components in dialogs, sheets and popovers above the page. Each method that opens a component returns a
 * promise, which resolves when the overlay closes. The promise resolves to the result of the component, or to
 * `undefined` if the user has closed the overlay without a result. Each component needs an `app-overlay-frame` for its
 * heading, close button, content and main button.
 */
@Service()
export class OverlayService {
  private readonly modals = inject(ModalController);
  private readonly popovers = inject(PopoverController);
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);

  /**
   * The components that are being opened at the moment. The user may tap a button twice before the overlay covers the
   * button, and the second tap must not open the same component again.
   */
  private readonly opening = new Set<Type<unknown>>();

  /**
   * The overlays that cover the page, the topmost one last. An entry is the overlay's element or, until that element
   * exists, the class of the component that the overlay will show.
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

  /** The user's last tap. If an overlay opens or closes, `dropSecondTap` blocks a second tap at the same place. */
  private lastTap: PointerEvent | undefined;

  constructor() {
    const when = (moment: 'WillPresent' | 'WillDismiss') =>
      merge(...kinds.map((kind) => fromEvent(document, `ion${kind}${moment}`))).pipe(takeUntilDestroyed());
    when('WillPresent').subscribe(({ target }) => {
      // Some popovers are only hints. They don't trap the focus, so the user can go on working on the page. Don't count
      // them as overlays.
      const { focusTrap = true } = target as Partial<OverlayElement>;
      if (focusTrap) this.addOverlay(target);
    });
    when('WillDismiss').subscribe(({ target }) => this.removeOverlay(target));
    merge(when('WillPresent'), when('WillDismiss')).subscribe(() => {
      if (this.lastTap) dropSecondTap(this.lastTap);
    });
    fromEvent<PointerEvent>(document, 'pointerdown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((tap) => (this.lastTap = tap));
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      const isBack = event instanceof NavigationStart && event.navigationTrigger === 'popstate';
      if (isBack && this.goBack()) this.router.currentNavigation()?.abort();
    });
    fromEvent(document, 'ionWillOpen').pipe(takeUntilDestroyed()).subscribe(addHistoryGuard);
    onBackToGuard(() => this.goBack());
  }

  /** Opens a component in a dialog that fills the whole screen. */
  openDialog<Content>(
    component: Type<Content>,
    options: OverlayOptions<Content> = {},
  ): Promise<ResultOf<Content> | undefined> {
    return this.open(component, options, (shared) =>
      this.modals.create({ ...shared, cssClass: 'full-screen-modal' }),
    );
  }

  /**
   * Opens a component as a sheet. On a phone, the sheet slides up from the bottom of the screen. On a tablet, it
   * appears in the middle. The sheet is as high as its content, or almost as high as the screen if `tall` is set.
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

  /** Waits until the topmost overlay has finished its current work, such as a payment. */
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

  /**
   * Whether the user can use this element. An element on the page can be used if no overlay covers the page. An element
   * inside an overlay can be used if this overlay is the topmost one, and is neither busy nor closing.
   */
  isInFront(element: Element): boolean {
    const uppermost = this.openOverlays().at(-1);
    return uppermost instanceof Element
      ? this.inFront() === 'question' && uppermost.contains(element)
      : !uppermost && !element.closest('ion-modal, ion-popover, ion-alert');
  }

  /**
   * Handles the browser's Back button: closes the topmost dialog. If no dialog is open, closes the side menu or the
   * search. Returns `false` if there was nothing to close, so that the browser can leave the page. An alert stays open,
   * because the user has to answer it.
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
      // Use a factory, because `element` doesn't exist yet. It exists by the time the component is created and asks for
      // its `OverlayRef`.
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
      // Hide the handle of a sheet from screen readers. The handle is only useful for swiping, and its name is always
      // in English.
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
 * Lets the user scroll the page again and makes the page visible to screen readers. Ionic does both when the last
 * overlay closes, but does neither if two overlays close at the same time.
 */
function showPageAgain(): void {
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
