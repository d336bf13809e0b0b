/** Which other apps of the same maker the user has used. */
import type { Trace } from '../../core/trace';
import { CrossPromotionInfo } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { retrieveAuthorizedToken } from '../engine/surface/requestContext';
import { schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

/**
 * Asks the utility store for a set of flags and returns them as plain booleans. The field names
 * come from the protocol's CrossPromotionInfo and shape both the GraphQL type and the result, so
 * the two can't drift apart.
 */
const FIELDS = Object.keys(CrossPromotionInfo);

export async function getCrossPromotionsInfo(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
): Promise<Record<string, boolean>> {
  const info: Record<string, boolean | null | undefined> = await thriftComm
    .getUtilityStore(urls.utilityUrl)
    .getCrossPromotionInfo(trc, token);
  // Goes by the known fields, not by the answer: a flag that is null or absent becomes false, and
  // an unknown one is dropped.
  return Object.fromEntries(FIELDS.map((field) => [field, info[field] ?? false]));
}

const CrossPromotionsInfo: ResolverEntry = {
  type: schemaToGraphQLType(
    Object.fromEntries(FIELDS.map((field) => [field, 'boolean'])),
    'CrossPromotionInfo',
  ),
  args: {},
  // The decoded token supplies both the credentials and the utility URL for the call.
  async resolve(_parent, _args, context) {
    const auth = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
    return getCrossPromotionsInfo(context.trc, context.thriftComm, auth);
  },
};
export const setupQDCrossPromotionPlugin = (): Plugin => ({
  name: 'QDCrossPromotions',
  defineQueries: () => ({ CrossPromotionsInfo }),
});
