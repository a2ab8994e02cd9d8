import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { playScanBeep } from '../../sale/play-scan-beep';

const fields = 'input:not([type="radio"], [type="checkbox"]), textarea, select, [contenteditable]';

interface TypingTarget {
  /** Another page has the keys. */
  readonly isLeft: () => boolean;
  /** A dialog or a menu lies above it. */
  readonly isCovered: () => boolean;
  /** Gives the focus to the field that the character of this key goes to. */
  readonly receive: () => void;
}

/**
 * A scanner types like a keyboard, wherever the focus is. What no field takes goes to the target, or is dropped
 * under a dialog, with the beep. Its Enter would press the button that was tapped last, so until the next tap or Tab
 * it presses none.
 */
export function catchTyping({ isLeft, isCovered, receive }: TypingTarget): void {
  let typed: 'nothing' | 'received' | 'dropped' | 'ended' = 'nothing';

  const onKey = (event: KeyboardEvent) => {
    const [element] = event.composedPath();
    if (isLeft() || (element instanceof Element && element.matches(fields))) return;
    if (event.key === 'Enter' && typed !== 'nothing') {
      event.preventDefault();
      if (typed === 'dropped') playScanBeep();
      typed = 'ended';
    } else if (isCharacter(event) && (event.key !== ' ' || typed !== 'nothing')) {
      // The end of a code whose beginning was dropped is another code.
      if (typed === 'dropped' || isCovered()) {
        event.preventDefault();
        typed = 'dropped';
      } else {
        receive();
        typed = 'received';
      }
    }
  };
  const forget = () => (typed = 'nothing');

  const on = <Name extends keyof DocumentEventMap>(name: Name) =>
    fromEvent<DocumentEventMap[Name]>(document, name, { capture: true }).pipe(takeUntilDestroyed());
  on('keydown').subscribe((event) => (event.key === 'Tab' ? forget() : onKey(event)));
  on('pointerdown').subscribe(forget);
}

function isCharacter({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key.length === 1 && !altKey && !ctrlKey && !metaKey;
}
