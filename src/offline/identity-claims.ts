import { parseJson } from '../core/storage/parse-json';

/** What an identity token says of itself. */
export interface IdentityClaims {
  /** the user: the same in every token of theirs */
  readonly sub: string;
  /** when it was issued, by the pool's clock, in seconds */
  readonly iat: number;
}

export function identityClaims(token: string | null): IdentityClaims | null {
  const claims = token?.split('.')[1]?.replaceAll('-', '+').replaceAll('_', '/');
  return parseJson<IdentityClaims>(claims ? atob(claims) : null);
}
