import { afterRenderEffect, Component, ElementRef, inject, input } from '@angular/core';

let count = 0;

/**
 * Stands right after a field and says what is wrong with it: the field turns red, and a screen reader
 * reads the message with it. Keeps its line while there is none.
 */
@Component({
  selector: 'app-field-error',
  template: '{{ text() }}',
  host: { role: 'alert' },
})
export class FieldErrorComponent {
  /** translated; empty while the field is right */
  readonly text = input.required<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    element.id ||= `field-error-${count++}`;
    afterRenderEffect(() => void tie(element, this.text() !== ''));
  }
}

async function tie(message: HTMLElement, isWrong: boolean): Promise<void> {
  const field = message.previousElementSibling as HTMLElement & Partial<HTMLIonInputElement>;
  const typed = (await field.getInputElement?.()) ?? field;
  typed.ariaInvalid = isWrong ? 'true' : null;
  if (isWrong) typed.setAttribute('aria-describedby', message.id);
  else typed.removeAttribute('aria-describedby');
}
