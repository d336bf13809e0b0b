/** Asks the experiment service directly, with experiment arms that the caller chooses. */
import { GraphQLEnumType, GraphQLInputObjectType, GraphQLList, GraphQLNonNull, GraphQLString } from 'graphql';
import { NotFoundError } from '../../core/errors';
import { MILLIS_IN_ONE_DAY } from '../../core/time';
import { TClientType } from '../../protocol/service';
import type { Plugin, ResolverContext, ResolverEntry } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { retrieveAuthorizedToken, validateDB } from '../engine/surface/requestContext';
import { enumType, operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';
import { experimentsAddress, toUserClientInfo } from '../sync/periodic';
import { enumToGraphQLEnumValues } from './commEngine';

/**
 * Twelve hours. An answer is reused only while it is younger than this, and the watcher's timers
 * are set to run out at the same moment.
 */
const LIFETIME_MS = MILLIS_IN_ONE_DAY / 2;
type Service = ReturnType<ThriftComm['getCadenzoService']>;

/**
 * Collects every missing name first, so that one error lists them all. It tests only whether the
 * key is present: { clientType: null } passes, while {} throws.
 */
export function validateResolverArgs(names: readonly string[], args: object): void {
  const missing = names.filter((name) => !Object.hasOwn(args, name));
  if (missing.length) throw new Error(`Missing query arguments: ${missing.join(', ')}`);
}
/**
 * Both queries go through here. The authorized token is decoded on each call, because it holds the
 * token to send as well as the web prefix from which the service's address is made. A missing
 * jsonResponse becomes null, and a failed call rejects to the resolver.
 */
async function cadenzoRequest(
  context: ResolverContext,
  call: (service: Service, token: string) => Promise<{ jsonResponse?: string | null }>,
): Promise<string | null> {
  const { token, urls } = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
  const service = context.thriftComm.getCadenzoService(experimentsAddress(urls.webApiUrlPrefix));
  return (await call(service, token)).jsonResponse ?? null;
}

interface PropsArgs {
  clientType: number;
  overridingArmIds?: { experimentName: string; experimentArmName: string }[] | null;
  platform?: string | null;
}
const { KIB, HALCYON, DRAVON } = TClientType;
/**
 * One field definition serves both names of an override, so an override that lacks either name is
 * rejected by GraphQL before the resolver runs.
 */
const required = { type: new GraphQLNonNull(GraphQLString) };

/**
 * The cache lives in this closure, so each plugin instance has its own. It has one slot: an answer
 * to a different question replaces the one before.
 */
export function getQDCadenzoPlugin(): Plugin {
  /** The last answer, with the question and the user that it was for. */
  let cache: { key: string; props: string | null; timestamp: number } | null = null;

  const getCadenzoProps: ResolverEntry = {
    type: schemaToGraphQLType({ props: 'string?' }, 'getCadenzoProps'),
    deprecationReason:
      'CadenzoProps moved to graph. Kept only for QA purposes\nThis plugin allows to query with overridingArmIds',
    args: {
      clientType: {
        type: new GraphQLNonNull(
          new GraphQLEnumType({
            name: 'CadenzoClientType',
            values: enumToGraphQLEnumValues({ KIB, HALCYON, DRAVON }),
          }),
        ),
      },
      overridingArmIds: {
        type: new GraphQLList(
          new GraphQLInputObjectType({
            name: 'CadenzoOverridingArmIds',
            fields: { experimentName: required, experimentArmName: required },
          }),
        ),
      },
      platform: {
        type: enumType(
          'CadenzoPlatform',
          ['UNKNOWN', 'ANDROID', 'IOS', 'LINUX', 'MAC', 'WINDOWS'].map((name) => `PLATFORM_${name}`),
        ),
      },
      requestingEnvironment: {
        type: enumType('CadenzoRequestingEnvironment', [
          'LOCALHOST',
          'PREPROD',
          'STAGE',
          'PRODUCTION',
          'DOZU',
        ]),
      },
    },
    async resolve(_parent, args: PropsArgs, context) {
      validateResolverArgs(['clientType'], args);
      const db = validateDB(context);
      // The user is read even when the answer is cached, because the ID and the service level are
      // part of the key. After a change of either, the old answer no longer matches.
      const user = await db.getUserNode(context);
      if (!user) throw new NotFoundError('', 'user not found');
      // In the key below, JSON.stringify turns an undefined list element into null. A platform
      // that was left out and one given as null therefore share a cached answer, which fits, since
      // both reach the service as undefined.
      const { clientType, platform, overridingArmIds } = args;
      const { internal_userID, serviceLevel } = user.NodeFields;
      // Each of these may change the answer.
      const key = JSON.stringify([internal_userID, serviceLevel, clientType, platform, overridingArmIds]);
      // Read once, before the requests, so the stored age counts from the question and not from
      // the arrival of the answer.
      const now = Date.now();
      // With an answer stored at hour 0 and a query at hour 5, 0 > 5 - 12 holds, so it is reused
      // and the watcher is triggered after the remaining 7 hours. At hour 12 exactly, 0 > 0 fails
      // and the service is asked again.
      if (cache?.key === key && cache.timestamp > now - LIFETIME_MS) {
        context.watcher?.triggerAfterTime(LIFETIME_MS - (now - cache.timestamp));
        return { props: cache.props };
      }
      // Set before the request, so the timer is in place even if the request throws.
      context.watcher?.triggerAfterTime(LIFETIME_MS);
      const { thriftHost: host } = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
      const userInfo = toUserClientInfo({ clientType, platform: platform ?? undefined, host, user });
      // Spreading null or undefined adds nothing, so without overrides the request has no such
      // key. An empty list is still sent.
      const request = { clientType, userInfo, ...(overridingArmIds && { overridingArmIds }) };
      const props = await cadenzoRequest(context, (service, token) =>
        service.getProps2(context.trc, token, request),
      );
      // Reached only after a successful call, so a failure leaves the earlier answer in its slot.
      // A null answer is cached like any other.
      cache = { key, props, timestamp: now };
      return { props };
    },
  };
  // Nothing is cached here: each query asks the service. The arguments are passed on whole as the
  // request. The schema marks clientType as optional, so it is the check in the resolver that
  // turns down a query without it.
  const getCadenzoServiceState: ResolverEntry = operation(
    schemaToGraphQLType({ serviceState: 'string?' }, 'getCadenzoServiceState'),
    { clientType: 'number?' },
    async (args, context) => {
      validateResolverArgs(['clientType'], args);
      const serviceState = await cadenzoRequest(context, (service, token) =>
        service.getServiceState2(context.trc, token, args),
      );
      return { serviceState };
    },
  );
  return {
    name: 'QDCadenzo',
    async init() {
      // Drops the answer of an earlier run, so the first query after a start asks the service.
      cache = null;
    },
    defineQueries: () => ({ getCadenzoProps, getCadenzoServiceState }),
  };
}
