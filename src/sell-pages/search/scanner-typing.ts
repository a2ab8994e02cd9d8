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
  MAX_SCANNER_GAP_MS,
  isShortcut,
  MAX_SCAN_PAUSE_MS,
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
  isTypeable,
  restore,
  stateOf,
  fireInput,
  type TypedField,
  writeInto,
} from './typed-field';

/**
 * If no other key follows within this time, the text counts as typed by a person. If the keys came as fast as those of
 * a scanner, the app waits longer.
 */
const TYPING_END_MS = 100;
/**
 * A person needs more time than this to move to another field. If the next key comes sooner, it belongs to the same
 * text, even if another field has the focus by then.
 */
const FIELD_CHANGE_MS = 150;
/** A text that doesn't end with Enter only counts as a code if it has at least this many characters. */
const MIN_LENGTH_WITHOUT_ENTER = 8;

const modifiers = ['Shift', 'CapsLock', 'NumLock', 'Control', 'Alt', 'AltGraph', 'Meta'];

/** The sell page that is open. */
interface SellPage {
  /** The element that contains the search field. */
  readonly header: Element;
  readonly sell: (code: string) => void;
  /**
   * Moves the focus to the search field and writes this text into it. Called when the user types while no field has the
   * focus.
   */
  readonly receive: (typed: string) => void;
}

const nothing = { codes: [], text: '' };

interface PlacedKey extends TypedKey {
  /** The focused field as it was before the keystroke, or `undefined` if no field had the focus. */
  readonly place: FieldState | undefined;
  /**
   * Whether the app has held the key back, because it may belong to a code. The field hasn't received the character
   * yet.
   */
  readonly isHeld: boolean;
}

/**
 * Decides whether keystrokes are a scanned code or typed text, and where they go. A hand-held scanner works like a
 * keyboard, so its code arrives as keystrokes in the focused element.
 *
 * If a text field has the focus during the whole scan, the code stays in this field. Otherwise, the sell page adds the
 * product with this code to the cart, and all other fields that have received a part of the code are restored.
 *
 * While a sell page is opening, the app keeps all keystrokes for it, except those for a field that the user has chosen
 * in the meantime.
 */
@Service()
export class ScannerTyping {
  private readonly overlays = inject(OverlayService);
  private readonly scan = inject(ScanUnderWay);

  private page: SellPage | undefined;
  /**
   * Codes and text that the user has entered while a sell page is opening. They wait for this page. `undefined` if no
   * sell page is opening. The app may start with a sell page, so this isn't `undefined` at first.
   */
  private waitingInput: { readonly codes: readonly string[]; readonly text: string } | undefined = nothing;
  /** The element that the user has tapped or focused since the last navigation started. */
  private chosenElement: EventTarget | undefined;

  /** The latest keystrokes. A long pause starts a new list. */
  private keys: readonly PlacedKey[] = [];
  private endedAt = -Infinity;
  private decisionTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Tells the rest of the app that the scan has ended, so that a waiting payment can continue. `undefined` if no scan
   * is under way.
   */
  private endScan: (() => void) | undefined;

