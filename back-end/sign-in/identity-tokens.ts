import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

/** What a token may be used for. For example, a token for downloads isn't accepted for any other request. */
export type TokenUse = 'id' | 'access' | 'refresh' | 'documents' | 'document-session' | 'download';

export interface Claims {
  /**
   * The ID of the user. In a token that only allows the download of a file, this is the `schemaName` of the merchant
   * instead.
   */
  readonly sub: string;
  readonly email?: string;
  readonly token_use: TokenUse;
  /**
   * How many times the user's tokens had been revoked before this token was issued. After the next revocation, this
   * token is no longer valid.
   */
  readonly generation: number;
  /** When the token was issued, in seconds since 1970. */
  readonly iat: number;
  readonly exp: number;
}

/**
 * Issues and checks signed tokens. The key for the signatures is created when the back end starts, so users have to
 * sign in again after a restart.
 */
export class IdentityTokens {
  private readonly key = randomBytes(32);
  private readonly generations = new Map<string, number>();

  issue(use: TokenUse, sub: string, lifetimeSeconds: number, email?: string): string {
    const iat = Math.floor(Date.now() / 1000);
    const claims: Claims = {
      sub,
      ...(email === undefined ? {} : { email }),
      token_use: use,
      generation: this.generationOf(sub),
      iat,
      exp: iat + lifetimeSeconds,
    };
    const unsigned = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
    return `${unsigned}.${this.sign(unsigned).toString('base64url')}`;
  }

  /**
   * Returns the claims of a token, or `undefined` if the token is forged, expired, revoked or was issued for another
   * purpose.
   */
  read(token: string, use: TokenUse): Claims | undefined {
    const [header, payload, signature, ...rest] = token.split('.');
    if (!header || !payload || !signature || rest.length > 0) return undefined;
    const expected = this.sign(`${header}.${payload}`);
    const given = Buffer.from(signature, 'base64url');
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    // The valid signature proves that `issue` created this payload, so it has the type `Claims`.
    const claims = JSON.parse(Buffer.from(payload, 'base64url').toString()) as Claims;
    const valid =
      claims.token_use === use &&
      claims.exp * 1000 > Date.now() &&
      claims.generation === this.generationOf(claims.sub);
    return valid ? claims : undefined;
  }

  /** Invalidates all tokens that the user has received so far. */
  expire(sub: string): void {
    this.generations.set(sub, this.generationOf(sub) + 1);
  }

  private generationOf(sub: string): number {
    return this.generations.get(sub) ?? 0;
  }

  private sign(text: string): Buffer {
    return createHmac('sha256', this.key).update(text).digest();
  }
}

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}
