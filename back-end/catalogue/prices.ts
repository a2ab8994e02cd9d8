import { round } from '../amounts';
import type { Taxation } from '../sign-in/taxes';

// Prices are kept without tax and with enough decimals to give back exactly what was typed.

export function withoutTax(price: number, taxation: Taxation, taxRate: number): number {
  return taxation === 'Inclusive' ? round(price / (1 + taxRate / 100), 10) : price;
}

export function asEntered(price: number, taxation: Taxation, taxRate: number): number {
  return taxation === 'Inclusive' ? round(price * (1 + taxRate / 100), 8) : price;
}
