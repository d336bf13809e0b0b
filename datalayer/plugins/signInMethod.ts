/**
 * Decides whether people sign in with Google and Apple through the new platform or the old way. A file that the service
 * publishes gives the share of devices that use the new one. Each device derives its place from its identifier, and
 * remembers the decision.
 */
import { InternalError, MissingParameterError } from '../../core/errors';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { deployment } from '../../protocol/deployment';
import type { HttpClient } from '../../protocol/zir';
import type { LocalSettings } from '../contracts/graph';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { operation, schemaToGraphQLType } from '../engine/surface/types';

/**
 * Answers the SignInMethod query with one method for Google and one for Apple. The resolver
 * downloads the list of rollout entries, picks the one whose host_name equals the given
 * serviceHost, and turns the MD5 of the device identifier into a place between 0 and 1 that is
 * compared with the entry's percentage. The result is written to the local settings, which are
 * read back only when a later attempt throws. A host without an entry gets Legacy for both, and
 * the settings keep what they had.
 */
const logger = createLogger('vellora:signInMethod');

export const SignInMethodEnum = { ZIR: 'ZIR', Legacy: 'Legacy' } as const;
type SignInMethod = keyof typeof SignInMethodEnum;
const SignInMethodSchema = ['ZIR', 'Legacy'] as const;
const ClientTypeSchema = ['mobile', 'desktop'] as const;
type ClientType = (typeof ClientTypeSchema)[number];

export interface SignInMethods {
  /** With Google. */
  siwg: SignInMethod;
  /** With Apple. */
  siwa: SignInMethod;
}
interface RolloutEntry {
  host_name: string;
  siwg_percentage: number;
  siwa_enabled: boolean;
}
const LEGACY: SignInMethods = { siwg: 'Legacy', siwa: 'Legacy' };
export const isSignInMethodEnum = (value: unknown): value is SignInMethod =>
  value === 'ZIR' || value === 'Legacy';

/** Null if there is no complete pair of digits. */
export function stringToByteArr(hex: string): number[] | null {
  // Reads two digits at a time, and a single digit left at the end is dropped: "ab1" gives [171].
  return hex.match(/../g)?.map((pair) => Number.parseInt(pair, 16)) ?? null;
}
export function determineSignInMethod(deviceHash: string | null, entry: RolloutEntry): SignInMethods {
  // Only the first byte counts, so devices fall into 256 steps. The same identifier gives the same
  // byte, so a device that has the new way keeps it while the percentage grows.
  const [first] = (deviceHash && stringToByteArr(deviceHash)) || [];
  // Without a hash the position is 1, so such a device gets ZIR only once the percentage reaches
  // 100.
  const position = first === undefined ? 1 : first / 256;
  const { siwg_percentage: percentage } = entry;
  // A hash that starts with "80" gives 128 / 256 = 0.5, so ZIR begins at 50 percent. Zero is
  // excluded by itself, since a first byte of 0 gives position 0 and 0 >= 0 would hold. Apple's
  // method is a plain switch that ignores the device.
  return {
    siwg: percentage !== 0 && percentage >= 100 * position ? 'ZIR' : 'Legacy',
    siwa: entry.siwa_enabled === true ? 'ZIR' : 'Legacy',
  };
}

export async function fetchRolloutData(
  trc: Trace,
  http: HttpClient,
  clientType: ClientType,
): Promise<RolloutEntry[]> {
  const { status, statusText, result } = await http.request(trc, {
    method: 'GET',
    url: `https://${deployment.serviceHost}`,
    path: `/qdclients/${clientType}/features_rollout.json`,
    headers: { 'Cache-Control': 'no-cache' },
  });
  // Throwing makes the resolver fall back on the remembered methods, whereas an empty list makes
  // it answer Legacy.
  if (status >= 300)
    throw new Error(`Failed to fetch Rollout data. status: ${status}, statusText: ${statusText}.`);
  logger.debug('Rollout data is recieved', result);
  const entries = safeParse<unknown>(result);
  if (!Array.isArray(entries)) return [];
  const members = ['host_name', 'siwg_percentage', 'siwa_enabled'];
  // The truthiness test comes first because Object.hasOwn throws on null. Only the presence of the
  // names is checked, not the types of their values.
  return entries.filter((entry) => entry && members.every((name) => Object.hasOwn(entry, name)));
}

export async function getFallbackSignInMethodValue(
  trc: Trace,
  settings: LocalSettings,
): Promise<SignInMethods> {
  try {
    const [siwg, siwa] = [
      await settings.getSystemValue(trc, null, 'siwgMethod'),
      await settings.getSystemValue(trc, null, 'siwaMethod'),
    ];
    // Each value is checked by itself, so one that is absent or unknown becomes Legacy without
    // affecting the other.
    return {
      siwg: isSignInMethodEnum(siwg) ? siwg : 'Legacy',
      siwa: isSignInMethodEnum(siwa) ? siwa : 'Legacy',
    };
  } catch {
    return LEGACY;
  }
}

const SignInMethodsType = schemaToGraphQLType(
  { siwg: SignInMethodSchema, siwa: SignInMethodSchema },
  'FeatureRolloutDataResult',
  true,
  false,
  { siwg: 'SignInMethodEnum', siwa: 'SignInMethodEnum' },
);
const signInMethod = (http: HttpClient | null): ResolverEntry => ({
  description: 'Get Gradual Release Feature Flag',
  ...operation(
    SignInMethodsType,
    { serviceHost: 'string', featureRolloutClientType: ClientTypeSchema },
    async (args, context) => {
      // These checks stand before the try, so their errors reach the caller instead of being
      // answered from the settings.
      if (!context) throw new InternalError('No Context');
      if (!http) throw new InternalError('No HttpClient');
      const { serviceHost, featureRolloutClientType: clientType } = args;
      if (!clientType || !serviceHost)
        throw new MissingParameterError('Both serviceHost and clientType must be passed');
      const { trc, localSettings, clientCredentials } = context;
      try {
        const entries = await fetchRolloutData(trc, http, clientType);
        const entry = entries.find(({ host_name }) => host_name === serviceHost);
        if (!entry) return LEGACY;
        const deviceID = clientCredentials?.deviceIdentifier;
        const methods = determineSignInMethod(deviceID === undefined ? null : md5(deviceID), entry);
        // A failure to store also ends in the catch below, and the answer then comes from the
        // settings rather than from the methods just computed.
        await localSettings.setSystemValue(trc, 'siwgMethod', methods.siwg);
        await localSettings.setSystemValue(trc, 'siwaMethod', methods.siwa);
        return methods;
      } catch (error) {
        logger.error('Failed to fech gradual rollout information', error);
        return getFallbackSignInMethodValue(trc, localSettings);
      }
    },
    { featureRolloutClientType: 'ClientTypeEnum' },
  ),
});

export const getFeatureRolloutPlugin = (http: HttpClient | null): Plugin => ({
  name: 'FeatureRolloutPlugin',
  defineQueries: () => ({ SignInMethod: signInMethod(http) }),
});
