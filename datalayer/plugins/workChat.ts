/** Whether the user uses the work chat. The service stores the choice for all of the user's devices. */
import { getNullableType } from 'graphql';
import { RetryError } from '../../core/errors';
import { logAndDiscardError } from '../../core/logger';
import {
  QDRS_PREFERENCE_WORKCHATACTIVE,
  QDRS_PREFERENCE_WORKCHATACTIVE_TIMESPAN,
} from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import type { Plugin, ResolverContext, ResolverEntry } from '../contracts/plugins';
import { retrieveAuthorizedToken } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { always, operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

/**
 * Tells a choice that the user has made (isChosen) from an assumption, so that isActive can be
 * true without anybody having decided.
 */
interface WorkChatUse {
  isActive: boolean;
  isChosen: boolean;
}
/** The device's own setting with the service's last answer, which counts as long as there is no network. */
const LAST_ANSWER = 'WorkChatUse';

/**
 * Goes from the firmest evidence to the weakest: the stored preference, then vaultAuth, then
 * recent messages. The second request is made only if the first two say nothing.
 */
async function askService(
  { trc, thriftComm }: ResolverContext,
  { token, urls, vaultAuth }: AuthData,
): Promise<WorkChatUse> {
  const { preferences } = await thriftComm
    .getNoteStore(urls.noteStoreUrl)
    .getPreferences(trc, token, [QDRS_PREFERENCE_WORKCHATACTIVE]);
  // A preference is a list of strings, of which the first counts. A missing preference, an empty
  // list and an empty string all go on to the assumptions below.
  const choice = preferences?.[QDRS_PREFERENCE_WORKCHATACTIVE]?.[0];
  // Anything other than 'true' means inactive, but still counts as chosen.
  if (choice) return { isActive: choice === 'true', isChosen: true };
  if (vaultAuth) return { isActive: true, isChosen: false };
  // The timespan is taken from milliseconds, so it has to be in milliseconds as well.
  const sinceTimestamp = Date.now() - QDRS_PREFERENCE_WORKCHATACTIVE_TIMESPAN;
  const messages = thriftComm.getMessageStore(urls.messageStoreUrl);
  return { isActive: await messages.hasNonEmptyMessages(trc, token, { sinceTimestamp }), isChosen: false };
}

async function workChatUse(context: ResolverContext): Promise<WorkChatUse> {
  const { trc, localSettings } = context;
  const token = await retrieveAuthorizedToken(context);
  // Without a token nothing is asked and nothing is kept.
  if (!token) return { isActive: false, isChosen: false };
  const auth = decodeAuthData(token);
  try {
    const use = await askService(context, auth);
    // Kept under the user's id, so that accounts on one device don't get each other's answer. Each
    // successful query renews it.
    const keeping = localSettings.setVelloraValue(trc, auth.userID, LAST_ANSWER, JSON.stringify(use));
    // A failure to keep the answer is only logged. Otherwise it would land in the catch below, and
    // a good answer would be lost.
    await logAndDiscardError(keeping, 'Failed to keep whether the work chat is used');
    return use;
  } catch (error) {
    // Only a RetryError may fall back on the kept answer. For other errors, or when nothing was
    // kept, this is falsy and the error is thrown on.
    const last =
      error instanceof RetryError && (await localSettings.getVelloraValue(trc, auth.userID, LAST_ANSWER));
    if (!last) throw error;
    return JSON.parse(last);
  }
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
/**
 * The result type is made nullable because the mutator answers null when there is no token.
 */
const preferencesSetWorkChatActive: ResolverEntry = operation(
  getNullableType(GenericMutationResult),
  { isActive: 'boolean' },
  async ({ isActive }, context) => {
    const auth = await retrieveAuthorizedToken(context);
    if (!auth) return null;
    const { token, urls } = decodeAuthData(auth);
    // Written as 'true' or 'false' in a list of one, the form that askService reads back.
    const preferences = { [QDRS_PREFERENCE_WORKCHATACTIVE]: [String(isActive)] };
    // Goes straight to the service: without a network this fails, and the caller gets the error.
    await context.thriftComm
      .getNoteStore(urls.noteStoreUrl)
      .updatePreferences(context.trc, token, { preferences });
    return { success: true };
  },
);

export const getPreferencePlugin = (): Plugin => ({
  name: 'workchatactive',
  defineQueries: () => ({ preferenceGetWorkChatActive }),
  defineMutators: () => ({ preferencesSetWorkChatActive }),
});
