import { expect, it } from 'vitest';
import { findSalesmen } from './find-salesmen';

it('finds active users by a part of their name, and lists the selected user first', () => {
  const user = (id: number, name: string, status = 'Active') => ({ id, name, status });
  const users = [user(1, 'Noura'), user(2, 'Omar'), user(3, 'Amal', 'Inactive'), user(4, 'Salma')];
  const found = (term: string, selected?: number) =>
    findSalesmen(users, term, selected).map(({ name }) => name);
  expect(found('')).toEqual(['Noura', 'Omar', 'Salma']);
  expect(found('MA', 4)).toEqual(['Salma', 'Omar']);
  expect(found('x', 4)).toEqual([]);
});
