/*
 * Runs findSalesmen on four users, one of them inactive, with an empty term, with a term in
 * another letter case plus a selected user, and with a term nobody matches.
 */
import { expect, it } from 'vitest';
import { findSalesmen } from './find-salesmen';

it('lists the active users whose name contains the search text, with the selected user at the top', () => {
  const user = (id: number, name: string, status = 'Active') => ({ id, name, status });
  const users = [user(1, 'Noura'), user(2, 'Omar'), user(3, 'Amal', 'Inactive'), user(4, 'Salma')];
  const found = (term: string, selected?: number) =>
    findSalesmen(users, term, selected).map(({ name }) => name);
  expect(found('')).toEqual(['Noura', 'Omar', 'Salma']);
  expect(found('MA', 4)).toEqual(['Salma', 'Omar']);
  // Being selected doesn't exempt a user from the search: Salma's name contains no "x".
  expect(found('x', 4)).toEqual([]);
});