  constructor() {
    this.waitForSellPages();
    const on = <Name extends keyof DocumentEventMap>(name: Name) =>
      fromEvent<DocumentEventMap[Name]>(document, name, { capture: true }).pipe(takeUntilDestroyed());
    on('keydown').subscribe((event) => this.onKeyDown(event));
    on('pointerdown').subscribe(({ timeStamp }) => this.onTap(timeStamp));
    merge(on('pointerdown'), on('focusin')).subscribe(
      (event) => (this.chosenElement = event.composedPath()[0]),
    );
    fromEvent(window, 'beforeprint')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.onPrint());
  }

  /**
   * Sends codes and typed text to this sell page from now on, starting with those that have waited for the page. Call
   * the returned function when the user leaves the page.
   */
  connect(page: SellPage): () => void {
    this.page = page;
    const { codes, text } = this.waitingInput ?? nothing;
    this.waitingInput = undefined;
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
          this.chosenElement = undefined;
          const isSellPageDue = !this.page && event.url.startsWith(sellPageUrl(storage));
          this.waitingInput = isSellPageDue ? (this.waitingInput ?? nothing) : undefined;
        } else if (event instanceof NavigationCancel || event instanceof NavigationError) {
          this.waitingInput = undefined;
        }
      });
  }

  private onTap(now: number): void {
    if (this.isAmountTyped(now)) this.forget();
    else if (!this.mayBeScanned(now)) this.treatAsTyped();
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (modifiers.includes(event.key)) return;
    if (this.isSoldBySearch()) this.keys = [];
    this.endAfterPause(event.timeStamp);
    if (event.key === 'Enter' || event.key === 'Tab') this.onEndKey(event);
    else {
      const isAlone = event.repeat || (isShortcut(event) && !this.mayBeScanned(event.timeStamp));
      const key = isAlone ? undefined : readKey(event);
      if (key) this.onKey(event, key);
      else this.forget();
    }
  }

  private onKey(event: KeyboardEvent, key: TypedKey): void {
    const isFromPerson = !this.mayBeScanned(key.at);
    // Write the earlier characters into the field now, so that this one comes after them.
    if ((isFromPerson && !this.waitingInput) || !key.text) this.treatAsTyped();
    const field = this.fieldInUse() ?? this.fieldToRead(key);
    const isFirst = this.keys.length === 0;
    // Outside of a field, a single space presses the focused button, so leave this key to the browser.
    if (!field && key.text === ' ' && isFirst) return;
    // Hold back keys that may belong to a code. Once a person has started to type in a field, the field receives the
    // following keys without a delay.
    const isHeld = !!key.text && (!field || (this.mustHoldBackKeys(field) && (isFirst || !isFromPerson)));
    if (isHeld) suppress(event);
    this.add(key, field, isHeld);
  }

  /**
   * Some keystrokes don't tell the app which character they write. If such a key is pressed while no field has the
   * focus, moves the focus to the search field, which then receives the character. Returns this field.
   */
  private fieldToRead({ text, latin }: TypedKey): TypedField | undefined {
    if (text || !latin || !this.isPageFree()) return undefined;
    this.page?.receive('');
    return this.fieldInUse();
  }

  /**
   * Catches codes that the cashier scans for the next customer while the browser is printing a receipt. During this
   * time, the page gets no key events.
   */
  private onPrint(): void {
    const field = this.fieldInUse();
    const isOwn = field && !this.mustHoldBackKeys(field);
    const before = field?.value;
    const caught = isOwn ? undefined : catchKeys(field && isForNumbers(field) ? field : undefined);
    const end = () => {
      if (isOwn && field.value !== before) fireInput(field);
      this.onCaughtText(caught?.() ?? '', field);
    };
    addEventListener('afterprint', end, { once: true });
  }

  /** Handles the text that was typed or scanned while the browser was printing. */
  private onCaughtText(typed: string, field: TypedField | undefined): void {
    const at = performance.now();
    const last = this.keys.at(-1);
    // If the scan of a code began before printing, move its earlier keys forward in time. Otherwise, the time for
    // printing would count as the end of the code.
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
    this.endScan ??= this.scan.begin();
    this.waitForMore();
  }

  private onEndKey(event: KeyboardEvent): void {
    const field = this.fieldInUse();
    const scanned = scannedOf(this.keys, event.timeStamp);
    const typed = this.latestBurst();
    // A person types a whole text into one field. So if the keys went to several fields or to none, they come from a
    // slow scanner.
    const isCut = !field || typed.some(({ place }) => place?.field !== field);
    const code = scanned.length === 0 && isCut ? typed : scanned;
    if (code.length > 0 && !this.belongsToFocusedField(code)) {
      suppress(event);
      this.endedAt = event.timeStamp;
      this.treatAsScanned(code);
    } else if (this.keys.length === 0 && event.timeStamp - this.endedAt <= MAX_SCANNER_GAP_MS) {
      // Some scanners send two Enters after a code. Ignore the second one.
      suppress(event);
    } else {
      this.decode(scanned);
    }
    this.forget();
  }

  private endAfterPause(now: number): void {
    const last = this.keys.at(-1);
    if (!last || now - last.at <= MAX_SCAN_PAUSE_MS) return;
    this.decide();
    this.forget();
  }

  private waitForMore(): void {
    const mayFalter = !!this.waitingInput || scannedOf(this.keys).length > 0 || this.hasNoReceiver();
    clearTimeout(this.decisionTimer);
    // If the page was busy, there may be key events that it hasn't handled yet. The second timeout makes sure that they
    // are handled first.
    this.decisionTimer = setTimeout(
      () => (this.decisionTimer = setTimeout(() => this.decide())),
      mayFalter ? MAX_SCAN_PAUSE_MS : TYPING_END_MS,
    );
  }

  /** Decides whether the keys are a code or typed text. Called when no other key has followed for a while. */
  private decide(): void {
    const untaken = this.hasNoReceiver() ? this.latestBurst() : [];
    const code = [scannedOf(this.keys), untaken].find(({ length }) => length >= MIN_LENGTH_WITHOUT_ENTER);
    // A text field keeps a code that it has received, even if the user has moved to another field since then.
    if (code && !this.belongsToField(code, code.at(-1)?.place?.field)) this.treatAsScanned(code);
    else {
      this.treatAsTyped();
      if (!code) return;
      this.decode(code);
      // Forget the code. Otherwise, the next key would decode it again and overwrite what the field contains by then.
      this.keys = [];
    }
  }

  /**
   * Corrects a scanned code that stays in a text field. On a device set to Arabic, the scanner's keystrokes write
   * Arabic letters and digits instead of the code.
   */
  private decode(scanned: readonly PlacedKey[]): void {
    const place = scanned[0]?.place;
    if (!place || !scanned.every(isReadable)) return;
    const code = codeOf(scanned);
    if (code !== textOf(scanned)) writeInto(place, code);
  }

  /**
   * Decides whether the keys before the latest ones are a code or typed text. Some scanners send no Enter, so these
   * earlier keys may be a complete code.
   */
  private decideEarlierKeys(latest: readonly PlacedKey[]): void {
    const earlier = this.keys.slice(0, -latest.length);
    if (!earlier.some(({ isHeld }) => isHeld)) return;
    this.keys = earlier;
    this.decide();
    this.keys = latest;
  }

  /**
   * Treats the keys as typed by a person, and writes the held-back characters into their fields. The keys stay in
   * `keys`, because they may still turn out to be the start of a code.
   */
  private treatAsTyped(): void {
    this.decideEarlierKeys(this.latestBurst());
    for (const { isHeld, place, text } of this.keys)
      if (isHeld && place) writeInto(stateOf(place.field), text ?? '');
    if (this.hasNoField() && this.waitingInput) {
      this.waitingInput = {
        ...this.waitingInput,
        text: this.waitingInput.text + textOf(this.keys.filter(({ place }) => !place)),
      };
      this.keys = [];
    }
    const search = this.hasNoField() && this.isPageFree() ? this.moveToSearch() : undefined;
    this.keys = this.keys.map((key) => {
      const place = key.place ?? search;
      return { ...key, place, isHeld: key.isHeld && !place };
    });
    this.reportDecision();
  }

  /**
   * Moves the typed text into the search field of the sell page. Returns the state to restore if the text turns out to
   * be the start of a code.
   */
  private moveToSearch(): FieldState | undefined {
    this.page?.receive(textOf(this.latestBurst()));
    const field = this.fieldInUse();
    return field && { ...stateOf(field), value: '' };
  }

  private treatAsScanned(keys: readonly PlacedKey[]): void {
    this.decideEarlierKeys(keys);
    this.keys = [];
    // Restore each field to its state before it received the first character of the code.
    const touched = keys.filter(({ isHeld }) => !isHeld).toReversed();
    for (const place of new Map(touched.map(({ place }) => [place?.field, place])).values())
      if (place) restore(place, true);
    const code = codeOf(keys);
    if (this.waitingInput)
      this.waitingInput = { ...this.waitingInput, codes: [...this.waitingInput.codes, code] };
    else if (this.page) this.page.sell(code);
    else playScanBeep();
    this.reportDecision();
  }

  /** Reports that the scan is over, so that a waiting payment can continue. */
  private reportDecision(): void {
    this.endScan?.();
    this.endScan = undefined;
  }

  private forget(): void {
    clearTimeout(this.decisionTimer);
    this.treatAsTyped();
    this.keys = [];
  }

  /** Returns the field that will receive the next character, or `undefined` if there is none. */
  private fieldInUse(): TypedField | undefined {
    const element = focusedElement();
    if (!isTypeable(element) || (this.waitingInput && element !== this.chosenElement)) return undefined;
    // While a dialog is closing or busy, neither its own fields nor the fields behind it receive any keys.
    const isOpen = this.overlays.inFront() === 'question' || this.overlays.isInFront(element);
    return isOpen ? element : undefined;
  }

  /** Whether the code stays in the focused field, because this field had the focus during the whole scan. */
  private belongsToFocusedField(keys: readonly PlacedKey[]): boolean {
    const field = this.fieldInUse();
    return !!field && this.overlays.isInFront(field) && this.belongsToField(keys, field);
  }

  /**
   * Whether this field has received all of these keys and keeps them. The search field and fields for numbers don't
   * keep a code, unless it is unreadable.
   */
  private belongsToField(keys: readonly PlacedKey[], field: TypedField | undefined): boolean {
    if (!field || keys.some(({ place }) => place?.field !== field)) return false;
    return !keys.every(isReadable) || (isForTexts(field) && !this.isSearch(field));
  }

  /**
   * Whether the app holds back keys for this field while they may belong to a code. In a field for numbers, the code
   * would change an amount. In the search field, it would start a search, which hides the tiles.
   */
  private mustHoldBackKeys(field: TypedField): boolean {
    return isForNumbers(field) || this.isSearch(field);
  }

  private isSearch(field: TypedField): boolean {
    return !!this.page?.header.contains(field);
  }

  /**
   * Whether the search has already added the product with this code. If no key follows the code for a while, the search
   * adds the product and clears its field. On a busy device, the Enter after the code may arrive even later, and must
   * not add the product again.
   */
  private isSoldBySearch(): boolean {
    const last = this.keys.at(-1);
    return !!last?.place && !last.isHeld && this.isSearch(last.place.field) && last.place.field.value === '';
  }

  private isPageFree(): boolean {
    return !!this.page && this.overlays.inFront() === 'nothing';
  }

  /** Whether no field has received the last key yet. */
  private hasNoField(): boolean {
    const last = this.keys.at(-1);
    return !!last && !last.place;
  }

  /** Whether no field has received the last key, and no sell page can receive it either. */
  private hasNoReceiver(): boolean {
    return this.hasNoField() && !this.waitingInput && !this.isPageFree();
  }

  /**
   * Whether an event at this time may belong to a scan. This is the case if it follows the last key as fast as a
   * scanner's next key would, or if the last keys are already known to come from a scanner.
   */
  private mayBeScanned(now: number, keys = this.keys): boolean {
    const last = keys.at(-1);
    return !!last && (now - last.at <= MAX_SCANNER_GAP_MS || scannedOf(keys).length > 0);
  }

  /**
   * Whether the last keys are an amount that a person has typed. If the user then taps a button such as "Confirm", the
   * app must use this amount, even if it was typed very fast, and must not take it for the start of the next scanned
   * code.
   */
  private isAmountTyped(now: number): boolean {
    const last = this.keys.at(-1);
    if (!last?.place || !isForNumbers(last.place.field)) return false;
    const isScanned = this.mayBeScanned(now) && this.mayBeScanned(last.at, this.keys.slice(0, -1));
    return now - last.at > TYPING_END_MS || !isScanned;
  }

  /**
   * Returns the latest keys that follow each other so fast that a person couldn't have moved to another field in
   * between. The result is empty if none of the keys can be read.
   */
  private latestBurst(): readonly PlacedKey[] {
    const { keys } = this;
    const first = keys.findLastIndex(
      ({ at }, index) => at - (keys[index - 1]?.at ?? -Infinity) > FIELD_CHANGE_MS,
    );
    return keys.some(isReadable) ? keys.slice(first) : [];
  }
}

function isReadable({ text, latin }: TypedKey): boolean {
  return (text ?? latin) !== undefined;
}

function textOf(keys: readonly TypedKey[]): string {
  return keys.map(({ text }) => text ?? '').join('');
}

/** Simulates an Enter that was pressed while the page got no key events. */
function pressEnter(): void {
  const event = new KeyboardEvent('keydown', {
    key: 'Enter',
    bubbles: true,
    cancelable: true,
    composed: true,
  });
  (focusedElement() ?? document.body).dispatchEvent(event);
}

function suppress(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
