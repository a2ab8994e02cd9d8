import { afterRenderEffect, Component, ElementRef, inject, input } from '@angular/core';

let count = 0;

/**
 * An error message for the field directly before this component. The field turns red, and screen readers read the
 * message together with the field. The component takes up a line even without a message, so that nothing below moves
 * when a message appears.
 */
@Component({
  selector: 'app-field-error',
  template: '{{ text() }}',
  host: { role: 'alert' },
})
export class FieldErrorComponent {
  /** The message, already translated. Empty if the field has no error. */
  readonly text = input.required<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    element.id ||= `field-error-${count++}`;
    afterRenderEffect(() => void linkToField(element, this.text() !== ''));
  }
}

async function linkToField(message: HTMLElement, isWrong: boolean): Promise<void> {
  const field = message.previousElementSibling as HTMLElement & Partial<HTMLIonInputElement>;
  const typed = (await field.getInputElement?.()) ?? field;
  typed.ariaInvalid = isWrong ? 'true' : null;
  if (isWrong) typed.setAttribute('aria-describedby', message.id);
  else typed.removeAttribute('aria-describedby');
}
