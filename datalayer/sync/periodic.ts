/** Asks regularly for what the service doesn't announce: features, experiments, promotions. */
import { AuthError, NoUserError, RetryError, ServiceError } from '../../core/errors';
import { logger } from '../../core/logger';
import { MILLIS_IN_ONE_DAY, MILLIS_IN_ONE_HOUR, MILLIS_IN_ONE_MINUTE } from '../../core/time';
import { type Trace, traceAsync } from '../../core/trace';
import { QDRSErrorCode, TClientType } from '../../protocol/service';
import { CADENZO_PROPS_ID, CoreEntityTypes, PERSONAL_USER_REF } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { EmptySyncState, INITIAL_DOWNSYNC_CHUNK_TIMEBOX } from '../contracts/syncConstants';
import { BetaFeatureConverter, PromotionConverter } from '../convert/promotion';
import { convertGuidToService } from '../convert/registry';
import { nodeFromService } from '../convert/shared';
import type { ConverterParams, NodeConverter } from '../convert/types';
import { BusinessUserRole, ServiceLevel } from '../model/types/user';
import { asksForRest } from '../service/calls/mapFailure';
import { again, CancelActivityError, type SyncActivity } from './activity';
import { processSyncUpdates } from './chunks';
import {
  checkIfSyncAvailable,
  getConverterParamsFromSyncParams,
  getLocalSyncState,
  interruptible,
} from './state';
import { step, whilePlanned } from './step';
import { SyncActivityPriority, SyncActivityType, type SyncParams } from './types';

/**
 * For features and promotions, the period is both the width of a time slot in syncByID and the
 * wait between two runs.
 */
export const BETA_FEATURES_SYNC_PERIOD = MILLIS_IN_ONE_HOUR;
export const CADENZO_SYNC_PERIOD = 12 * MILLIS_IN_ONE_HOUR;
export const PROMOTIONS_SYNC_PERIOD = 5 * MILLIS_IN_ONE_MINUTE;

/**
 * Stores the converted records and the new sync state in one transaction, so the state can't move
 * on without the records it stands for. The meaning of lastUpdateCount is up to the caller: a slot
 * number for features and promotions, a time in milliseconds for experiments. Without a
 * syncStatePath only the records are written.
 */
async function write(
  trc: Trace,
  params: SyncParams,
  name: string,
  converter: NodeConverter,
  records: readonly unknown[],
  lastUpdateCount: number,
): Promise<void> {
  const { syncEngine, syncContext, syncStatePath } = params;
  await syncEngine.transact(trc, name, async (tx) => {
    const converterParams = await getConverterParamsFromSyncParams(trc, tx, params);
    await processSyncUpdates(trc, converterParams, syncContext, converter, null, 0, records);
    if (syncStatePath) await tx.updateSyncState(trc, syncStatePath, { lastUpdateCount });
  });
}

/**
 * Fetches records by id, at most once in each `period`, and at once if one is new on this device. Those that the service
 * doesn't know get a blank record; before its answer, none may say that something was never seen.
 */
async function syncByID<T extends string | number>(
  trc: Trace,
  params: SyncParams,
  wanted: readonly T[],
  about: {
    type: string;
    period: number;
    transaction: string;
    converter: NodeConverter;
    parse(id: string): T;
    blank(id: T): unknown;
    fetch(token: string): Promise<readonly unknown[]>;
  },
): Promise<void> {
  const done = () => params.setProgress?.(trc, 1);
  // With nothing to ask for, progress is completed without a look at the graph or the service.
  if (wanted.length === 0) return done();
  const { graphStorage } = params.syncEngine;
  const known = await graphStorage.getGraphNodeRefsByType(trc, null, about.type);
  // Stored ids are brought back to the form and type of the wanted ones, because a Set compares
  // without conversion: the string "12" would not match the number 12.
  const ids = new Set(known.map(({ id }) => about.parse(convertGuidToService(id, about.type))));
  const missing = wanted.filter((id) => !ids.has(id));
  // Slots are counted from the epoch, not from the last fetch. With a period of one hour,
  // 7,300,000 ms falls in slot 2, and slot 3 begins at 10,800,000 ms. Two fetches on either side
  // of such a boundary can therefore be closer together than one period.
  const slot = Math.floor(Date.now() / about.period);
  const isDue = await checkIfSyncAvailable(trc, params, EmptySyncState, slot);
  if (!isDue && !missing.length) return done();
  await params.yieldCheck;
  await params.setProgress?.(trc, 0.5);
  const records = await interruptible(params, about.fetch(params.auth.token));
  // If this rejects, nothing has been written yet, so neither blank records nor the new slot are
  // stored.
  await params.yieldCheck;
  // Blanks are made only for ids without a stored node, and stand before the answers, so that a
  // real record follows the blank with the same id. With 1, 2 and 3 wanted, 1 stored and only 2
  // answered, the list is blank 2, blank 3, record 2. Once 3 has its blank it no longer counts as
  // missing, and later fetches depend on the slot alone.
  const all = [...missing.map(about.blank), ...records];
  await write(trc, params, about.transaction, about.converter, all, slot);
  await done();
}

