import { parseJson } from '../core/storage/parse-json';

/** The fields of an identity token that the app reads. */
export interface IdentityClaims {
  /** The ID of the user. It is the same in all tokens of this user. */
  readonly sub: string;
  /** When the token was issued, in seconds since 1970, according to the clock of the sign-in service. */
  readonly iat: number;
}

export function identityClaims(token: string | null): IdentityClaims | null {
  const claims = token?.split('.')[1]?.replaceAll('-', '+').replaceAll('_', '/');
  return parseJson<IdentityClaims>(claims ? atob(claims) : null);
}
