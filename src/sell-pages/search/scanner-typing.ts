import { inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationError, NavigationStart, Router } from '@angular/router';
import { fromEvent, merge } from 'rxjs';
import { OverlayService } from '../../components/overlays/overlay-service';
import { StorageService } from '../../core/storage/storage-service';
import { sellPageUrl } from '../../registers/sell-page-url';
import { playScanBeep } from '../../sale/play-scan-beep';
import { ScanUnderWay } from '../../scanning/scan-under-way';
import {
  codeOf,
  FAST_MS,
  isShortcut,
  PAUSE_MS,
  readKey,
  scannedOf,
  type TypedKey,
} from '../../scanning/typed-keys';
import {
  catchKeys,
  type FieldState,
  focusedElement,
  isForNumbers,
  isForTexts,
  isTyped,
  restore,
  stateOf,
  tell,
  type TypedField,
  writeInto,
} from './typed-field';

/** A person has typed what isn't followed by more, unless it was as fast as a scanner. */
const REST_MS = 100;
/** Nobody finds another place to type as soon: a slow scanner goes on there. */
const BEAT_MS = 150;
/** So many keys are a code though no Enter follows. */
const FEWEST_WITHOUT_ENTER = 8;

const modifiers = ['Shift', 'CapsLock', 'NumLock', 'Control', 'Alt', 'AltGraph', 'Meta'];

/** The sell page in front. */
interface SellPage {
  /** Has its search field. */
  readonly header: Element;
  readonly sell: (code: string) => void;
  /** Takes what somebody types while no field has the focus, and the focus. */
  readonly receive: (typed: string) => void;
}

const nothing = { codes: [], text: '' };

interface PlacedKey extends TypedKey {
  /** What had the focus, before the key; undefined where no field did. */
  readonly place: FieldState | undefined;
  /** It may belong to a code, so its place doesn't know of it yet. */
  readonly isHeld: boolean;
}

/**
 * Who gets what is typed. A scanner types like a keyboard, wherever the focus is, but its code is one thing: a field for
 * texts gets it that has the focus all the while, else the sell page, and what its keys did to other fields is put back.
 * While a sell page is on its way, all that is typed waits for it, but for what goes into a field that somebody chose
 * meanwhile.
 *
 * Keys are gathered until it shows whose they are: `release` leaves them where a person has typed them, and `take` makes
 * a code of them.
 */
@Service()
export class ScannerTyping {
  private readonly overlays = inject(OverlayService);
  private readonly underWay = inject(ScanUnderWay);

  private page: SellPage | undefined;
  /** Typed for the sell page that is on its way; undefined while there is none. The app may start with one. */
  private early: { readonly codes: readonly string[]; readonly text: string } | undefined = nothing;
  /** Was tapped, or got the focus, since the last page began to open. */
  private chosen: EventTarget | undefined;