export const syncBetaFeature = (trc: Trace, params: SyncParams, ids: readonly number[]): Promise<void> =>
  syncByID(trc, params, ids, {
    type: CoreEntityTypes.BetaFeature,
    period: BETA_FEATURES_SYNC_PERIOD,
    transaction: 'processBetaFeaturesUpdates',
    converter: BetaFeatureConverter,
    // Gives numbers, as the wanted feature ids are; otherwise each stored feature would look
    // missing and force a fetch on every run.
    parse: (id) => Number.parseInt(id, 10),
    blank: (featureKey) => ({ featureKey }),
    // Asks for all ids, not just the missing ones, so that one request also refreshes the features
    // already stored.
    fetch: (token) =>
      params.thriftComm.getUtilityStore(params.auth.urls.utilityUrl).checkUserFeatures(
        trc,
        token,
        ids.map((featureKey) => ({ featureKey })),
      ),
  });
export const syncPromotions = (trc: Trace, params: SyncParams, ids: readonly string[]): Promise<void> =>
  syncByID(trc, params, ids, {
    type: CoreEntityTypes.Promotion,
    period: PROMOTIONS_SYNC_PERIOD,
    transaction: 'processPromotionUpdates',
    converter: PromotionConverter,
    parse: (id) => id,
    blank: (promotionId) => ({ promotionId }),
    fetch: (token) =>
      params.thriftComm.getUtilityStore(params.auth.urls.utilityUrl).getPromotionStatus(trc, token, [...ids]),
  });

// ---------------------------------------------------------------------------------------------- experiments

