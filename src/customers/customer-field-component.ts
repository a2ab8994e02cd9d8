/*
 * Shows one text field of the customer form with its clear button, warning icon and error
 * messages. The parent passes the whole form and a field name, and `state` picks that field's
 * state, which the template reads. Typed text passes through `accept` into both the input and the
 * form, and the form's validation then leads back to the error text.
 */
import { Component, computed, input } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { alertCircleOutline } from 'ionicons/icons';
import { ClearButtonComponent } from '../components/clear-button-component';
import { FieldErrorComponent } from '../components/field-error-component';
import { injectText } from '../core/text/inject-text';
import type { CustomerForm } from './new-customer';

@Component({
  selector: 'app-customer-field',
  template: `
    <ion-input
      fill="outline"
      labelPlacement="floating"
      autocomplete="off"
      enterkeyhint="next"
      [type]="type()"
      [label]="label()"
      [readonly]="state().disabled()"
      [value]="state().value()"
      (ionInput)="write($event.target)"
      (ionBlur)="state().markAsTouched()"
    >
      @if (state().value() && !state().disabled()) {
        <app-clear-button slot="end" (click)="state().value.set('')" />
      } @else if (state().touched() && state().invalid()) {
        <ion-icon slot="end" color="danger" [icon]="alertIcon" aria-hidden="true" />
      }
    </ion-input>
    <app-field-error [text]="error()" />
  `,
  styles: `
    /* In Arabic, align phone numbers to the right like other fields, although digits run from left to right. */
    ion-input {
      text-align: -webkit-match-parent;
      text-align: match-parent;
    }
  `,
  imports: [ClearButtonComponent, FieldErrorComponent, IonIcon, IonInput],
})
export class CustomerFieldComponent {
  private readonly text = injectText();
  protected readonly alertIcon = alertCircleOutline;

  readonly form = input.required<FieldTree<CustomerForm>>();
  readonly name = input.required<keyof CustomerForm>();
  /** The translated label, not its translation key. */
  readonly label = input.required<string>();
  readonly type = input<'text' | 'tel' | 'email'>('text');
  /** Corrects the text after each keystroke, for example by converting Arabic digits to Western digits. */
  readonly accept = input((typed: string) => typed);

  /**
   * The first call selects the field by name and the last call reads its state, so the result
   * follows a change of either input.
   */
  protected readonly state = computed(() => this.form()[this.name()]());
  /** The error messages for this field as one string. It is empty until the user has typed something into the form. */
  protected readonly error = computed(() => {
    // This reads the state of the whole form, not of this field. Typing in one field therefore
    // also reveals the errors of fields that the user hasn't reached yet.
    if (!this.form()().dirty()) return '';
    // `flatMap` drops errors without a message, because an empty array adds nothing. Such a field
    // is still invalid.
    const messages = this.state()
      .errors()
      .flatMap(({ message }) => message ?? []);
    return messages.map((message) => this.text(message)).join(' ');
  });

  protected write(field: HTMLIonInputElement): void {
    const accepted = this.accept()(String(field.value ?? ''));
    // Write the corrected text back to the input directly. If `accept` removes the typed
    // character, the form's value stays the same, so the `[value]` binding wouldn't update and the
    // character would remain visible.
    field.value = accepted;
    this.state().value.set(accepted);
    // Setting the value doesn't mark the field as dirty, and `error` stays empty until the form is
    // dirty.
    this.state().markAsDirty();
  }
}
