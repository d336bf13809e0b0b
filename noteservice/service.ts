/** The local note service: Thrift stores, files and web pages over HTTP, for any number of accounts. */
import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { MILLIS_IN_ONE_MINUTE as MINUTE } from '../core/time';
import { deployment } from '../protocol/deployment';
import * as stores from '../protocol/service';
import {
  faultIn,
  QDRS_ATTRIBUTE_LEN_MAX,
  QDRS_USER_PROMOTIONS_MAX,
  QDRSErrorCode,
  QDRSNotFoundException,
  QDRSUserException,
  type TOAuthCredential,
  type TPromotionStatus,
} from '../protocol/service';
import { CHANGE_HEADER, readCall, writeFailure, writeReply } from '../protocol/thrift/call';
import type { MethodDef, ServiceDef } from '../protocol/thrift/types';
import { limitsOf, limitsSince } from './accounts/accountLimits';
import { Accounts } from './accounts/accounts';
import { businessIdentity } from './accounts/business';
import { connectedWith } from './accounts/connections';
import { People } from './accounts/people';
import { followColleagues } from './accounts/succession';
import { Uploads } from './accounts/uploads';
import { callerOf } from './commands/commands';
import { followEarlyCommands } from './commands/earlyCommands';
import { Entities } from './commands/entities';
import { CONNECT_PATH, Streams } from './commands/stream';
import { Desk } from './desk';
import { badData, DroppedConnection, HttpFailure, isDiskFull, overLimit, readable } from './failures';
import { features, handlerOf } from './features';
import { FileStore } from './files';
import { isFromElsewhere, readBody } from './frontDoor';
import { Journal } from './journal';
import { Library } from './library';
import { Locks } from './library/locks';
import { UnusedFiles } from './library/unusedFiles';
import type { Letters } from './mail/letters';
import { html } from './pages/html';
import { sendPage } from './pages/pages';
import { Messages } from './sharing/messages';
import { guestDesk, openSharedNotebook } from './sharing/shares';
import { Platform } from './signIn/platform';
import { Signer } from './signIn/proofs';
import { sender } from './signIn/sender';
import { tokenOf } from './signIn/tokens';
import { noteStore } from './stores/note';
import { communicationEngine, experimentsService, messageStore } from './stores/others';
import { replyOnce } from './stores/repeatedCalls';
import type { CallContext } from './stores/types';
import { userStore } from './stores/user';
import { utilityStore } from './stores/utility';
import { Switches } from './switches';
import { webPages } from './web';

export interface ServiceOptions {
  dataDir: string;
  /**
   * The clock, in milliseconds. Without one the service uses Date.now, and a test can pass its own
   * to control time.
   */
  now?(): number;
  /** How often clients poll, in milliseconds. By default they decide themselves. */
  syncInterval?: number;
  /** Enables requests to "/control", which control the switches. Only for tests. */
  isControlled?: boolean;
}

/**
 * When this many letters are kept, `post` removes the oldest before it adds the next.
 */
const MOST_LETTERS = 20;

/**
 * One Thrift service that takes calls by POST. `def` describes the arguments and results of its
 * calls, and `name` is what `handlerOf` needs to find a handler that a feature adds. A call
 * without an entry in `handlers` is looked up there.
 */
interface Store {
  name: Parameters<typeof handlerOf>[0];
  def: ServiceDef;
  handlers: Record<string, ((args: never, call: CallContext) => unknown) | undefined>;
}
/**
 * The keys are paths without their first slash, after `answer` has removed the prefixes for user
 * and shard. A path that differs from them goes on to the features and the web pages.
 */
const STORES: Record<string, Store> = {
  'qdrs/user': { name: 'user', def: stores.UserStore, handlers: userStore },
  notestore: { name: 'note', def: stores.NoteStore, handlers: noteStore },
  utility: { name: 'utility', def: stores.UtilityStore, handlers: utilityStore },
  messagestore: { name: 'message', def: stores.MessageStore, handlers: messageStore },
  communicationengine: {
    name: 'communication',
    def: stores.CommunicationEngine,
    handlers: communicationEngine,
  },
  experiments: { name: 'experiments', def: stores.ExperimentsService, handlers: experimentsService },
} as never;