async function propsFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  response: { jsonResponse?: string | null },
): Promise<boolean> {
  // There is a single node with a fixed id, so each answer replaces the one before it. The JSON is
  // kept as text, and an answer without any is stored as an empty string.
  const ref = { id: CADENZO_PROPS_ID, type: CoreEntityTypes.CadenzoProps };
  const node = nodeFromService(ref, {
    version: 1,
    NodeFields: { jsonValue: response.jsonResponse ?? '' },
  });
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
const PREFIX = 'CadenzoProps:';
const { CadenzoProps } = CoreEntityTypes;
/**
 * Builds the handlers that give a fixed answer without calling the service.
 */
const answer = (value: boolean) => traceAsync(CadenzoProps, async () => value);
/** Read-only here. */
export const CadenzoPropsConverter = {
  nodeType: CadenzoProps,
  convertGuidFromService: (guid: string) => PREFIX + guid,
  // Cuts by length without looking at the prefix, so it must only get ids made by
  // convertGuidFromService; another id would lose its first 13 characters.
  convertGuidToService: (id: string) => id.slice(PREFIX.length),
  convertFromService: traceAsync(CadenzoProps, propsFromService),
  createOnService: answer(true),
  updateToService: answer(true),
  deleteFromService: answer(false),
  applyEdgeChangesToService: async () => false,
} satisfies NodeConverter;

const LANGUAGES: Readonly<Record<string, string>> = {
  en: 'ENGLISH',
  fr: 'FRENCH',
  de: 'GERMAN',
  it: 'ITALIAN',
  ja: 'JAPANESE',
  ko: 'KOREAN',
};
/**
 * Date.UTC counts months from zero, so 5 is June.
 */
const JUNE_2020 = Date.UTC(2020, 5, 1);

function environmentOf(host: string | null | undefined): string {
  if (!host) return 'stage';
  // The first match wins, so the order matters: a host that contains both "preprod" and "quilldex"
  // is preprod, not production. A host that matches nothing is treated like a missing one.
  for (const [part, label] of [
    ['localhost', 'localhost'],
    ['preprod', 'preprod'],
    ['stage', 'stage'],
    ['quilldex', 'production'],
  ] as const)
    if (host.includes(part)) return label;
  return 'stage';
}

/** Describes the user to the service that decides about experiments. */
export function toUserClientInfo(given: {
  clientType: number;
  platform: string | undefined;
  host: string | null | undefined;
  user: NodeRecord<'User'>;
}): string {
  const fields = given.user.NodeFields;
  const { created } = fields;
  const language = fields.Attributes.preferredLanguage;
  const flag = (value: boolean) => (value ? 'TRUE' : 'FALSE');
  // The limit itself is included, and the flags overlap: an account three days old is FALSE for 1
  // day and TRUE for 7, 14 and 30 days. The creation time has to be in milliseconds.
  const isYoungerThan = (days: number) => flag(Date.now() - created <= days * MILLIS_IN_ONE_DAY);
  // Only the first two letters count, so "fr-CA" is FRENCH. A language outside the table, such as
  // "es", gives LANGUAGE_CODE_UNKNOWN, while no preference at all gives LANGUAGE_UNKNOWN.
  const known = language && LANGUAGES[language.slice(0, 2).toLowerCase()];
  // The flags are sent as the strings TRUE and FALSE, not as booleans. Fields that are undefined,
  // such as requesting_page for other clients, are left out by JSON.stringify.
  return JSON.stringify({
    is_account_less_1_day: isYoungerThan(1),
    is_account_less_7_days: isYoungerThan(7),
    is_account_less_14_days: isYoungerThan(14),
    is_account_less_30_days: isYoungerThan(30),
    is_account_created_before_2020_06_01: flag(created < JUNE_2020),
    is_basic_account: flag(fields.serviceLevel === ServiceLevel.BASIC),
    is_business_only_account: flag(fields.serviceLevel === ServiceLevel.BUSINESS),
    is_business_admin: flag(fields.businessUserRole === BusinessUserRole.ADMIN),
    language: language ? (known ?? 'LANGUAGE_CODE_UNKNOWN') : 'LANGUAGE_UNKNOWN',
    language_code: language ? language.replace('-', '_').toLowerCase() : 'LANGUAGE_CODE_UNKNOWN',
    platform: given.platform,
    is_vellora: flag(true),
    requesting_environment: environmentOf(given.host),
    requesting_page: given.clientType === TClientType.KIB ? 'KibHome' : undefined,
    subscription_level: fields.serviceLevel,
  });
}

/** The token is sent to this address, so only a secure address of the service itself will do. */
export function experimentsAddress(prefix: string): string {
  const wrong = () => new Error(`Incorrect webPrefixUrl: ${prefix}`);
  let url: URL;
  try {
    url = new URL(prefix);
  } catch {
    throw wrong();
  }
  if (url.protocol !== 'https:' || !url.pathname.includes('shard')) throw wrong();
  // No separator is added, so the prefix has to end with a slash.
  return `${prefix}experiments`;
}

export async function syncCadenzoProps(
  trc: Trace,
  params: SyncParams,
  clientType: number,
  platform: string,
  overridingArmIds?: readonly { experimentName: string; experimentArmName: string }[],
): Promise<void> {
  const { auth, thriftComm, syncEngine } = params;
  // The address is checked before the period is, so a wrong prefix fails even when no request is
  // due.
  const service = thriftComm.getCadenzoService(experimentsAddress(auth.urls.webApiUrlPrefix));
  const { lastUpdateCount } = await getLocalSyncState(trc, params, EmptySyncState);
  // Taken before the request and stored as lastUpdateCount after it, so the period runs from the
  // start of the request, not from the arrival of the answer.
  const now = Date.now();
  if (now - lastUpdateCount > CADENZO_SYNC_PERIOD) {
    await params.yieldCheck;
    await params.setProgress?.(trc, 0.5);
    const user = await syncEngine.graphStorage.getNode(trc, null, PERSONAL_USER_REF);
    // Thrown outside the try below, so a missing user always reaches the caller.
    if (!user) throw new NoUserError('No current user');
    const userInfo = toUserClientInfo({ clientType, platform, host: auth.thriftHost, user });
    const request = {
      clientType,
      userInfo,
      ...(overridingArmIds && { overridingArmIds: [...overridingArmIds] }),
    };
    try {
      const response = await interruptible(params, service.getProps2(trc, auth.token, request));
      await params.yieldCheck;
      await write(trc, params, 'processCadenzoUpdates', CadenzoPropsConverter, [response], now);
    } catch (error) {
      const text = 'Error calling cadenzoService.getProps2';
      const code = error instanceof ServiceError ? error.errorCode : undefined;
      // Only a ServiceError with a code can be tolerated; a RetryError and anything without a code
      // go on to the caller. The three codes handled below are logged, and the run then ends as if
      // it had succeeded. As write was not completed, the old lastUpdateCount stays and the next
      // run asks again.
      if (error instanceof RetryError || code === undefined) throw error;
      if (code === QDRSErrorCode.UNSUPPORTED_OPERATION) logger.debug(text, error);
      else if (code === QDRSErrorCode.UNKNOWN || code === QDRSErrorCode.INTERNAL_ERROR)
        logger.warn(text, error);
      else throw error;
    }
    await params.yieldCheck;
  }
  await params.setProgress?.(trc, 1);
}

// ---------------------------------------------------------------------------------------------- the activities

const periodic = (
  type: SyncActivityType,
  leaf: string,
  delay: () => number,
  sync: (trc: Trace, params: SyncParams, activity: SyncActivity) => Promise<void>,
  size?: number,
) =>
  step(
    {
      type,
      steady: SyncActivityPriority.BACKGROUND,
      table: whilePlanned,
      ...(size !== undefined && { size }),
    },
    async (activity, trc) => {
      const params = activity.initParams('personal', leaf, INITIAL_DOWNSYNC_CHUNK_TIMEBOX);
      // Worked out anew in each run, so a random part differs from one run to the next.
      let wait = delay();
      try {
        await sync(trc, params, activity);
      } catch (error) {
        const isOurs = error instanceof AuthError || error instanceof CancelActivityError;
        // Subpriority 0 marks a regular run, whose errors go to the caller. Authentication errors
        // and cancellation do so in a first download too, since going on would hide them.
        if (activity.params.subpriority === 0 || isOurs) throw error;
        // A first download doesn't wait for something that the app can do without.
        logger.error(`${type} failed, the first download goes on`, error);
        // Completes the progress of the failed step, so that it doesn't hold back the total of the
        // first download.
        await activity.setProgress(trc, 1);
        // Tries again sooner than usual: an hourly activity waits one minute. If the error asks
        // for rest, its own timeout is used instead, even if that is longer.
        wait = asksForRest(error) ? error.timeout : Math.min(wait, MILLIS_IN_ONE_MINUTE);
      }
      // From now on it runs regularly in the background.
      activity.params.subpriority = 0;
      activity.options.syncProgressTableName = null;
      // Success ends in a throw as well: this is how a run asks for the next one. It stands
      // outside the try, so the catch above can't take it for a failure.
      throw again(wait);
    },
  );

/**
 * The ids are read from di in every run, so a changed list takes effect without a new activity.
 */
export const BetaFeatureSyncActivity = periodic(
  SyncActivityType.BetaFeatureSyncActivity,
  'betaFeature',
  () => BETA_FEATURES_SYNC_PERIOD,
  (trc, params, { di }) => syncBetaFeature(trc, params, di.getBetaFeatureIDs()),
);
/**
 * Waits from 12 to just under 16 hours. The wait is never shorter than the period, so the age
 * check in syncCadenzoProps doesn't turn down the next regular run, and the random part spreads
 * the requests of different clients.
 */
export const CadenzoSyncActivity = periodic(
  SyncActivityType.CadenzoSyncActivity,
  'cadenzo',
  () => CADENZO_SYNC_PERIOD + Math.random() * 4 * MILLIS_IN_ONE_HOUR,
  (trc, params, { di }) => syncCadenzoProps(trc, params, di.getCadenzoClientType(), di.getCadenzoPlatform()),
  500,
);
export const PromotionsSyncActivity = periodic(
  SyncActivityType.PromotionsSyncActivity,
  'promotions',
  () => PROMOTIONS_SYNC_PERIOD,
  (trc, params, { di }) => syncPromotions(trc, params, di.getPromotionIDs()),
  500,
);
