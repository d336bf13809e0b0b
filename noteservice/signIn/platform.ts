/** The authentication platform. It gives apps their own tokens for users who have signed in on its page. */
import { createHash } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { encodeBase64Url } from '../../core/base64';
import { MILLIS_IN_ONE_DAY as DAY, MILLIS_IN_ONE_MINUTE as MINUTE } from '../../core/time';
import { deployment } from '../../protocol/deployment';
import type { Accounts, UserRecord } from '../accounts/accounts';
import type { Journal } from '../journal';
import { digest, newKey, type Signer } from './proofs';

/** The permission of an app, until the user signs out or ends it elsewhere. */
interface Grant {
  userID: number;
  clientID: string;
  /** The digests of the refresh token and of the one before it, which stays valid until the new one has arrived. */
  refresh: string;
  former: string | null;
  isRevoked?: boolean;
}
interface Code {
  userID: number;
  clientID: string;
  redirectUri: string;
  challenge: string;
}
interface AccessClaims {
  sub: string;
  since: number;
  /** The sign-in with which it ends. Without one it opens nothing, and only tells an app that its session has ended. */
  signIn?: string;
  /** The service token that was issued with it. */
  mono_authn_token?: string;
}
export interface Reply {
  status: number;
  body: object;
}
const refused = (error: string, status = 400): Reply => ({ status, body: { error } });

export class Platform {
  private readonly journal: Journal;
  private readonly accounts: Accounts;
  private readonly signer: Signer;
  private readonly baseUrl: string;

  constructor(journal: Journal, accounts: Accounts, signer: Signer, baseUrl: string) {
    this.journal = journal;
    this.accounts = accounts;
    this.signer = signer;
    this.baseUrl = baseUrl;
  }

  configuration(): object {
    const at = (path: string) => `${this.baseUrl}/oxauth/${path}`;
    return {
      issuer: deployment.zir.authUrl,
      authorization_endpoint: at('authorize'),
      token_endpoint: at('restv1/token'),
      revocation_endpoint: at('restv1/revoke'),
      userinfo_endpoint: at('restv1/userinfo'),
      end_session_endpoint: at('end_session'),
      response_types_supported: ['code'],
      code_challenge_methods_supported: ['S256'],
    };
  }

  /** The address to return to. Null for an unknown app, since nothing may be sent to its address. */
  redirectOf(query: URLSearchParams): string | null {
    const { clientID, redirectUri } = deployment.zir;
    const isKnown = query.get('client_id') === clientID && query.get('redirect_uri') === redirectUri;
    return isKnown ? redirectUri : null;
  }
  isOwn(address: string): boolean {
    return address === deployment.zir.redirectUri;
  }
  isComplete(query: URLSearchParams): boolean {
    return (
      query.get('response_type') === 'code' &&
      query.get('code_challenge_method') === 'S256' &&
      Boolean(query.get('code_challenge') && query.get('state'))
    );
  }
  authorize(query: URLSearchParams, user: UserRecord): string {
    const code: Code = {
      userID: user.id,
      clientID: deployment.zir.clientID,
      redirectUri: deployment.zir.redirectUri,
      challenge: query.get('code_challenge')!,
    };
    return this.accounts.tickets.issue('code', code, MINUTE);
  }

