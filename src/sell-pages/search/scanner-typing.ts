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
 * If no key follows within this time, a person has typed the text, unless its keys came as fast as those of a scanner.
 */
const TYPING_END_MS = 100;
/**
 * A person needs more time than this to move to another field. Keys that come sooner belong to the same text, even if
 * they come from a slow scanner.
 */
const FIELD_CHANGE_MS = 150;
/** A text without an Enter at the end only counts as a code if it has at least this many characters. */
const MIN_LENGTH_WITHOUT_ENTER = 8;

const modifiers = ['Shift', 'CapsLock', 'NumLock', 'Control', 'Alt', 'AltGraph', 'Meta'];

/** The sell page that is open. */
interface SellPage {
  /** The element that contains the search field. */
  readonly header: Element;
  readonly sell: (code: string) => void;
  /** Receives text that the user types while no field has the focus, and moves the focus to the search field. */
  readonly receive: (typed: string) => void;
}

const nothing = { codes: [], text: '' };

interface PlacedKey extends TypedKey {
  /** The focused field as it was before this key, or `undefined` if no field had the focus. */
  readonly place: FieldState | undefined;
  /** Whether the key was held back, because it may belong to a code. The field hasn't received it yet. */
  readonly isHeld: boolean;
}

/**
 * Decides where typed text and scanned codes go. A scanner sends its code as keystrokes to whatever has the focus. If a
 * text field has the focus during the whole code, the field keeps the code. Otherwise the sell page sells the product,
 * and all other fields that have received a part of the code are restored. While a sell page is opening, all keystrokes
 * wait for it, except those for a field that the user has chosen in the meantime.
 *
 * Keys are collected until it is clear whether a person or a scanner has typed them.
 */
@Service()
export class ScannerTyping {
  private readonly overlays = inject(OverlayService);
  private readonly scan = inject(ScanUnderWay);

  private page: SellPage | undefined;
  /**
   * The codes and the text that wait for the sell page that is opening, or `undefined` if none is opening. The app
   * itself may start with a sell page.
   */
  private waitingInput: { readonly codes: readonly string[]; readonly text: string } | undefined = nothing;
  /** The element that the user has tapped or focused since the last navigation started. */
  private chosenElement: EventTarget | undefined;

