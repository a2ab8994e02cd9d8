/*
 * Narrows the shop's users by status and then by name, and finally moves the selected user to the
 * front.
 */
import type { StoreUser } from '../../core/settings/setting-service';

const MAX_FOUND = 50;

/** Returns the active users whose names contain the term, the selected user first. */
export function findSalesmen(
  users: readonly StoreUser[],
  term: string,
  selectedId?: number,
): readonly StoreUser[] {
  const active = users.filter(({ status }) => status === 'Active');
  // The limit comes before the reordering, so a selected user who is the 51st match is dropped. An
  // empty term skips the limit.
  const found = term ? active.filter((user) => isNamed(user, term)).slice(0, MAX_FOUND) : active;
  return [...found.filter(({ id }) => id === selectedId), ...found.filter(({ id }) => id !== selectedId)];
}

function isNamed({ name }: { readonly name?: string | null }, term: string): boolean {
  return name?.toLowerCase().includes(term.toLowerCase()) ?? false;
}