export class Service {
  readonly journal: Journal;
  readonly accounts: Accounts;
  readonly files: FileStore;
  readonly people: People;
  readonly uploads: Uploads;
  /**
   * This is created before the constructor's body runs, when there is no journal yet. So Messages
   * may only keep the reference, and must read the other parts later.
   */
  readonly messages = new Messages(this);
  readonly locks = new Locks();
  readonly signer: Signer;
  readonly platform: Platform;
  readonly entities: Entities;
  readonly streams: Streams;
  readonly switches = new Switches();
  readonly letters: Letters = new Map();
  /**
   * Credentials of connected calendars and drives, by user and scope. Only in memory, since the service doesn't write
   * secrets to disk.
   */
  readonly credentials = new Map<number, Map<string, TOAuthCredential>>();
  readonly now: () => number;
  readonly dataDir: string;
  /** The names of all calls, for tests that count them. */
  readonly calls: string[] = [];
  readonly isControlled: boolean;
  readonly syncInterval: number | undefined;
  readonly limitsSince: number;
  /**
   * Libraries that are already open, by owner: the number of a user, or the negative number of a
   * business.
   */
  private readonly libraries = new Map<number, Library>();
  /**
   * Starts at minus infinity, so that the first full disk is reported whatever the clock says.
   */
  private toldOfFullDisk = Number.NEGATIVE_INFINITY;

  /**
   * The order matters, since the parts take each other as arguments: the journal comes first, then
   * the accounts, then what needs both. Whatever is handed `this` can use only the fields that
   * have been set by then.
   */
  constructor({ dataDir, now, isControlled, syncInterval }: ServiceOptions) {
    this.now = now ?? Date.now;
    this.dataDir = dataDir;
    this.isControlled = isControlled ?? false;
    this.syncInterval = syncInterval;
    this.journal = new Journal(dataDir);
    this.limitsSince = limitsSince(this.journal, this.now());
    this.files = new FileStore(join(dataDir, 'files'));
    const baseUrl = `https://${deployment.serviceHost}`;
    this.accounts = new Accounts(this.journal, baseUrl, this.now);
    // Passed as a function, so that connections are looked up when People asks for them, and not
    // once at the start.
    this.people = new People(this.journal, this.accounts, (user) => connectedWith(this, user));
    this.uploads = new Uploads(this.journal, this.accounts, this.now);
    this.signer = new Signer(this.journal, this.now);
    this.platform = new Platform(this.journal, this.accounts, this.signer, baseUrl);
    // Before those who tell others who may read what.
    followColleagues(this);
    this.entities = new Entities(this);
    // `start` is optional. Features start when the entities exist but the streams don't, so a
    // `start` can't use `service.streams` right away.
    for (const feature of features()) feature.start?.(this);
    followEarlyCommands(this);
    this.streams = new Streams(this);
    // The object isn't kept, as nothing here calls it later. It has to do its work through the
    // journal and the file store that it is given.
    new UnusedFiles(this.journal, this.files);
  }

