import { Pipe, type PipeTransform } from '@angular/core';
import { formatAmount } from './money-helpers';

const wholeNumbers = new Intl.NumberFormat('ja-JP', { maximumSignificantDigits: 21 });

/** Formats an amount. Whole numbers are shown without decimals ("1,000"), and other amounts with two ("12.50"). */
@Pipe({ name: 'amountFormat' })
export class AmountFormatPipe implements PipeTransform {
  transform(value: number | null | undefined): string {
    if (value === null || value === undefined) return '';
    if (Number.isInteger(value)) return value >= 1000 ? wholeNumbers.format(value) : String(value);
    return formatAmount(value).replace(/\.00$/, '');
  }
}
