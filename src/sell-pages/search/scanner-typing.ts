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
 * How long the app waits for the next keystroke, in milliseconds, before it treats the text as typed by a person. After
 * keystrokes as fast as a scanner's, the app waits longer (`MAX_SCAN_PAUSE_MS`), because a scanner may pause within a
 * code.
 */
const TYPING_END_MS = 100;
/**
 * If the focus moves to another field during a scan, the next keystroke still counts as part of the scan if it comes
 * within this many milliseconds. After a longer pause, the app assumes that a person changed the field.
 */
const FIELD_CHANGE_MS = 150;
/** The minimum length of a scanned code that doesn't end with Enter. Shorter text is treated as typed by the user. */
const MIN_LENGTH_WITHOUT_ENTER = 8;

const modifiers = ['Shift', 'CapsLock', 'NumLock', 'Control', 'Alt', 'AltGraph', 'Meta'];

interface SellPage {
  /** The header of the sell page, which contains the search field. */
  readonly header: Element;
  readonly sell: (code: string) => void;
  /**
   * Moves the focus to the search field and writes `typed` into this field. Called when the user types while no field
   * has the focus.
   */
  readonly receive: (typed: string) => void;
}

const nothing = { codes: [], text: '' };

interface PlacedKey extends TypedKey {
  /** The focused field with the text that it had before the keystroke. `undefined` if no field had the focus. */
  readonly place: FieldState | undefined;
  /**
   * Whether the app has held the keystroke back, because it may belong to a scanned code. If so, the field hasn't
   * received the character yet.
   */
  readonly isHeld: boolean;
}

/**
 * Decides whether keystrokes are a scanned code or typed text, and which field or page receives them. A handheld
 * scanner works like a keyboard, so its code arrives as keystrokes in the focused element.
 *
 * Normally, the app adds the product with the scanned code to the cart, and removes the code from any field that has
 * received part of it. But if a text field other than the search field has the focus during the whole scan, the code
 * stays in this field, and no product is added.
 *
 * While a sell page is opening, keystrokes are held back for that page. If the user taps or focuses a field in the
 * meantime, the next keystrokes go to that field instead.
 */
@Service()
export class ScannerTyping {
  private readonly overlays = inject(OverlayService);
  private readonly scan = inject(ScanUnderWay);

  private page: SellPage | undefined;
  /**
   * Codes and text that the user enters while a sell page is opening. The page receives them as soon as it is open.
   * `undefined` if no sell page is opening. The initial value isn't `undefined`, because the first page after the start
   * of the app may be a sell page.
   */
  private waitingInput: { readonly codes: readonly string[]; readonly text: string } | undefined = nothing;
  /**
   * The field that the user tapped or focused while a sell page was opening. During that time, the app holds back
   * keystrokes for the sell page, because they may be a scanned code. Keystrokes in this field are an exception: they
   * stay in the field.
   */
  private chosenElement: EventTarget | undefined;