  /** The library of a user. All members of a business share one, which has a negative number. */
  library(userID: number, firstNotebook?: string): Library {
    const user = this.accounts.byID(userID);
    // The record of a person's account within a business has both `vaultOf` and `business`, and
    // leads to the shared library: business 7 gives the owner -7. A person's own record has no
    // `vaultOf` and keeps its own number, even if it names a business.
    const owner = user?.vaultOf && user.business ? -user.business.id : userID;
    const known = this.libraries.get(owner);
    // `firstNotebook` matters only to the call that opens the library. Later calls get the known
    // one and their value is ignored.
    if (known) return known;
    const { journal, now } = this;
    // A function rather than a value, because the library stays open while the account, and with
    // it the limits, may change.
    const limits = () => limitsOf(this.accounts.byID(owner), owner < 0);
    const parts = { journal, now, owner, limits, uploads: this.uploads, firstNotebook };
    // One commit, since whoever follows its changes asks for the library, and must find this one.
    return journal.commit(() => {
      const library = new Library({ ...parts, isShared: owner < 0 });
      this.libraries.set(owner, library);
      // If the commit is undone, the library must leave the map too. Otherwise later calls would
      // get one whose first entries are no longer in the journal.
      journal.onUndo(() => this.libraries.delete(owner));
      return library;
    });
  }
  /** The desk for addresses of files. They contain the place, and are read with the user's own token. */
  deskAt(token: string, place: string): Desk {
    const desk = this.desk(token);
    // Cuts off the six characters of "share/" and the last character: "share/abc/" gives "abc".
    if (place.startsWith('share/')) return openSharedNotebook(this, desk.actor.id, place.slice(6, -1));
    // Without a place the token alone decides. A desk that is already the business's needs no
    // change either.
    if (!place || desk.isBusiness) return desk;
    const { id } = businessIdentity(this.accounts, desk.actor);
    // Any other place means the user's business. The library is that of the business identity, but
    // the actor stays the person, so that their own rights count.
    return new Desk(this.library(id), desk.actor, id, this.people, null);
  }
  /** Rises with each change of a business's members. */
  businessCount(businessID: number): number {
    const members = this.accounts.all().filter((user) => user.business?.id === businessID);
    // The 0 is for a business without members, where Math.max would otherwise give minus infinity.
    return Math.max(0, ...members.map(({ updated }) => updated));
  }
  /** With `note`, also for a sign-in that opens the page of that note alone. */
  desk(token: string, note?: string): Desk {
    // Tokens of guests are tried first, because the lines below take the token for that of an
    // account.
    const guest = guestDesk(this, token);
    if (guest) return guest;
    const user = this.accounts.userOfNoteToken(token, note);
    // For a business account, `vaultOf` leads to the person behind it. The desk then has the
    // library of the account and the person as its actor. The record of that person must exist.
    const person = user.vaultOf === undefined ? user : this.accounts.byID(user.vaultOf)!;
    return new Desk(this.library(user.id), person, user.id, this.people, null);
  }
  get mail(): object[] {
    return [...this.journal.table<object>('mail').values()];
  }
  /** Keeps the latest letters: each may hold a whole note. */
  post(letter: object): void {
    const { journal } = this;
    journal.commit(() => {
      // The keys come in the order in which they were added, so the first is the oldest. With 20
      // letters `rest` has 19, and 19 + 1 reaches the limit: one goes, one comes, and 20 remain.
      const [oldest, ...rest] = journal.table('mail').keys();
      if (rest.length + 1 >= MOST_LETTERS) journal.set('mail', oldest!, null);
      journal.set('mail', String(journal.numbers.next()), letter);
    });
  }
  newKey(): string {
    return randomBytes(12).toString('hex');
  }
  /** The token that another provider would give for a user who has signed in there. */
  identityToken(provider: string, email: string): string {
    return this.signer.sign('identity', { provider, email }, 600_000);
  }
  promotion(userID: number, promotionId: string): TPromotionStatus {
    const kept = this.journal.table<TPromotionStatus>(`promotions:${userID}`).get(promotionId);
    // A promotion that was never stored gets a fresh status, which isn't saved by asking for it.
    return kept ?? { promotionId, optedOut: false, shownCount: 0, timeLastShown: 0 };
  }
  setPromotion(userID: number, status: TPromotionStatus): void {
    const table = `promotions:${userID}`;
    const known = this.journal.table(table);
    const id = status.promotionId ?? '';
    // This covers two limits: too many promotions, and an ID that is too long. A known promotion
    // can be changed even when the table is full.
    const isFull = known.size >= QDRS_USER_PROMOTIONS_MAX || id.length > QDRS_ATTRIBUTE_LEN_MAX;
    if (isFull && !known.has(id)) throw overLimit('Promotion');
    this.journal.commit(() => this.journal.set(table, id, status));
  }