  token(form: URLSearchParams): Reply {
    if (form.get('client_id') !== deployment.zir.clientID) return refused('invalid_client', 401);
    switch (form.get('grant_type')) {
      case 'authorization_code': {
        const code = this.accounts.tickets.take<Code>('code', form.get('code') ?? '');
        const challenge = encodeBase64Url(
          createHash('sha256')
            .update(form.get('code_verifier') ?? '')
            .digest(),
        );
        if (!code || code.challenge !== challenge || code.redirectUri !== form.get('redirect_uri'))
          return refused('invalid_grant');
        const id = newKey();
        return this.tokens(id, { userID: code.userID, clientID: code.clientID, refresh: '', former: null });
      }
      case 'refresh_token': {
        const [id, grant] = this.grantOf(form.get('refresh_token') ?? '');
        if (!grant) return refused('invalid_grant');
        // The user has ended the session elsewhere, so there are no more tokens.
        if (grant.isRevoked)
          return { status: 200, body: { access_token: this.accessToken(grant.userID, {}) } };
        return this.tokens(id, grant, digest(form.get('refresh_token')!));
      }
      default:
        return refused('unsupported_grant_type');
    }
  }
  private grantOf(refreshToken: string): [id: string, grant: Grant | undefined] {
    const id = refreshToken.split('.')[0]!;
    const grant = this.journal.table<Grant>('grants').get(id);
    const isGood = grant && [grant.refresh, grant.former].includes(digest(refreshToken));
    return [id, isGood ? grant : undefined];
  }
  /** Valid until it expires, or until the sign-in or all of the user's tokens are ended. */
  accessToken(userID: number, claims: Omit<AccessClaims, 'sub' | 'since'>, life = DAY): string {
    const since = this.accounts.byID(userID)?.accessTokensSince ?? 0;
    return this.signer.sign('access', { sub: String(userID), since, ...claims }, life);
  }
  private tokens(id: string, grant: Grant, used: string | null = null): Reply {
    const refreshToken = `${id}.${newKey()}`;
    const next = { ...grant, refresh: digest(refreshToken), former: used };
    this.journal.commit(() => this.journal.set('grants', id, next));
    const serviceToken = this.accounts.newToken(grant.userID, id, DAY, { grant: id });
    return {
      status: 200,
      body: {
        access_token: this.accessToken(grant.userID, {
          mono_authn_token: serviceToken,
          signIn: this.accounts.signInOf(serviceToken),
        }),
        refresh_token: refreshToken,
        token_type: 'Bearer',
        expires_in: DAY / 1000,
      },
    };
  }

  /** Revoking a refresh token ends everything that came from it. An access token ends with its service token. */
  revoke(form: URLSearchParams): Reply {
    const token = form.get('token') ?? '';
    const [id, grant] = this.grantOf(token);
    if (grant) this.end(id);
    const claims = this.signer.read<AccessClaims>('access', token);
    if (claims?.mono_authn_token) this.accounts.revoke(claims.mono_authn_token);
    return { status: 200, body: {} };
  }
  end(id: string): void {
    this.journal.commit(() => {
      this.journal.set('grants', id, null);
      this.accounts.endGrant(id);
    });
  }
  /**
   * Ends all sessions of a user but those of the device that has the token `spared`. Each app finds out when it asks for new
   * tokens.
   */
  revokeAll(userID: number, spared?: string): void {
    const sparedGrant = spared && this.accounts.session(spared).grant;
    this.journal.commit(() => {
      for (const [id, grant] of [...this.journal.table<Grant>('grants')])
        if (grant.userID === userID && id !== sparedGrant)
          this.journal.set('grants', id, { ...grant, isRevoked: true });
      this.accounts.endSessions(userID, 'revoked', spared);
    });
  }

  userInfo(req: IncomingMessage): Reply {
    const user = this.bearer(req);
    return user
      ? { status: 200, body: { sub: String(user.id), email: user.email, name: user.name } }
      : refused('invalid_token', 401);
  }
  /** The user whose access token the request has. */
  bearer(req: IncomingMessage): UserRecord | undefined {
    const token = /^Bearer (.+)$/i.exec(req.headers.authorization ?? '')?.[1];
    const claims = token ? this.signer.read<AccessClaims>('access', token) : null;
    const isSignedIn = claims?.signIn !== undefined && this.accounts.hasSession(claims.signIn);
    const user = isSignedIn ? this.accounts.byID(Number(claims.sub)) : undefined;
    return user && claims?.since === (user.accessTokensSince ?? 0) ? user : undefined;
  }
}