  /** The latest keystrokes, which may turn out to be a scanned code. After a long pause, the list is emptied. */
  private keys: readonly PlacedKey[] = [];
  private endedAt = -Infinity;
  private decisionTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Reports that the scan has ended. A payment that was started during the scan waits for this, so that the scanned
   * product is still included in the sale. `undefined` if no scan is in progress.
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
   * Call this when a sell page has opened. The page then receives scanned codes and typed text, including everything
   * that was entered while the page was opening. Call the returned function when the user leaves the page.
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
    // If this key comes too late to be from a scanner, a person is typing, so write the characters that were held back.
    // Example: the cashier types "35". The app holds back the "3", because it could be the start of a scanned code.
    // When the "5" comes too late for a scanner, the app writes the "3", and the browser writes the "5" as usual.
    if ((isFromPerson && !this.waitingInput) || !key.text) this.treatAsTyped();
    const field = this.fieldInUse() ?? this.fieldToRead(key);
    const isFirst = this.keys.length === 0;
    // The user can press a focused button with the space bar. So let the browser handle a space if no text field has
    // the focus.
    if (!field && key.text === ' ' && isFirst) return;
    // Hold back keystrokes that may belong to a scanned code. Once a person has started to type in a field, the field
    // receives the next keystrokes without a delay.
    const isHeld = !!key.text && (!field || (this.mustHoldBackKeys(field) && (isFirst || !isFromPerson)));
    if (isHeld) suppress(event);
    this.add(key, field, isHeld);
  }

  /**
   * Moves the focus to the search field if a key's letters would otherwise be lost. Some keys write two Arabic letters
   * at once, and the browser may not tell the app which ones. The browser only writes them into the focused field, so
   * the app reads them there. Returns the search field, or `undefined` if the focus wasn't moved.
   */
  private fieldToRead({ text, latin }: TypedKey): TypedField | undefined {
    if (text || !latin || !this.isPageFree()) return undefined;
    this.page?.receive('');
    return this.fieldInUse();
  }

  /**
   * Prepares a text field to catch the codes that the cashier scans while the browser is printing. The page gets no key
   * events during this time, but a text field still receives the characters. After printing, the app reads the codes
   * from the field.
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

  /**
   * Handles the text that was typed or scanned while the browser was printing. The page got no key events for this
   * text, so this method treats each character as a keystroke that arrives now.
   */
  private onCaughtText(typed: string, field: TypedField | undefined): void {
    const at = performance.now();
    const last = this.keys.at(-1);
    // Treat a code as one scan even if printing interrupts it. Characters that are scanned during printing reach the
    // app only after printing, so there is a long gap in the middle of the code. Close the gap by adding its length to
    // the times of the earlier keystrokes.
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
    // Recognise a slow scanner by where its keystrokes went, because it types no faster than a person. A person focuses
    // one field and types the whole text there. So if the focus changed in the middle of the text, or if no field had
    // the focus, the text came from a scanner.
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
    // On a busy device, the first timeout may end before the app has handled all key events. The second timeout lets
    // the app handle the remaining ones before `decide` is called.
    this.decisionTimer = setTimeout(
      () => (this.decisionTimer = setTimeout(() => this.decide())),
      mayFalter ? MAX_SCAN_PAUSE_MS : TYPING_END_MS,
    );
  }

  /**
   * Decides whether the latest keystrokes are a scanned code or typed text. Called when no other keystroke has followed
   * for a while.
   */
  private decide(): void {
    const untaken = this.hasNoReceiver() ? this.latestBurst() : [];
    const code = [scannedOf(this.keys), untaken].find(({ length }) => length >= MIN_LENGTH_WITHOUT_ENTER);
    // Treat the code as a scanned product, unless the scanner typed all of it into one text field, such as a field for
    // notes. In that case, leave the code there, because the cashier probably wanted it there. It doesn't matter which
    // field has the focus now.
    if (code && !this.belongsToField(code, code.at(-1)?.place?.field)) this.treatAsScanned(code);
    else {
      this.treatAsTyped();
      if (!code) return;
      this.decode(code);
      // The code is complete, so forget its keystrokes. Otherwise, `decode` would write the code into the field again
      // after the next keystroke, and overwrite newer text.
      this.keys = [];
    }
  }

  /**
   * Corrects a scanned code that appears in a text field as Arabic letters and digits. This happens if the device's
   * keyboard is set to Arabic. Only needed for codes that stay in the field as text, such as in a field for notes.
   */
  private decode(scanned: readonly PlacedKey[]): void {
    const place = scanned[0]?.place;
    if (!place || !scanned.every(isReadable)) return;
    const code = codeOf(scanned);
    if (code !== textOf(scanned)) writeInto(place, code);
  }

  /**
   * Decides whether the keystrokes before `latest` are a complete scanned code or typed text. This is needed because
   * some scanners don't send Enter after a code, so the next input follows without a separator.
   */
  private decideEarlierKeys(latest: readonly PlacedKey[]): void {
    const earlier = this.keys.slice(0, -latest.length);
    if (!earlier.some(({ isHeld }) => isHeld)) return;
    this.keys = earlier;
    this.decide();
    this.keys = latest;
  }

  /**
   * Assumes for now that a person typed the latest keystrokes, and writes any held-back characters into the fields in
   * which they were typed. Keeps the keystrokes in `keys`, in case the next ones show that they were the start of a
   * scanned code after all.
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
   * Moves the typed text into the search field of the sell page. Returns the earlier state of the search field, which
   * is restored if the text turns out to be the start of a scanned code.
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

  /**
   * Lets a waiting payment continue. A payment waits until the app knows whether the latest keystrokes were a scanned
   * code, because the code could add another product to the sale.
   */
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
    // Return the focused field only if the user can type in it: either the dialog in front is waiting for an answer
    // ('question'), or nothing covers the field. A dialog that is busy or closing doesn't accept typing.
    const isOpen = this.overlays.inFront() === 'question' || this.overlays.isInFront(element);
    return isOpen ? element : undefined;
  }

  /**
   * Whether a scanned code stays as text in the focused field. Otherwise, the product with this code is added to the
   * cart.
   */
  private belongsToFocusedField(keys: readonly PlacedKey[]): boolean {
    const field = this.fieldInUse();
    return !!field && this.overlays.isInFront(field) && this.belongsToField(keys, field);
  }

  /**
   * Whether a scanned code stays in this field as text, for example in a field for notes. Otherwise, the app removes
   * the code and adds the product to the cart.
   */
  private belongsToField(keys: readonly PlacedKey[], field: TypedField | undefined): boolean {
    if (!field || keys.some(({ place }) => place?.field !== field)) return false;
    // Return `true` to leave the code in the field. Do this if some of the scanner's keystrokes couldn't be read,
    // because a search for the incomplete code would find nothing. Also do this if the field is meant for text, such as
    // a note, and isn't the search field.
    return !keys.every(isReadable) || (isForTexts(field) && !this.isSearch(field));
  }

  /**
   * Whether the app holds back keystrokes for this field while they may belong to a scanned code. In a field for
   * numbers, the code would change an amount. In the search field, the code would start a search, and the search
   * results would hide the other products.
   */
  private mustHoldBackKeys(field: TypedField): boolean {
    return isForNumbers(field) || this.isSearch(field);
  }

  private isSearch(field: TypedField): boolean {
    return !!this.page?.header.contains(field);
  }

  /**
   * Whether the search has already added the product whose code was entered last. The search doesn't wait long for an
   * Enter: after a short pause, it adds the product and clears the search field. If the scanner sends the Enter later,
   * this Enter must not add the product again.
   */
  private isSoldBySearch(): boolean {
    const last = this.keys.at(-1);
    return !!last?.place && !last.isHeld && this.isSearch(last.place.field) && last.place.field.value === '';
  }

  private isPageFree(): boolean {
    return !!this.page && this.overlays.inFront() === 'nothing';
  }

  /**
   * Whether the last character was typed while no field had the focus. As soon as the app has moved the character to
   * the search field, the result is `false`.
   */
  private hasNoField(): boolean {
    const last = this.keys.at(-1);
    return !!last && !last.place;
  }

  /**
   * Returns `true` if the latest keystroke would be lost, because nothing on the screen accepts text. This is the case,
   * for example, while a dialog without a text field is open.
   */
  private hasNoReceiver(): boolean {
    return this.hasNoField() && !this.waitingInput && !this.isPageFree();
  }

  /**
   * Whether a scanner may be in the middle of sending a code at the time `now`. This is the case if the last keystroke
   * was only a moment earlier, or if the last keystrokes are already known to come from a scanner.
   */
  private mayBeScanned(now: number, keys = this.keys): boolean {
    const last = keys.at(-1);
    return !!last && (now - last.at <= MAX_SCANNER_GAP_MS || scannedOf(keys).length > 0);
  }

  /**
   * Whether the last keystrokes are an amount that a person has typed. If the user then taps a button such as
   * "Confirm", the app must use this amount, even if the user has typed as fast as a scanner.
   */
  private isAmountTyped(now: number): boolean {
    const last = this.keys.at(-1);
    if (!last?.place || !isForNumbers(last.place.field)) return false;
    const isScanned = this.mayBeScanned(now) && this.mayBeScanned(last.at, this.keys.slice(0, -1));
    return now - last.at > TYPING_END_MS || !isScanned;
  }

  /**
   * Returns the keystrokes since the last pause that was longer than `FIELD_CHANGE_MS`. Returns an empty list if the
   * browser didn't report which keys were pressed, as with a phone's on-screen keyboard.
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

/**
 * Simulates the Enter at the end of a scanned code. If a scanner sends this Enter while the browser is printing, the
 * page gets no event for it, only a line break in the scanned text.
 */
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