  /**
   * An arrow function, so that it can be handed to an HTTP server as a listener and still finds
   * `this`. It must not reject, so what goes wrong in `answer` is turned into a response here.
   */
  handle = async (req: IncomingMessage, res: ServerResponse): Promise<void> => {
    try {
      await sender.run(req.socket.remoteAddress ?? '', () => this.answer(req, res));
    } catch (thrown) {
      // The client is to see a broken connection, so the socket is closed without any response.
      if (thrown instanceof DroppedConnection) {
        res.socket?.destroy();
        return;
      }
      const error = isDiskFull(thrown) ? this.fullDisk() : thrown;
      const status = statusOf(error);
      // Other statuses tell the client about its own request or a known state. Only an unexpected
      // error is worth a line in the log.
      if (status === 500) console.error('The note service failed', error);
      // The status can't be changed any more once the headers are out. All that is left is to end
      // the response.
      if (res.headersSent) {
        res.end();
        return;
      }
      // Somebody who follows a link reads the reason on a page.
      if (error instanceof HttpFailure && error.message && req.headers.accept?.includes('text/html')) {
        sendPage(res, error.message, html``, status);
        return;
      }
      const type = { 'content-type': 'text/plain; charset=utf-8' };
      res.writeHead(status, { ...type, ...(error instanceof HttpFailure && error.headers) });
      // The text of an unexpected error goes to the log only, and the client gets an empty body.
      res.end(status !== 500 && error instanceof Error ? error.message : '');
    }
  };

  private fullDisk(): HttpFailure {
    // One line a minute at most, however many requests fail in that time. Each of them still gets
    // its 507.
    if (this.now() - this.toldOfFullDisk > MINUTE) {
      this.toldOfFullDisk = this.now();
      console.error('The disk is full: nothing can be saved until there is room. Reading goes on.');
    }
    return new HttpFailure(507, {}, 'The service has no room to save this');
  }

  private async answer(req: IncomingMessage, res: ServerResponse): Promise<void> {
    const url = readable(() => new URL(req.url ?? '/', 'http://service'));
    // This comes before the body is read, so a refused request costs no more than its headers.
    if (req.method !== 'GET' && req.method !== 'HEAD' && isFromElsewhere(req))
      throw new HttpFailure(403, {}, 'Not from a page of another origin');
    // "/u/3/shard/s1/notestore" becomes "/notestore", which finds the key "notestore". Both
    // patterns hold only at the start of the path, so the user must be removed before the shard.
    const path = url.pathname.replace(/^\/u\/\d+/, '').replace(/^\/shard\/[\w-]+/, '');
    const store = STORES[path.slice(1)];
    // The stream is handled before any body is read. The caller's number is found first, so that
    // `steered` can match a misfortune meant for that user alone.
    if (path === CONNECT_PATH) {
      const { id } = callerOf(this, req);
      return this.steered('connect', id, () => this.streams.connect(req, res, url));
    }
    const body = await readBody(this, req, path);
    if (store && req.method === 'POST') {
      const answer = await this.call(store, body, req);
      res.writeHead(200, { 'content-type': 'application/x-thrift' });
      res.end(answer);
      return;
    }
    // The first feature that returns something true has answered, and the rest aren't asked. The
    // web pages come last, and what they don't know either is a 404.
    for (const feature of features())
      if (await feature.answer?.({ service: this, req, res, url, path, body })) return;
    if (!(await webPages(this, { req, res, url, path, body }))) throw new HttpFailure(404);
  }

