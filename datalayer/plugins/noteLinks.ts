/** The addresses of a note: in this app, on the service's page, and on the page of its earlier versions. */
import { NotFoundError } from '../../core/errors';
import { firstStashEntry } from '../../core/stash';
import { CoreEntityTypes } from '../contracts/constants';
import type { ResolverContext, ResolverEntry } from '../contracts/plugins';
import { retrieveAuthorizedToken, storeOf, validateDB } from '../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../engine/surface/types';
import { isThere, movedNoteFor } from '../model/heir';
import { decodeAuthData } from '../service/auth/authData';
import { notesShown } from './draftJournal';

/** The service uses this number for an unknown owner. */
const NOBODY = 1;

async function linkFacts(context: ResolverContext, id: string) {
  const db = validateDB(context);
  if (!id) throw new NotFoundError(id, 'Missing note id argument');
  const { urlHost: serviceBaseUrl } = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
  const ref = { id, type: CoreEntityTypes.Note };
  const { node, syncContext } = await db.getNodeWithContext(context, ref);
  if (!node) throw new NotFoundError(id, 'Note argument not found');
  const metadata = syncContext && (await db.getSyncContextMetadata(context, syncContext));
  if (!metadata) throw new Error('Unable to find metadata for note');
  const { shard, userSlot } = decodeAuthData(metadata.authToken ?? '');
  return {
    id,
    business: metadata.isVaultUser,
    parentId: firstStashEntry(node.inputs.parent)?.srcID ?? null,
    shard,
    userSlot,
    ownerId: metadata.userID || NOBODY,
    noteTitle: node.label,
    serviceBaseUrl,
  };
}

const text = schemaToGraphQLType('string');
const quilldexNoteLink: ResolverEntry = operation(text, { note: 'ID' }, async ({ note }, context) => {
  const { ownerId, shard, id, parentId } = await linkFacts(context, note);
  if (!parentId) throw new Error('Unable to generate note link. Missing notebook parent');
  return `quilldex:///view/${ownerId}/${shard}/${id}/${parentId}`;
});
const webNoteLink: ResolverEntry = operation(text, { note: 'ID' }, async ({ note }, context) => {
  const { serviceBaseUrl, shard, ownerId, id, noteTitle } = await linkFacts(context, note);
  return `${serviceBaseUrl}/shard/${shard}/nl/${ownerId}/${id}?title=${encodeURIComponent(noteTitle)}`;
});

const LAYOUTS = [
  ...(['EMBED', 'NATIVEEMBED', 'WEB', 'IPHONE', 'ANDROID', 'IPAD', 'WP7'] as const),
  ...(['APP', 'MICRO', 'OAUTHMICRO', 'SMALL', 'MOBILE', 'WEBEMBED', 'MAC'] as const),
];
const noteHistoryUrl: ResolverEntry = operation(
  text,
  { note: 'string', layout: LAYOUTS },
  async ({ note, layout }, context) => {
    const { serviceBaseUrl, shard, userSlot, business, id } = await linkFacts(context, note);
    if (!layout) throw new Error('Missing layout argument');
    const slot = business || userSlot === null ? '' : `/u/${userSlot}`;
    const dispatch = business ? '/business/dispatch' : '';
    return `${serviceBaseUrl}${slot}/shard/${shard}${dispatch}/NoteVersions.action?layout=${layout}&guid=${id}`;
  },
  { layout: 'NoteHistoryUrl_layout' },
);

const movedNote: ResolverEntry = {
  description:
    'The present id of a note that was moved to another account. Only a link follows what a guest has moved.',
  ...operation(schemaToGraphQLType('ID'), { note: 'ID', isLink: 'boolean?' }, async (args, context) => {
    const { note, isLink } = args;
    const notes = await notesShown(context.trc, storeOf(context), context.watcher);
    return (await isThere(notes, note, true)) ? null : movedNoteFor(notes, note, { isLink: isLink === true });
  }),
};

export const noteLinkQueries = { quilldexNoteLink, webNoteLink, noteHistoryUrl, movedNote };
