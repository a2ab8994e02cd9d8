import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

/** What a token may be used for: a document-store token opens no shop data, and the other way round. */
export type TokenUse = 'id' | 'access' | 'refresh' | 'documents' | 'document-session' | 'download';

export interface Claims {
  /** Id of the user as text; for downloads the name of what may be fetched. */
  readonly sub: string;
  readonly email?: string;
  readonly token_use: TokenUse;
  /** Raised to make every earlier token of the user worthless. */
  readonly generation: number;
  /** Seconds since 1970. */
  readonly iat: number;
  readonly exp: number;
}

/** Issues and reads signed tokens. The key lives as long as the process: after a restart everyone signs in anew. */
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

  /** The claims of a token that is genuine, meant for this use and not expired. */
  read(token: string, use: TokenUse): Claims | undefined {
    const [header, payload, signature, ...rest] = token.split('.');
    if (!header || !payload || !signature || rest.length > 0) return undefined;
    const expected = this.sign(`${header}.${payload}`);
    const given = Buffer.from(signature, 'base64url');
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    // The signature proves that the payload was written by issue().
    const claims = JSON.parse(Buffer.from(payload, 'base64url').toString()) as Claims;
    const valid =
      claims.token_use === use &&
      claims.exp * 1000 > Date.now() &&
      claims.generation === this.generationOf(claims.sub);
    return valid ? claims : undefined;
  }

  /** Makes every token issued to the user so far worthless. */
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
