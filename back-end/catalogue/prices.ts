import { round } from '../amounts';
import type { Taxation } from '../sign-in/taxes';

// Prices are stored without tax. They have ten decimals, so that adding the tax gives exactly the price that the
// merchant entered.

export function withoutTax(price: number, taxation: Taxation, taxRate: number): number {
  return taxation === 'Inclusive' ? round(price / (1 + taxRate / 100), 10) : price;
}

export function asEntered(price: number, taxation: Taxation, taxRate: number): number {
  return taxation === 'Inclusive' ? round(price * (1 + taxRate / 100), 8) : price;
}