  /** The latest keys, without a long pause between them. */
  private keys: readonly PlacedKey[] = [];
  private endedAt = -Infinity;
  private decisionTimer: ReturnType<typeof setTimeout> | undefined;
  /** Reports that no code is being scanned any more. `undefined` if there is nothing to report. */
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
   * Sends codes and text to this sell page, starting with those that have waited for it. Call the returned function
   * when the user leaves the page.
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
    // Write the earlier keys into the field now, so that this key comes after them.
    if ((isFromPerson && !this.waitingInput) || !key.text) this.treatAsTyped();
    const field = this.fieldInUse() ?? this.fieldToRead(key);
    const isFirst = this.keys.length === 0;
    // A single space outside of a field presses the focused button, so leave this key to the browser.
    if (!field && key.text === ' ' && isFirst) return;
    // Hold back keys that may belong to a code. Once a person has started typing in a field, the next keys go there at
    // once.
    const isHeld = !!key.text && (!field || (this.mustHoldBackKeys(field) && (isFirst || !isFromPerson)));
    if (isHeld) suppress(event);
    this.add(key, field, isHeld);
  }

  /** Moves the focus to the search and returns its field, if only a field can tell which character the key writes. */
  private fieldToRead({ text, latin }: TypedKey): TypedField | undefined {
    if (text || !latin || !this.isPageFree()) return undefined;
    this.page?.receive('');
    return this.fieldInUse();
  }

  /**
   * Catches codes that the cashier scans for the next customer while the browser prints a receipt. The page gets no key
   * events in the meantime.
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

  /** Handles the keys that were typed while the browser was printing. */
  private onCaughtText(typed: string, field: TypedField | undefined): void {
    const at = performance.now();
    const last = this.keys.at(-1);
    // Printing has interrupted a code. Shift the time of the earlier keys, so that printing doesn't count as a pause.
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
    // A person types a whole text into one field. If the text isn't in one field, it comes from a slow scanner.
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
    // If the page was busy, some keys may still be waiting to be handled. The second timeout lets them come first.
    this.decisionTimer = setTimeout(
      () => (this.decisionTimer = setTimeout(() => this.decide())),
      mayFalter ? MAX_SCAN_PAUSE_MS : TYPING_END_MS,
    );
  }

  /** Decides what to do with the keys when no other key has followed for a while. */
  private decide(): void {
    const untaken = this.hasNoReceiver() ? this.latestBurst() : [];
    const code = [scannedOf(this.keys), untaken].find(({ length }) => length >= MIN_LENGTH_WITHOUT_ENTER);
    // A text field keeps the code that it has received, even if the user has moved on to another field.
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
   * Corrects a scanned code in the text field that keeps it. If the device is set to Arabic, the scanner's keys have
   * written Arabic letters and digits.
   */
  private decode(scanned: readonly PlacedKey[]): void {
    const place = scanned[0]?.place;
    if (!place || !scanned.every(isReadable)) return;
    const code = codeOf(scanned);
    if (code !== textOf(scanned)) writeInto(place, code);
  }

  /** Decides what to do with the keys before the latest ones. They may be a code from a scanner that sends no Enter. */
  private decideEarlierKeys(latest: readonly PlacedKey[]): void {
    const earlier = this.keys.slice(0, -latest.length);
    if (!earlier.some(({ isHeld }) => isHeld)) return;
    this.keys = earlier;
    this.decide();
    this.keys = latest;
  }

  /**
   * Treats the keys as typed by a person, and writes those that were held back. The keys stay in `keys`, because they
   * may still turn out to be the start of a code.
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
   * Moves the typed text into the search of the sell page. Returns the state to which the field is restored if the text
   * turns out to be the start of a code.
   */
  private moveToSearch(): FieldState | undefined {
    this.page?.receive(textOf(this.latestBurst()));
    const field = this.fieldInUse();
    return field && { ...stateOf(field), value: '' };
  }

  private treatAsScanned(keys: readonly PlacedKey[]): void {
    this.decideEarlierKeys(keys);
    this.keys = [];
    // Restore each field to its state before its first key of the code.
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

  /** Lets a payment continue that has waited until it was clear whether the keys are a code. */
  private reportDecision(): void {
    this.endScan?.();
    this.endScan = undefined;
  }

  private forget(): void {
    clearTimeout(this.decisionTimer);
    this.treatAsTyped();
    this.keys = [];
  }

  /** Returns the field that will receive the next key. */
  private fieldInUse(): TypedField | undefined {
    const element = focusedElement();
    if (!isTypeable(element) || (this.waitingInput && element !== this.chosenElement)) return undefined;
    // While a dialog is closing or busy, its fields and those behind it receive no keys.
    const isOpen = this.overlays.inFront() === 'question' || this.overlays.isInFront(element);
    return isOpen ? element : undefined;
  }

  /** Whether the code belongs to the focused field, because this field had the focus during the whole code. */
  private belongsToFocusedField(keys: readonly PlacedKey[]): boolean {
    const field = this.fieldInUse();
    return !!field && this.overlays.isInFront(field) && this.belongsToField(keys, field);
  }

  /**
   * Whether the field has received all of these keys and keeps the code. The search and fields for numbers only keep a
   * code that can't be read.
   */
  private belongsToField(keys: readonly PlacedKey[], field: TypedField | undefined): boolean {
    if (!field || keys.some(({ place }) => place?.field !== field)) return false;
    return !keys.every(isReadable) || (isForTexts(field) && !this.isSearch(field));
  }

  /**
   * Whether to hold back keys that may belong to a code. A field for numbers would change an amount at once, and the
   * search would hide the tiles.
   */
  private mustHoldBackKeys(field: TypedField): boolean {
    return isForNumbers(field) || this.isSearch(field);
  }

  private isSearch(field: TypedField): boolean {
    return !!this.page?.header.contains(field);
  }

  /**
   * Whether the search has already sold the code. It does so when no key follows for a while, and then clears its
   * field. On a busy device, the Enter at the end of the code may arrive even later, and must not sell the code again.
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

  /** Whether no field has received the last key, and there is no sell page that could receive it. */
  private hasNoReceiver(): boolean {
    return this.hasNoField() && !this.waitingInput && !this.isPageFree();
  }

  /**
   * Whether an event at this time may belong to a scanned code. Either it follows the last key as fast as a scanner
   * would, or the last keys already come from a scanner.
   */
  private mayBeScanned(now: number, keys = this.keys): boolean {
    const last = keys.at(-1);
    return !!last && (now - last.at <= MAX_SCANNER_GAP_MS || scannedOf(keys).length > 0);
  }

  /**
   * Whether the last keys are an amount that a person has typed. When the user then taps a button such as "Confirm",
   * the amount counts, even if it was typed very fast. It isn't the start of a code that is scanned next.
   */
  private isAmountTyped(now: number): boolean {
    const last = this.keys.at(-1);
    if (!last?.place || !isForNumbers(last.place.field)) return false;
    const isScanned = this.mayBeScanned(now) && this.mayBeScanned(last.at, this.keys.slice(0, -1));
    return now - last.at > TYPING_END_MS || !isScanned;
  }

  /**
   * Returns the latest keys that follow each other too fast for a person to move to another field in between. The
   * result is empty if none of the keys can be read.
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

/** Repeats an Enter for which the page didn't get an event. */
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
