/*
 * Builds the authorization request of a sign-in with PKCE, and supplies the random texts and the
 * hash for it. A request starts without a challenge; `setupCodeVerifier` then fills in the state,
 * the verifier and the challenge, and has to finish before the address is built. The challenge
 * goes into `extras`, which the address shows, the verifier into `internal`, which it doesn't.
 */
import { encodeBase64Url } from '../../core/base64';
import { createLogger } from '../../core/logger';
import { sha256Bytes } from '../../core/sha256';
import type { AuthorizationRequest, CryptoUtils, StringMap } from './oauth';

const logger = createLogger('zir');

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

export class VelloraZirCryptoUtils implements CryptoUtils {
  generateRandom(length: number): string {
    let text = '';
    // There are 62 letters, and 248 is 4 × 62, so each letter belongs to exactly four of the
    // accepted bytes: 247 gives index 61, the last one. Rejected bytes leave the text short, hence
    // the outer loop.
    while (text.length < length)
      // The last few values would make the first letters more likely than the others.
      for (const byte of crypto.getRandomValues(new Uint8Array(length)))
        if (byte < 248 && text.length < length) text += LETTERS[byte % LETTERS.length];
    return text;
  }
  async generateRandomPromisified(length: number): Promise<string> {
    return this.generateRandom(length);
  }
  async deriveChallenge(verifier: string): Promise<string> {
    // The 32 bytes of the hash become 43 letters without padding, the form that the method `S256`
    // stands for.
    return encodeBase64Url(sha256Bytes(verifier));
  }
}

const STATE_LENGTH = 10;
/**
 * The greatest length that PKCE allows for a verifier.
 */
const VERIFIER_LENGTH = 128;

interface ZIRAuthnRequestValues {
  client_id: string;
  redirect_uri: string;
  scope: string;
  response_type?: string;
  state?: string;
  extras?: StringMap;
  internal?: StringMap;
}

export class ZIRAuthnRequest implements AuthorizationRequest {
  readonly clientId: string;
  readonly redirectUri: string;
  readonly scope: string;
  readonly responseType: string;
  readonly statePromise: Promise<string>;
  /**
   * Empty until `setupCodeVerifier` has run, unless the caller gave a state.
   */
  state: string;
  readonly extras: StringMap;
  readonly internal: StringMap;
  private readonly zirCrypto: CryptoUtils;
  private verifying: Promise<void> | null = null;

  constructor(values: ZIRAuthnRequestValues, zirCrypto: CryptoUtils) {
    this.clientId = values.client_id;
    this.redirectUri = values.redirect_uri;
    this.scope = values.scope;
    this.responseType = values.response_type ?? 'code';
    this.state = values.state ?? '';
    this.statePromise = values.state
      ? Promise.resolve(values.state)
      : zirCrypto.generateRandomPromisified(STATE_LENGTH);
    // Copies, since the challenge and the verifier are added later and must not turn up in the
    // caller's objects.
    this.extras = { ...values.extras };
    this.internal = { ...values.internal };
    this.zirCrypto = zirCrypto;
  }

  /**
   * Draws the verifier once: the challenge that was sent must be the one of the verifier that goes with the code.
   * Without a challenge there is no sign-in, since an intercepted code could be used.
   */
  setupCodeVerifier(): Promise<void> {
    // Keeping the promise rather than a flag lets calls that overlap share one draw. A failure is
    // kept too, so trying again takes a new request.
    this.verifying ??= this.drawVerifier();
    return this.verifying;
  }
  private async drawVerifier(): Promise<void> {
    this.state ||= await this.statePromise;
    const verifier = await this.zirCrypto.generateRandomPromisified(VERIFIER_LENGTH);
    let challenge: string;
    try {
      challenge = await this.zirCrypto.deriveChallenge(verifier);
    } catch (error) {
      logger.error('An error occured during challenge generation. Cannot use PKCE', error);
      throw error;
    }
    if (!challenge) {
      logger.error('No challenge is generated. Cannot use PKCE');
      throw new Error('No challenge is generated. Cannot use PKCE');
    }
    // Written only after both checks, so a failed draw leaves neither verifier nor challenge
    // behind.
    this.internal.code_verifier = verifier;
    this.extras.code_challenge = challenge;
    this.extras.code_challenge_method = 'S256';
  }

  async toJson() {
    await this.setupCodeVerifier();
    return {
      response_type: this.responseType,
      client_id: this.clientId,
      redirect_uri: this.redirectUri,
      scope: this.scope,
      state: this.state,
      extras: this.extras,
      internal: this.internal,
    };
  }
}