  /** Typed without a pause. */
  private keys: readonly PlacedKey[] = [];
  private endedAt = -Infinity;
  private resting: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    this.waitForSellPages();
    const on = <Name extends keyof DocumentEventMap>(name: Name) =>
      fromEvent<DocumentEventMap[Name]>(document, name, { capture: true }).pipe(takeUntilDestroyed());
    on('keydown').subscribe((event) => this.hear(event));
    on('pointerdown').subscribe(({ timeStamp }) => this.hearTap(timeStamp));
    merge(on('pointerdown'), on('focusin')).subscribe((event) => (this.chosen = event.composedPath()[0]));
    fromEvent(window, 'beforeprint')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.hearPrint());
  }

  /** Until the page is left. */
  goTo(page: SellPage): () => void {
    this.page = page;
    const { codes, text } = this.early ?? nothing;
    this.early = undefined;
    for (const code of codes) page.sell(code);
    if (text) page.receive(text);
    return () => {
      if (this.page === page) this.page = undefined;
    };
  }

  private waitForSellPages(): void {
    const storage = inject(StorageService);
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (event instanceof NavigationStart) {
          this.chosen = undefined;
          const isSellPageDue = !this.page && event.url.startsWith(sellPageUrl(storage));
          this.early = isSellPageDue ? (this.early ?? nothing) : undefined;
        } else if (event instanceof NavigationCancel || event instanceof NavigationError) {
          this.early = undefined;
        }
      });
  }

  private hearTap(now: number): void {
    if (this.isAmountTyped(now)) this.forget();
    else if (!this.mayBeScanned(now)) this.release();
  }

  private hear(event: KeyboardEvent): void {
    if (modifiers.includes(event.key)) return;
    if (this.isSoldBySearch()) this.keys = [];
    this.endAfterPause(event.timeStamp);
    if (event.key === 'Enter' || event.key === 'Tab') this.hearEnd(event);
    else {
      const isAlone = event.repeat || (isShortcut(event) && !this.mayBeScanned(event.timeStamp));
      const key = isAlone ? undefined : readKey(event);
      if (key) this.hearKey(event, key);
      else this.forget();
    }
  }

  private hearKey(event: KeyboardEvent, key: TypedKey): void {
    const isPersons = !this.mayBeScanned(key.at);
    // Whatever the key writes comes behind it.
    if ((isPersons && !this.early) || !key.text) this.release();
    const field = this.fieldInUse() ?? this.fieldToRead(key);
    const isFirst = this.keys.length === 0;
    // A blank alone presses a button.
    if (!field && key.text === ' ' && isFirst) return;
    // Whoever has begun to type as a person goes on so.
    const isHeld = !!key.text && (!field || (this.isGuarded(field) && (isFirst || !isPersons)));
    if (isHeld) silence(event);
    this.add(key, field, isHeld);
  }

  /** The search, for a key of which only a field can say what it writes. */
  private fieldToRead({ text, latin }: TypedKey): TypedField | undefined {
    if (text || !latin || !this.isPageFree()) return undefined;
    this.page?.receive('');
    return this.fieldInUse();
  }

  /** The next customer's goods may be scanned while the browser prints a receipt. */
  private hearPrint(): void {
    const field = this.fieldInUse();
    const isOwn = field && !this.isGuarded(field);
    const before = field?.value;
    const caught = isOwn ? undefined : catchKeys(field && isForNumbers(field) ? field : undefined);
    const end = () => {
      if (isOwn && field.value !== before) tell(field);
      this.hearCaught(caught?.() ?? '', field);
    };
    addEventListener('afterprint', end, { once: true });
  }

  /** Keys that were typed while the browser printed. */
  private hearCaught(typed: string, field: TypedField | undefined): void {
    const at = performance.now();
    const last = this.keys.at(-1);
    // The browser printed in the middle of a code, and the time that printing took is no pause between two keys.
    if (typed && last?.isHeld) this.keys = this.keys.map((key) => ({ ...key, at: key.at + at - last.at }));
    for (const text of typed) {
      if (text === '\n') {
        pressEnter();
      } else {
        this.endAfterPause(at);
        this.add({ text, at }, field, true);
      }
    }
  }

  private add(key: TypedKey, field: TypedField | undefined, isHeld: boolean): void {
    this.keys = [...this.keys, { ...key, place: field && stateOf(field), isHeld }];
    this.underWay.begin();
    this.waitForMore();
  }

  private hearEnd(event: KeyboardEvent): void {
    const field = this.fieldInUse();
    const scanned = scannedOf(this.keys, event.timeStamp);
    const typed = this.typedInOneGo();
    // What isn't all in one field is no person's text: a slow scanner has typed it.
    const isCut = !field || typed.some(({ place }) => place?.field !== field);
    const code = scanned.length === 0 && isCut ? typed : scanned;
    if (code.length > 0 && !this.isForField(code)) {
      silence(event);
      this.endedAt = event.timeStamp;
      this.take(code);
    } else if (this.keys.length === 0 && event.timeStamp - this.endedAt <= FAST_MS) {
      // Some scanners send two.
      silence(event);
    } else {
      this.decode(scanned);
    }
    this.forget();
  }

  private endAfterPause(now: number): void {
    const last = this.keys.at(-1);
    if (!last || now - last.at <= PAUSE_MS) return;
    this.rest();
    this.forget();
  }

  private waitForMore(): void {
    const mayFalter = !!this.early || scannedOf(this.keys).length > 0 || this.isForNobody();
    clearTimeout(this.resting);
    // Keys that a busy page hears of late still come first.
    this.resting = setTimeout(
      () => (this.resting = setTimeout(() => this.rest())),
      mayFalter ? PAUSE_MS : REST_MS,
    );
  }

  /** Nothing has followed. */
  private rest(): void {
    const untaken = this.isForNobody() ? this.typedInOneGo() : [];
    const code = [scannedOf(this.keys), untaken].find(({ length }) => length >= FEWEST_WITHOUT_ENTER);
    // Whoever goes on to another field leaves in this one what it took.
    if (code && !this.isFieldsOwn(code, code.at(-1)?.place?.field)) this.take(code);
    else {
      this.release();
      this.decode(code ?? []);
    }
  }

  /** On an Arabic keyboard, a scanner's keys have written Arabic letters and digits into the field that gets the code. */
  private decode(scanned: readonly PlacedKey[]): void {
    const place = scanned[0]?.place;
    if (!place || !scanned.every(isReadable)) return;
    const code = codeOf(scanned);
    if (code !== textOf(scanned)) writeInto(place, code);
  }

  /** What was typed before the latest keys may be a code, from a scanner that sends no Enter. */
  private settleBefore(latest: readonly PlacedKey[]): void {
    const earlier = this.keys.slice(0, -latest.length);
    if (!earlier.some(({ isHeld }) => isHeld)) return;
    this.keys = earlier;
    this.rest();
    this.keys = latest;
  }

  /** A person has typed it, so far. It stays in `keys`: a code may still turn out to have begun with it. */
  private release(): void {
    this.settleBefore(this.typedInOneGo());
    for (const { isHeld, place, text } of this.keys)
      if (isHeld && place) writeInto(stateOf(place.field), text ?? '');
    if (this.isHomeless() && this.early) {
      this.early = { ...this.early, text: this.early.text + textOf(this.keys.filter(({ place }) => !place)) };
      this.keys = [];
    }
    const home = this.isHomeless() && this.isPageFree() ? this.bringHome() : undefined;
    this.keys = this.keys.map((key) => {
      const place = key.place ?? home;
      return { ...key, place, isHeld: key.isHeld && !place };
    });
    this.underWay.end();
  }

  /** Into the sell page's search: gives that as it was before the first of them. */
  private bringHome(): FieldState | undefined {
    this.page?.receive(textOf(this.typedInOneGo()));
    const field = this.fieldInUse();
    return field && { ...stateOf(field), value: '' };
  }

  private take(keys: readonly PlacedKey[]): void {
    this.settleBefore(keys);
    this.keys = [];
    // Each field as it was before the first key that it took.
    const touched = keys.filter(({ isHeld }) => !isHeld).toReversed();
    for (const place of new Map(touched.map(({ place }) => [place?.field, place])).values())
      if (place) restore(place, true);
    const code = codeOf(keys);
    if (this.early) this.early = { ...this.early, codes: [...this.early.codes, code] };
    else if (this.page) this.page.sell(code);
    else playScanBeep();
    this.underWay.end();
  }

  private forget(): void {
    clearTimeout(this.resting);
    this.release();
    this.keys = [];
  }

  /** The field that the next key writes into. */
  private fieldInUse(): TypedField | undefined {
    const element = focusedElement();
    if (!isTyped(element) || (this.early && element !== this.chosen)) return undefined;
    // What closes or works by itself takes nothing.
    const isOpen = this.overlays.inFront() === 'question' || this.overlays.isInFront(element);
    return isOpen ? element : undefined;
  }

  /** It had the focus all the while, and still has it. */
  private isForField(keys: readonly PlacedKey[]): boolean {
    const field = this.fieldInUse();
    return !!field && this.overlays.isInFront(field) && this.isFieldsOwn(keys, field);
  }

  /** It took them all, and takes codes. */
  private isFieldsOwn(keys: readonly PlacedKey[], field: TypedField | undefined): boolean {
    if (!field || keys.some(({ place }) => place?.field !== field)) return false;
    return !keys.every(isReadable) || (isForTexts(field) && !this.isSearch(field));
  }

  /** What a code's first keys would do there can't be undone: it counts at once, or takes the tiles away. */
  private isGuarded(field: TypedField): boolean {
    return isForNumbers(field) || this.isSearch(field);
  }

  private isSearch(field: TypedField): boolean {
    return !!this.page?.header.contains(field);
  }

  /**
   * The search sells a whole code by itself when no key follows for a while, and then empties its field. On a busy device
   * the Enter behind the code may come later still, and must not sell it again.
   */
  private isSoldBySearch(): boolean {
    const last = this.keys.at(-1);
    return !!last?.place && !last.isHeld && this.isSearch(last.place.field) && last.place.field.value === '';
  }

  private isPageFree(): boolean {
    return !!this.page && this.overlays.inFront() === 'nothing';
  }

  /** No field has taken the last key yet. */
  private isHomeless(): boolean {
    const last = this.keys.at(-1);
    return !!last && !last.place;
  }

  /** Neither a field has taken the last key, nor is there a sell page that could. */
  private isForNobody(): boolean {
    return this.isHomeless() && !this.early && !this.isPageFree();
  }

  /** What happens now is as fast behind the last key as a scanner, or that one was a scanner's. */
  private mayBeScanned(now: number, keys = this.keys): boolean {
    const last = keys.at(-1);
    return !!last && (now - last.at <= FAST_MS || scannedOf(keys).length > 0);
  }

  /**
   * Whoever taps behind an amount, such as on "Confirm", means it, however fast the fingers were: it is no beginning of
   * the code that is scanned next.
   */
  private isAmountTyped(now: number): boolean {
    const last = this.keys.at(-1);
    if (!last?.place || !isForNumbers(last.place.field)) return false;
    const isScanned = this.mayBeScanned(now) && this.mayBeScanned(last.at, this.keys.slice(0, -1));
    return now - last.at > REST_MS || !isScanned;
  }

  /** The last keys between which nobody has found another place to type; none if all are unreadable. */
  private typedInOneGo(): readonly PlacedKey[] {
    const { keys } = this;
    const first = keys.findLastIndex(({ at }, index) => at - (keys[index - 1]?.at ?? -Infinity) > BEAT_MS);
    return keys.some(isReadable) ? keys.slice(first) : [];
  }
}

function isReadable({ text, latin }: TypedKey): boolean {
  return (text ?? latin) !== undefined;
}

function textOf(keys: readonly TypedKey[]): string {
  return keys.map(({ text }) => text ?? '').join('');
}

/** Repeats an Enter of which the page got no event. */
function pressEnter(): void {
  const event = new KeyboardEvent('keydown', {
    key: 'Enter',
    bubbles: true,
    cancelable: true,
    composed: true,
  });
  (focusedElement() ?? document.body).dispatchEvent(event);
}

function silence(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
