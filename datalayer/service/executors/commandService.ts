/** Sends mutations and files to the command service. */
import { ExponentialBackoffManager } from '../../../core/backoff';
import {
  AccessBlockedError,
  AuthError,
  GWAuthError,
  InternalError,
  RetryError,
  toError,
} from '../../../core/errors';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import type { Trace } from '../../../core/trace';
import { toQueryString } from '../../../core/urls';
import type { Http } from '../../../host/types';
import {
  type AnsweredCommands,
  COMMANDS_PATH,
  type CommandAnswerBatch,
  FILES_PATH,
  LOST_COMMANDS_PATH,
} from '../../../protocol/commands';
import type { AuthData } from '../../contracts/auth';
import type { BatchResults, PendingMutation, RemoteMutationExecutor } from '../../contracts/graph';
import { isCutOff } from '../../engine/mutations/outcomes';
import { authHeadersFromAuthData, decodeAuthData } from '../auth/authData';
import { isAccessBlocked } from '../calls/mapFailure';
import {
  type DependencyFinder,
  type MutationBatch,
  MutationBatchBroker,
  type RunOptions,
} from './batchBroker';

const logger = createLogger('vellora:MiravaExecutor');

/** Statuses that stand for problems which pass. */
export const RETRY_STATUS_CODES: readonly number[] = [429, 500, 502, 503, 504];

/**
 * With a single mutation in each request, a failed request concerns just that one, and the next
 * isn't sent before the answer to this one is known.
 */
const BATCH_SIZE = 1;
const LONGEST_BACKOFF_MS = 64_000;
/**
 * Keeps a failure with a very short or no delay from being tried again at once.
 */
const LEAST_RETRY_MS = 500;
/**
 * Used wherever the service wasn't reached, and also when a token couldn't be checked or the
 * answer came from somebody else.
 */
const NETWORK_RETRY_MS = 30_000;
const BLOCKED_PAUSE_MS = 15 * MILLIS_IN_ONE_MINUTE;

interface ServiceResponse {
  status: number;
  statusText: string;
  result: unknown;
  headers: Readonly<Record<string, string>>;
}
interface ConnectorParts {
  getHttpTransport?: () => Http;
  /**
   * Renews the credentials that the error names. Returns a retry error if that worked, else the error to report, or
   * nothing.
   */
  handleAuthError(trc: Trace, error: Error): Promise<Error | null | undefined>;
  /** Tells whether the stream is running, which brings back what the mutations have changed. */
  vantleEventManager: { isEnabled(): boolean };
  findDependencies: DependencyFinder;
  /** Called for each mutation that the service has carried out, before its result is known elsewhere. */
  onDone?(mutation: PendingMutation): void;
  /** Called if the service has lost what the mutation is about. */
  onMissing?(mutation: PendingMutation, missing: { id: string; type: number }): void;
}

/**
 * A run goes from runMutations through makeBatchRequest and request to handleResponse. Failures of
 * a request come back as values, and answerFailure decides whether they stop the run. Missing
 * credentials are thrown instead. Looking for lost commands and uploading files use the same
 * request method.
 */
export class MiravaConnectorAndExecutor implements RemoteMutationExecutor {
  private readonly di: ConnectorParts;
  /**
   * Shared by commands, uploads and questions about lost commands, so a 503 to an upload also
   * delays the next command.
   */
  private readonly backoffManager = new ExponentialBackoffManager(LONGEST_BACKOFF_MS);

  constructor(di: ConnectorParts) {
    this.di = di;
  }

  isAvailable(): boolean {
    return this.di.getHttpTransport !== undefined && this.di.vantleEventManager.isEnabled();
  }

