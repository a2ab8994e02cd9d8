import { inject, Service } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationError, NavigationStart, Router } from '@angular/router';
import { fromEvent, merge } from 'rxjs';
import { StorageService } from '../../core/storage/storage-service';
import { sellPageUrl } from '../../registers/sell-page-url';
import { playScanBeep } from '../../sale/play-scan-beep';

const fields = 'input:not([type="radio"], [type="checkbox"]), textarea, select, [contenteditable]';

/** A sell page in front. */
interface TypingTarget {
  /** A dialog or a menu lies above it. */
  readonly isCovered: () => boolean;
  /** Gives the focus to the field that the next character goes to, and what was typed before it was there. */
  readonly receive: (typed?: string) => void;
}

/**
 * A scanner types like a keyboard, wherever the focus is. What no field takes goes to the sell page, or is dropped
 * under a dialog, with the beep. Its Enter would press the button that was tapped last, so until the next tap or Tab
 * it presses none. While a sell page is on its way, all that is typed waits for it, but for what goes into a field
 * that somebody chose meanwhile.
 */
@Service()
export class ScannerTyping {
  private target: TypingTarget | undefined;
  /** Typed for the sell page that is on its way; undefined while there is none. The app may start with one. */
  private early: string | undefined = '';
  /** Was tapped, or got the focus, since the last page began to open. */
  private chosen: EventTarget | undefined;
  /** What became of the code that is being typed: its end is dropped where its beginning was. */
  private typed: 'nothing' | 'received' | 'dropped' | 'ended' = 'nothing';

  constructor() {
    const storage = inject(StorageService);
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (event instanceof NavigationStart) {
          this.chosen = undefined;
          const isSellPageDue = !this.target && event.url.startsWith(sellPageUrl(storage));
          this.early = isSellPageDue ? (this.early ?? '') : undefined;
        } else if (event instanceof NavigationCancel || event instanceof NavigationError) {
          this.early = undefined;
        }
      });

    const on = <Name extends keyof DocumentEventMap>(name: Name) =>
      fromEvent<DocumentEventMap[Name]>(document, name, { capture: true }).pipe(takeUntilDestroyed());
    on('keydown').subscribe((event) => {
      if (event.key === 'Tab') this.typed = 'nothing';
      else if (this.early !== undefined && !this.isForChosenField(event))
        this.early += this.keep(event, this.early);
      else if (this.target) this.give(event, this.target);
      else if (event.key === 'Enter') this.typed = 'nothing';
      else if (isCharacter(event)) this.typed = 'dropped';
    });
    on('pointerdown').subscribe(() => (this.typed = 'nothing'));
    merge(on('pointerdown'), on('focusin')).subscribe((event) => (this.chosen = event.composedPath()[0]));
  }

  /** Until the page is left. */
  goTo(target: TypingTarget): () => void {
    this.target = target;
    if (this.early) target.receive(this.early);
    this.early = undefined;
    return () => {
      if (this.target === target) this.target = undefined;
    };
  }

  private isForChosenField(event: KeyboardEvent): boolean {
    const [element] = event.composedPath();
    return element === this.chosen && isField(element);
  }

  /** The key's character, unless it can only be meant for a button. Nothing else hears of it. */
  private keep(event: KeyboardEvent, before: string): string {
    const character = event.key === 'Enter' ? '\n' : isCharacter(event) ? event.key : '';
    const isDropped = this.typed === 'dropped';
    if (!character || (!isDropped && (before + character).trim() === '')) return '';
    event.preventDefault();
    event.stopPropagation();
    if (character === '\n') this.typed = 'nothing';
    return isDropped ? '' : character;
  }

  private give(event: KeyboardEvent, { isCovered, receive }: TypingTarget): void {
    if (isField(event.composedPath()[0])) return;
    if (event.key === 'Enter' && this.typed !== 'nothing') {
      event.preventDefault();
      if (this.typed === 'dropped') playScanBeep();
      this.typed = 'ended';
    } else if (isCharacter(event) && (event.key !== ' ' || this.typed !== 'nothing')) {
      if (this.typed === 'dropped' || isCovered()) {
        event.preventDefault();
        this.typed = 'dropped';
      } else {
        receive();
        this.typed = 'received';
      }
    }
  }
}

function isField(element: EventTarget | undefined): boolean {
  return element instanceof Element && element.matches(fields);
}

function isCharacter({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key.length === 1 && !altKey && !ctrlKey && !metaKey;
}