  private async call(
    { name, def, handlers }: Store,
    body: Uint8Array,
    req: IncomingMessage,
  ): Promise<Uint8Array> {
    const call = readable(() => readCall(def, body));
    const given = call.args.authenticationToken;
    // A token among the arguments wins over the one of the request, which is used when the
    // argument is missing, empty or not a string.
    const token = this.accounts.tokenForCalls(typeof given === 'string' && given ? given : tokenOf(req));
    // Of others the name may be as long as the call.
    if (Object.hasOwn(def, call.name)) this.calls.push(call.name);
    // The list can't grow without end: the 10,001st name removes the oldest 5000 and leaves 5001.
    if (this.calls.length > 10_000) this.calls.splice(0, 5000);
    let desk: Desk | undefined;
    const context: CallContext = {
      service: this,
      token,
      user: () => this.accounts.userOfAccountToken(token),
      // Opened at the first use and then kept for this call. A call that never asks for a desk
      // isn't stopped by a bad token.
      desk: () => (desk ??= this.desk(token)),
      library: () => context.desk().own,
    };
    let userID: number | null = null;
    try {
      // The number is needed only for `steered`. For a guest it is that of the actor, otherwise
      // that of the session.
      userID = guestDesk(this, token)?.actor.id ?? this.accounts.session(token).userID;
    } catch {
      // Some calls need no token, and others report themselves what is wrong with it.
    }
    const method = def[call.name];
    // A store's own handler comes before one that a feature offers under the same name.
    const handler = handlers[call.name] ?? (handlerOf(name, call.name) as Store['handlers'][string]);
    try {
      // This changes the arguments in place, and has to come before the check, which then sees the
      // values that the handler will get.
      if (method) fillIn(method, call.args);
      const fault = method && faultIn({ struct: method.args }, call.args);
      if (fault) throw badData(fault);
      // A function, so that nothing has run when `steered` looks for a misfortune. For a name that
      // `def` doesn't know, no handler is called.
      const carryOut = () => (method ? handler?.(call.args as never, context) : undefined);
      const change = req.headers[CHANGE_HEADER];
      // The `await` keeps a rejected promise inside this `try`. Without it the error would pass by
      // `writeFailure` and reach the client as a plain HTTP error.
      return await this.steered(call.name, userID, () =>
        this.streams.during(token, () => {
          if (typeof change !== 'string') return writeReply(call, method, carryOut());
          return replyOnce(call, method, context, change, carryOut);
        }),
      );
    } catch (error) {
      // An error that the method can express becomes a Thrift answer, which `answer` sends with
      // status 200. Others go on to `handle`, which gives them an HTTP status.
      const failure = method && writeFailure(call, method, error);
      if (!failure) throw error;
      return failure;
    }
  }

  /** Does the work, unless a test wants it to go wrong. */
  async steered<T>(method: string, userID: number | null, work: () => T): Promise<T> {
    const misfortune = this.switches.take(method, userID);
    if (!misfortune) return work();
    // A delay comes first and can go with any of the others. Alone it only makes the call slow.
    // "before", a status and an exception all stop the call before the work is started, whereas
    // "after" calls the work and withholds its answer.
    const { delay, drop, status, headers, exception } = misfortune;
    if (delay) await new Promise((done) => setTimeout(done, delay));
    if (drop === 'before') throw new DroppedConnection();
    if (status) throw new HttpFailure(status, headers);
    if (exception) throw exception;
    const result = work();
    if (drop === 'after') throw new DroppedConnection();
    return result;
  }
}

/** Fills in missing arguments with empty values, since clients may leave out any of them. */
function fillIn({ args }: MethodDef, given: Record<string, unknown>): void {
  // The type decides the value: a missing list or set becomes [], a number 0, and a struct or map
  // {}. Null counts as missing, but false, 0 and empty strings that were given stay.
  for (const [name, [, type]] of Object.entries(args))
    given[name] ??=
      type === 'string'
        ? ''
        : type === 'bool'
          ? false
          : type === 'binary'
            ? new Uint8Array()
            : typeof type === 'string'
              ? 0
              : 'list' in type || 'set' in type
                ? []
                : {};
}

/** The HTTP status for requests that aren't calls. Calls have their own error answers. */
function statusOf(error: unknown): number {
  // The cases go from the most exact to the most general. An expired sign-in gives 401, a denied
  // permission 403 and any other user error 400, while an error of an unknown kind gives 500.
  if (error instanceof HttpFailure) return error.status;
  if (error instanceof QDRSNotFoundException) return 404;
  if (!(error instanceof QDRSUserException)) return 500;
  const { errorCode } = error;
  if (errorCode === QDRSErrorCode.INVALID_AUTH || errorCode === QDRSErrorCode.AUTH_EXPIRED) return 401;
  return errorCode === QDRSErrorCode.PERMISSION_DENIED ? 403 : 400;
}