  /**
   * Fills ret and returns the time of the last batch that got an answer, or 0 if there was none.
   * An answer that holds errors counts as well.
   */
  async runMutations(
    trc: Trace,
    authStr: string,
    _first: unknown,
    _second: unknown,
    mutations: readonly PendingMutation[],
    opts: RunOptions,
    ret: BatchResults,
  ): Promise<number> {
    // Decoded once for the run. Credentials renewed on the way don't change it, so they take
    // effect only when the mutations are run again.
    const auth = decodeAuthData(authStr);
    const broker = new MutationBatchBroker(mutations, BATCH_SIZE, opts, ret, this.di.findDependencies);
    let lastSuccess = 0;
    while (broker.hasNextBatch()) {
      // Asked again before each batch, since the consumer may have been stopped while the last one
      // was under way. What is left gets a retry without delay.
      if (opts.stopConsumer()) {
        logger.info('Stopping Mirava runMutations execution as stopConsumer is true');
        broker.markRemainingMutationsForRetry();
        break;
      }
      const batch = broker.getNextBatch()!;
      // Only the names of the parameters are logged, because their values can hold what the user
      // has written.
      const shown = batch.mutations.map(({ name, params }) => ({ name, params: Object.keys(params) }));
      logger.debug('Executing mutation batch', shown);
      // Taken before the request, and used as the timestamp of the successful results.
      const sent = Date.now();
      const { mutationResponseBatch, error } = await this.makeBatchRequest(trc, auth, batch);
      if (error) await this.answerFailure(trc, auth, broker, batch, error);
      else if (!mutationResponseBatch)
        throw new InternalError(
          'No error and empty response body from command service. This should not happen',
        );
      else {
        await broker.processMutationResponseBatchErrors(trc, batch, mutationResponseBatch, sent);
        for (const answer of mutationResponseBatch.results ?? []) {
          // An answer with an id that isn't in this run is passed over.
          const mutation = mutations.find(({ mutationID }) => mutationID === answer.mutationID);
          // An answer can hold an error and still count as carried out, if it is marked as kept.
          if (mutation && (!answer.error || answer.isKept)) this.di.onDone?.(mutation);
          if (mutation && answer.awaits) this.di.onMissing?.(mutation, answer.awaits);
        }
        lastSuccess = Date.now();
      }
      // If one has to be tried again, nothing behind it may overtake it.
      if (broker.isHalted(batch)) broker.markRemainingMutationsForRetry();
    }
    return lastSuccess;
  }

  /** A problem that may pass stops the run, so that the order is kept. A refusal concerns only the refused mutation. */
  private async answerFailure(
    trc: Trace,
    { token }: AuthData,
    broker: MutationBatchBroker,
    batch: MutationBatch,
    failure: Error,
  ): Promise<void> {
    // Replaced below if the credentials had to be renewed. It is then null or undefined if there
    // is nothing to report, which leads to a retry as well.
    let error: Error | null | undefined = failure;
    if (failure instanceof GWAuthError)
      error = await this.di.handleAuthError(trc, new AuthError('JWT_AUTH_EXPIRED', token)).catch(toError);
    // Only this batch gets the error, and the queue stays as it is. Whether the batches behind it
    // still go out is decided by isHalted in runMutations.
    if (error && !isPassing(error)) {
      broker.markBatchWithError(batch, error);
      return;
    }
    // The marking below reaches only queued batches, so without this the failed one would get no
    // result. In the last branch, a RetryError of 200 ms waits 500, one of 30,000 keeps its time,
    // and no error at all gives 500 with the default message.
    broker.reinsertBatchAtHead(batch);
    if (error instanceof AuthError)
      // A token that couldn't be checked may still be valid. If the sign-in has expired, the queue itself waits for the
      // next one.
      broker.markRemainingMutationsForRetry(NETWORK_RETRY_MS, error.message);
    else if (error instanceof AccessBlockedError)
      broker.markRemainingMutationsForRetry(BLOCKED_PAUSE_MS, error.message);
    else if (error && isCutOff(error)) broker.markRemainingMutationsWithError(error);
    else
      broker.markRemainingMutationsForRetry(
        Math.max(LEAST_RETRY_MS, error instanceof RetryError ? error.timeout : 0),
        error?.message,
      );
  }

  private async request(
    url: string,
    auth: AuthData,
    contentType: string,
    body: string | Uint8Array,
  ): Promise<{ result?: unknown; error?: Error }> {
    const http = this.di.getHttpTransport?.();
    if (!http) return { error: new RetryError('No HTTP transport', NETWORK_RETRY_MS) };
    // While a delay runs, nothing is sent, and the caller learns how much of it is left.
    const delay = this.backoffManager.getDelayDuration();
    if (delay > 0) return { error: new RetryError('Slowing down request', delay) };
    try {
      const response = await http.request({
        method: 'POST',
        url,
        headers: {
          ...authHeadersFromAuthData(auth, false),
          'x-mono-authn-token': auth.token,
          'Content-Type': contentType,
          Accept: 'application/json',
        },
        body,
        // Commands have ids and files have seeds, by which the service recognises them.
        isRepeatable: true,
      });
      const { status, statusText, headers } = response;
      return this.handleResponse({ status, statusText, headers, result: safeParse(response.text()) });
    } catch (failure) {
      // Leaves the backoff alone, since it is meant for answers of the service. The fixed 30
      // seconds apply instead.
      const message = `NetworkException: ${toError(failure).message}`;
      return { error: new RetryError(message, NETWORK_RETRY_MS, 'NO_CONNECTION') };
    }
  }

