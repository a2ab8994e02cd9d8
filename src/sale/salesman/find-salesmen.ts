import type { StoreUser } from '../../core/settings/setting-service';

const MOST_FOUND = 50;

/** The users who sell and have the term in their names, the selected one first. */
export function findSalesmen(
  users: readonly StoreUser[],
  term: string,
  selectedId?: number,
): readonly StoreUser[] {
  const active = users.filter(({ status }) => status === 'Active');
  const found = term
    ? active.filter(({ name }) => name?.toLowerCase().includes(term.toLowerCase())).slice(0, MOST_FOUND)
    : active;
  return [...found.filter(({ id }) => id === selectedId), ...found.filter(({ id }) => id !== selectedId)];
}
