/** Whether the user uses the work chat. The service stores the choice for all of the user's devices. */
import { getNullableType } from 'graphql';
import {
  QDRS_PREFERENCE_WORKCHATACTIVE,
  QDRS_PREFERENCE_WORKCHATACTIVE_TIMESPAN,
} from '../../protocol/service';
import type { Plugin, ResolverContext, ResolverEntry } from '../contracts/plugins';
import { retrieveAuthorizedToken } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always, schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

async function workChatUse(context: ResolverContext): Promise<{ isActive: boolean; isChosen: boolean }> {
  const { trc, thriftComm } = context;
  const auth = await retrieveAuthorizedToken(context);
  if (!auth) return { isActive: false, isChosen: false };
  const { token, urls, vaultAuth } = decodeAuthData(auth);
  const { preferences } = await thriftComm
    .getNoteStore(urls.noteStoreUrl)
    .getPreferences(trc, token, [QDRS_PREFERENCE_WORKCHATACTIVE]);
  const choice = preferences?.[QDRS_PREFERENCE_WORKCHATACTIVE]?.[0];
  if (choice) return { isActive: choice === 'true', isChosen: true };
  if (vaultAuth) return { isActive: true, isChosen: false };
  const sinceTimestamp = Date.now() - QDRS_PREFERENCE_WORKCHATACTIVE_TIMESPAN;
  const messages = thriftComm.getMessageStore(urls.messageStoreUrl);
  return { isActive: await messages.hasNonEmptyMessages(trc, token, { sinceTimestamp }), isChosen: false };
}

const preferenceGetWorkChatActive: ResolverEntry = {
  type: schemaToGraphQLType(
    { isActive: 'boolean', isChosen: 'boolean' },
    'preferenceGetWorkChatActiveResult',
  ),
  ...always,
  args: {},
  resolve: (_parent, _args, context) => workChatUse(context),
};
const preferencesSetWorkChatActive: ResolverEntry = {
  type: getNullableType(GenericMutationResult),
  args: schemaToGraphQLArgs({ isActive: 'boolean' }),
  async resolve(_parent, { isActive }: { isActive: boolean }, context) {
    const auth = await retrieveAuthorizedToken(context);
    if (!auth) return null;
    const { token, urls } = decodeAuthData(auth);
    const preferences = { [QDRS_PREFERENCE_WORKCHATACTIVE]: [String(isActive)] };
    await context.thriftComm
      .getNoteStore(urls.noteStoreUrl)
      .updatePreferences(context.trc, token, { preferences });
    return { success: true };
  },
};

export const getPreferencePlugin = (): Plugin => ({
  name: 'workchatactive',
  defineQueries: () => ({ preferenceGetWorkChatActive }),
  defineMutators: () => ({ preferencesSetWorkChatActive }),
});