  /**
   * Gives an error, an answer, or an empty object if the body held nothing usable. The last of
   * these makes runMutations throw.
   */
  async makeBatchRequest(
    _trc: Trace,
    auth: AuthData,
    { mutations }: MutationBatch,
  ): Promise<{ mutationResponseBatch?: CommandAnswerBatch; error?: Error }> {
    this.validateToken(auth);
    const clientID = auth.zirAuthInfo?.clientID ?? '';
    const body = JSON.stringify({ clientID, mutations });
    const { result, error } = await this.request(
      auth.urlHost + COMMANDS_PATH,
      auth,
      'application/json',
      body,
    );
    if (error) return { error };
    return result ? { mutationResponseBatch: result as CommandAnswerBatch } : {};
  }

  /** Returns those of the mutations that the service has carried out and lost since, because it was put back to a backup. */
  async findLost(authStr: string, mutationIDs: readonly string[]): Promise<readonly string[]> {
    const auth = decodeAuthData(authStr);
    this.validateToken(auth);
    const body = JSON.stringify({ mutationIDs });
    const { result, error } = await this.request(
      auth.urlHost + LOST_COMMANDS_PATH,
      auth,
      'application/json',
      body,
    );
    // Thrown here, not returned as in makeBatchRequest, so a caller can't take a failed question
    // for an empty list of lost commands.
    if (error) throw error;
    const lost = (result as Partial<AnsweredCommands> | null)?.mutationIDs;
    // Somebody else has answered, such as the sign-in page of a network.
    if (!Array.isArray(lost)) throw new RetryError('Not a list of ids', NETWORK_RETRY_MS);
    return lost;
  }

  /**
   * The description of the file goes into the query, because the body is nothing but its bytes.
   * There is no second try in here: the caller gets the error and decides.
   */
  async uploadFileToService(
    _trc: Trace,
    auth: AuthData,
    parentType: string,
    parentID: string,
    seed: string,
    data: Uint8Array,
    parentOwnerID: number,
  ): Promise<{ error?: Error }> {
    this.validateToken(auth);
    const query = toQueryString({ parentType, parentID, parentOwnerID, seed });
    const url = `${auth.urlHost}${FILES_PATH}?${query}`;
    const { error } = await this.request(url, auth, 'application/octet-stream', data);
    return error ? { error } : {};
  }

  /**
   * The order of the checks matters, since 429 can mean either a block or throttling. Each status
   * ends in a result or in one kind of error, and that kind decides in answerFailure whether the
   * run stops.
   */
  handleResponse({ status, statusText, result, headers }: ServiceResponse): {
    result?: unknown;
    error?: Error;
  } {
    if (status === 200 || status === 201) {
      this.backoffManager.resetDelay();
      return { result };
    }
    // The service has answered, so there is no reason to slow down. In a run, this error makes
    // answerFailure renew the credentials.
    if (status === 401 || status === 403) {
      this.backoffManager.resetDelay();
      return { error: new GWAuthError() };
    }
    // Has to come before the next check, which would treat every 429 as throttling. The backoff
    // isn't touched, as the pause for a block is set by answerFailure.
    if (status === 429 && isAccessBlocked(headers))
      return { error: new AccessBlockedError(status, statusText) };
    // Besides the listed codes, this takes everything outside 400 to 499, for example 204, 302 or
    // 505. What remains are client errors such as 400 or 404.
    if (RETRY_STATUS_CODES.includes(status) || status < 400 || status > 499) {
      // Raised before it is read, so the error carries the new delay and not the one before it.
      this.backoffManager.bumpDelayTime();
      return { error: new RetryError(statusText, this.backoffManager.getDelayDuration()) };
    }
    this.backoffManager.resetDelay();
    // The status text can be empty, and then the parsed body has to explain the failure.
    const reason = statusText || JSON.stringify(result);
    return {
      error: new InternalError(
        `Unknown error in response from the service. Error: ${reason} Status: ${status}`,
      ),
    };
  }

  /**
   * Without a host or a token no request can be made, so these throw. The other two are only
   * logged, and the request goes out without them.
   */
  validateToken({ urlHost, token, zirAuthInfo }: AuthData): void {
    if (!urlHost) throw new InternalError('MiravaMinus host URL not found in decoded token');
    if (!token) throw new InternalError('Monolith Token not found in decoded token');
    if (!zirAuthInfo?.jwt)
      logger.warn(
        'JWT Token not found in decoded token. The request will fail if going through the API Gateway',
      );
    if (!zirAuthInfo?.clientID)
      logger.debug('ClientID not found in decoded token. This may cause bugs in mutation round trips');
  }
}

/**
 * Everything else counts as lasting, an InternalError for example. A denied permission is the one
 * AuthError that neither waiting nor a new sign-in is expected to cure.
 */
const isPassing = (error: Error): boolean =>
  error instanceof RetryError ||
  error instanceof AccessBlockedError ||
  (error instanceof AuthError && error.errorCode !== 'PERMISSION_DENIED');
