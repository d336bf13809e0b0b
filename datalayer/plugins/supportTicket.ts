/** Sends a request for help, with the log if the user allows it. */
import { InternalError, MissingParameterError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { createLogger } from '../../core/logger';
import type { Files } from '../../host/types';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { retrieveAuthorizedToken, validateDB } from '../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

/**
 * Files a ticket through the utility store of the signed-in user. The resolver checks the
 * arguments, obtains the token and the service address, reads the log if one is named, and then
 * sends everything in one call. The map of unanswered tickets lives in memory and outlasts a
 * single call: a ticket gets its name before it is sent and loses it only after the call succeeds,
 * so a repeated attempt with the same words goes out under the same name.
 */
const logger = createLogger('vellora:support');

const SupportTicketResult = schemaToGraphQLType({ success: 'boolean' }, 'SupportTicketResult', false);
const ticketArgs = {
  subject: 'string',
  body: 'string',
  logUri: 'string?',
  applicationVersion: 'string?',
  carrierInfo: 'string?',
  osInfo: 'string?',
  connectionInfo: 'string?',
  contactEmail: 'string?',
  deviceInfo: 'string?',
  tags: 'string[]?',
} as const;

/** The names of tickets that may have arrived though their answers got lost, by what they say. */
const unanswered = new Map<string, string>();

const fileSupportTicket = (files: Pick<Files, 'readText'> | null): ResolverEntry => ({
  description: 'fill the support ticket',
  ...operation(SupportTicketResult, ticketArgs, async ({ subject, body, logUri, ...about }, context) => {
    validateDB(context, 'Must be authenticated to file the support ticket');
    // Text that consists only of spaces counts as missing too.
    if (!subject?.trim() || !body?.trim())
      throw new MissingParameterError('Missing argument for fileSupportTicket mutation');
    // Checked before the token is fetched, so the assertion on files below holds whenever logUri
    // is set.
    if (logUri && !files) throw new InternalError('Must be provided with file system client');
    const { token, urls } = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
    const log = logUri
      ? await files!.readText(logUri).catch((error) => {
          // A ticket without its log is better than none.
          logger.error('Error reading file:', error);
          return null;
        })
      : null;
    // An array keeps the border between the two texts: "a" with "bc" and "ab" with "c" give
    // different keys, which plain joining would not.
    const words = JSON.stringify([subject, body]);
    const name = unanswered.get(words) ?? uuid();
    // Must happen before the call. If the call throws, the entry stays and the next attempt finds
    // it.
    unanswered.set(words, name);
    const thriftComm = context.thriftComm.forChange(name);
    // The remaining arguments pass through under their own names, while body is renamed. An empty
    // log is still attached, since only null leaves it out.
    await thriftComm.getUtilityStore(urls.utilityUrl).fileSupportTicket(context.trc, token, {
      ...about,
      subject,
      issueDescription: body,
      ...(log !== null && { logFile: { body: log } }),
    });
    unanswered.delete(words);
    return { success: true };
  }),
});

export const getSupportTicketPlugin = (files: Pick<Files, 'readText'> | null): Plugin => ({
  name: 'SupportTicketPlugin',
  defineMutators: () => ({ fileSupportTicket: fileSupportTicket(files) }),
});
