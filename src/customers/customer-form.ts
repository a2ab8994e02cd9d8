import { resource, type Signal, type WritableSignal } from '@angular/core';
import {
  disabled,
  type FieldTree,
  form,
  maxLength,
  minLength,
  pattern,
  required,
  type SchemaPath,
  validate,
  validateAsync,
} from '@angular/forms/signals';
import type { Observable } from 'rxjs';
import { answerOf } from '../core/http/answer-of';
import { ValidationPatterns, wholeValue } from '../core/text/validation-patterns';
import type { CustomerService } from './customer-service';
import type { CustomerForm } from './new-customer';

/**
 * The time limit for the request that checks whether another customer already has the entered code or phone number. If
 * the back end doesn't respond in time, the form accepts the value, because the back end checks it again when the
 * customer is saved.
 */
const CHECK_LIMIT_MS = 5_000;

interface CustomerFormOptions {
  readonly customers: CustomerService;
  /** Whether the customer's code comes from the back end. The cashier can't change such a code. */
  readonly isCodeLocked: Signal<boolean>;
  /**
   * The number of failed attempts to save the customer. After each failed attempt, the form checks again whether
   * another customer has the same code or phone number.
   */
  readonly checkCount: Signal<number>;
}

/**
 * Creates the form for a new customer, with its validation rules. The error messages are translation keys. An error
 * without a message isn't shown, but it still prevents the customer from being saved.
 */
export function customerForm(
  values: WritableSignal<CustomerForm>,
  { customers, isCodeLocked, checkCount }: CustomerFormOptions,
): FieldTree<CustomerForm> {
  const unlessTaken = (
    path: SchemaPath<string>,
    message: string,
    findHolder: (text: string) => Observable<unknown>,
  ) =>
    validateAsync(path, {
      params: ({ value }) => ({ text: value(), attempt: checkCount() }),
      factory: (params) =>
        resource({ params, loader: ({ params: { text } }) => answerOf(findHolder(text), CHECK_LIMIT_MS) }),
      onSuccess: (holder) => (holder ? { kind: 'taken', message } : undefined),
      onError: () => undefined,
    });

  return form(values, (path) => {
    disabled(path.code, { when: isCodeLocked });
    notBlank(path.code);
    minLength(path.code, 4, { message: 'The code must be more than 4 char' });
    unlessTaken(path.code, 'Customer Code is already exist', (code) => customers.getCustomerByCode(code));

    notBlank(path.name, 'This field can’t be empty');

    required(path.mobileNumber, { message: 'This field can’t be empty' });
    const isPhoneNumber = wholeValue(ValidationPatterns.phoneNumber);
    validate(path.mobileNumber, ({ value }) => (!value() || isPhoneNumber.test(value()) ? [] : phoneErrors));
    unlessTaken(path.mobileNumber, 'This Mobile is already exist', (number) =>
      customers.getCustomerByMobile(number),
    );

    pattern(path.email, wholeValue(ValidationPatterns.email), { message: 'Please enter valid email' });
    const fourDigits = wholeValue(ValidationPatterns.acceptfourNumber);
    pattern(path.buildingNo, fourDigits, { message: 'Accepts only 4 digit number' });
    pattern(path.additionalNumber, fourDigits, { message: 'Accepts only 4 digit number' });
    maxLength(path.zip, 5, { message: 'Maximum 5 digits allowed' });
  });
}

const phoneErrors = [
  'Accepts only 9 and 10 digit number if starts 5 or 0 respectively.',
  'Or only 12, 13 and 14 digit number if starts 9665, +9665, or 009665 respectively.',
].map((message) => ({ kind: 'pattern', message }));

function notBlank(path: SchemaPath<string>, message?: string): void {
  validate(path, ({ value }) => (value().trim() ? undefined : { kind: 'whitespace', message }));
}
