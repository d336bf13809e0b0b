/*
 * Answers the calls of the note store by handing each to the desk or library that the caller's
 * token opens. A typical handler looks up the record together with the right that the call needs,
 * which throws if it is refused, and only then writes. Related writes are grouped in
 * `library.commit`, and the result is either the record as the desk shows it or its new update
 * number. Those numbers drive synchronization: devices fetch what is newer than the count they
 * know, so a change that others should notice has to give its record a new one.
 */
import type { FolderRight } from '../../protocol/rights';
import {
  type NoteStore,
  QDRS_ATTRIBUTE_MAP_MAX,
  QDRS_EXPUNGE_NOTES_MAX,
  QDRS_SNIPPETS_NOTES_MAX,
  type TLinkedNotebook,
  TRecipientStatus,
  TUserSetting,
  UNSEEN_CHANGE,
} from '../../protocol/service';
import { qdmlToPlainText as plainText } from '../../qdml';
import { businessOf } from '../accounts/business';
import { thisMonth } from '../accounts/uploads';
import { type Desk, Level, publicKeyOf } from '../desk';
import { badData, conflict, denied, isDiskFull, missing, overLimit } from '../failures';
import type { NoteRecord } from '../library';
import { syncChunk } from '../library/chunk';
import { leaveOwnDefault, settleDefault } from '../library/defaultNotebook';
import { createNote } from '../library/keptTexts';
import { isEmail } from '../mail/mailAddress';
import { sendInName } from '../mail/outgoing';
import { nameOfNote, snippetOf } from '../pages/noteNames';
import { withTasks } from '../pages/tasksInText';
import { contextBytes, findNotes, findRelatedNotes, newSearchInfo } from '../search/notes';
import { desksOf, notesOf } from '../search/places';
import { relatedTo, suggest } from '../search/suggestions';
import { moveNotebook } from '../sharing/moves';
import { countNotes, joinPublished, listPublished } from '../sharing/published';
import {
  guestResult,
  linkNotebook,
  manageNotebookShares,
  manageNoteShares,
  notebookOfShare,
  openSharedNote,
  openSharedNotebook,
  shareNote,
  shareNotebook,
} from '../sharing/shares';
import {
  createSpace,
  joinSpace,
  leaveSpace,
  listSpaces,
  looksOf,
  manageSpace,
  setLooks,
  showSpace,
  spaceOf,
  updateSpace,
  visibleSpace,
} from '../sharing/spaces';
import { type CallContext, type Handlers, MOST_LISTED } from './types';

/**
 * Finds the desk that has the notebook. Users change their own settings for a notebook with their own token, whether it
 * is theirs, their business's or a friend's.
 */
function deskWith({ desk, service, token }: CallContext, notebook: string): Desk {
  // The places are tried from nearest to farthest: the user's own store, the business, then a
  // notebook shared with them. The business is asked only if the token is the owner's and the user
  // belongs to one.
  const holds = ({ library }: Desk) => library.table('notebook').has(notebook);
  const own = desk();
  if (holds(own)) return own;
  const business = own.isOwner && businessOf(own.actor) ? service.deskAt(token, 'business') : null;
  return business && holds(business) ? business : openSharedNotebook(service, own.actor.id, notebook);
}

const entry = (data: Record<string, string>, guid: string, key: string): string => {
  // Keys come from clients, so only own properties count. A plain lookup of `toString` would find
  // the inherited function instead of reporting a missing entry.
  if (!Object.hasOwn(data, key)) throw missing('NoteAttributes.applicationData.key', `${guid}/${key}`);
  return data[key]!;
};
/**
 * Returns a copy and leaves the stored record untouched. A key that isn't there is no error.
 */
const without = (data: Record<string, string>, key: string): Record<string, string> => {
  const { [key]: _, ...rest } = data;
  return rest;
};
/** Throws if one of the notes was changed after `updateCount`. Without that, callers mean the notes as they are now. */
function checkSeen(notes: readonly NoteRecord[], updateCount: number): void {
  // With an `updateCount` of 40, a note numbered 40 passes and one numbered 41 is a conflict. Zero
  // skips the check.
  if (updateCount && notes.some(({ usn }) => usn > updateCount)) throw conflict(UNSEEN_CHANGE);
}
/**
 * Turns the old map into a new one without altering it. Setting and removing an entry differ only
 * in this function, so `changeNote` and `changeResource` hold the rights and the commit for both.
 */
type Change = (old: Record<string, string>) => Record<string, string>;
const withEntry =
  (key: string, value: string): Change =>
  (old) => {
    // The limit applies only to new keys. In a full map, the value of a known key can still be
    // replaced.
    if (!Object.hasOwn(old, key) && Object.keys(old).length >= QDRS_ATTRIBUTE_MAP_MAX)
      throw overLimit('applicationData');
    return { ...old, [key]: value };
  };
const changeNote = (desk: Desk, guid: string, change: Change): number => {
  // Application data counts as metadata, so this right is enough and permission to edit the
  // content isn't asked for. A refusal throws before the commit begins.
  const note = desk.note(guid, 'canUpdateMetadata');
  return desk.library.commit(() => desk.library.putNote({ ...note, appData: change(note.appData) }).usn);
};
const changeResource = (desk: Desk, guid: string, change: Change): number => {
  const resource = desk.resource(guid, 'canUpdateMetadata');
  return desk.library.commit(() => {
    const { usn } = desk.library.putResource({ ...resource, appData: change(resource.appData) });
    // The note is stored again without changes, so that it gets a new number and devices that
    // follow notes notice the change in its file. The caller still gets the number of the
    // resource.
    desk.library.putNote(desk.library.note(resource.noteGuid));
    return usn;
  });
};

export const noteStore: Handlers<typeof NoteStore> = {
  getSyncState(_args, { desk, service }) {
    const { library, actor, self, isOwner, isBusiness, guest } = desk();
    if (isOwner)
      try {
        settleDefault(service, actor);
      } catch (error) {
        // Then it is done once there is room.
        if (!isDiskFull(error)) throw error;
      }
    // Read after the default notebook is settled, so that the count includes what that step may
    // have written.
    const { usn } = library.meta;
    const state = {
      currentTime: service.now(),
      fullSyncBefore: 0,
      updateCount: usn,
      runs: library.runs,
      ...(service.syncInterval && {
        clientSyncRateConfig: { syncStateIntervalMillis: service.syncInterval },
      }),
    };
    // Guests mustn't learn anything about the owner's account.
    if (guest) return state;
    // `userLastUpdated` is the latest of three times, so a change to the user, to the limits or of
    // the month is enough to move it forward. With 100, 250 and 200, it is 250.
    return {
      ...state,
      uploaded: service.uploads.of(actor.id),
      // With each month, a new upload limit begins.
      userLastUpdated: Math.max(
        service.people.user(self)!.updated,
        service.limitsSince,
        thisMonth(service.now()),
      ),
      userMaxMessageEventId: service.messages.newest(actor.id),
      currentDevicesUsed: service.accounts.devices(actor.id),
      showChoiceScreen: false,
      ...(isBusiness && { businessUsersUpdateCount: service.businessCount(actor.business!.id) }),
    };
  },
  // The number of entries is kept between 1 and `MOST_LISTED`. A client that asks for 0 gets the
  // limit 1, since with no entries it could never advance.
  getFilteredSyncChunk: ({ afterUSN, maxEntries, filter }, { desk }) =>
    syncChunk(desk(), afterUSN, Math.min(MOST_LISTED, Math.max(1, maxEntries)), filter ?? {}),

  // ------------------------------------------------------------------------------------------ notes

  getNote: ({ guid, withContent }, { desk }) => desk().showNote(desk().note(guid), withContent),
  // Only an explicit true brings the content. A missing result specification counts as false.
  getNoteWithResultSpec: ({ guid, resultSpec }, { desk }) =>
    desk().showNote(desk().note(guid), resultSpec?.includeContent === true),
  // The inner `createNote` is the imported function, not this handler. It runs in one commit, so
  // the note and what belongs to it are stored together.
  createNote: ({ note }, { desk, service }) => desk().library.commit(() => createNote(service, desk(), note)),
  updateNote: ({ note }, { desk }) => desk().showNote(desk().updateNote(note)),
  copyNote({ noteGuid, toNotebookGuid }, { desk }) {
    const { notebookGuid } = desk().note(noteGuid, 'canDuplicate');
    // Without a target, the copy goes into the notebook of the original. The right to create notes
    // is checked there as well, since being allowed to duplicate a note doesn't include it.
    const target = desk().notebook(toNotebookGuid || notebookGuid, 'canCreateNote');
    return desk().showNote(desk().library.copyNote(noteGuid, target.guid!, desk().actor.id));
  },
  expungeNotes({ guids, updateCount }, { desk }) {
    if (guids.length > QDRS_EXPUNGE_NOTES_MAX) throw denied('guids');
    // All notes are looked up and checked before the first is deleted, so one refused or recently
    // changed note stops the whole call.
    const notes = guids.map((guid) => desk().noteToExpunge(guid));
    checkSeen(notes, updateCount);
    return desk().expungeNotes(notes);
  },
  getNoteApplicationData: ({ guid }, { desk }) => ({ fullMap: desk().note(guid).appData }),
  getNoteApplicationDataEntry: ({ guid, key }, { desk }) => entry(desk().note(guid).appData, guid, key),
  setNoteApplicationDataEntry: ({ guid, key, value }, { desk }) =>
    changeNote(desk(), guid, withEntry(key, value)),
  unsetNoteApplicationDataEntry: ({ guid, key }, { desk }) =>
    changeNote(desk(), guid, (old) => without(old, key)),
  getNoteSnippetsV2({ guids, maxLength }, { desk }) {
    const snippets: Record<string, string> = {};
    // Guids beyond the limit are dropped without an error, unlike in `expungeNotes`, so a caller
    // has to ask for the rest in further calls.
    for (const guid of guids.slice(0, QDRS_SNIPPETS_NOTES_MAX)) {
      const note = desk().library.table<NoteRecord>('note').get(guid);
      // Notes that are unknown or that the caller can't read are left out of the answer. One such
      // guid therefore doesn't spoil the others, and the answer doesn't tell the two cases apart.
      if (!note || desk().levelOfNote(note) === Level.NONE) continue;
      snippets[guid] = snippetOf(note, maxLength);
    }
    return snippets;
  },
  findNotesMetadata({ filter, offset, maxNotes }, { desk, service }) {
    // A search covers everything that the user can read. Devices that synchronize ask each store separately.
    const isSearch = typeof filter.rawWords === 'string';
    const found = findNotes(service, isSearch ? desksOf(service, desk()) : [desk()], filter);
    // The page is cut from the complete list of hits, so `totalNotes` counts them all. With 25
    // hits, an offset of 20 and a `maxNotes` of 10, the answer has 5 notes, a total of 25 and a
    // start index of 20. Each hit is shown by the desk it was found at, because rights differ
    // between stores, while `updateCount` is that of the caller's desk alone.
    return {
      notes: found
        .slice(offset, offset + Math.min(MOST_LISTED, maxNotes))
        .map(({ desk: place, note, score }) => ({
          ...place.showNote(note),
          score,
        })),
      totalNotes: found.length,
      startIndex: offset,
      updateCount: desk().library.meta.usn,
      ...(isSearch && { searchContextBytes: contextBytes(newSearchInfo(filter.words ?? '')) }),
    };
  },
  findSearchSuggestionsV2: ({ request }, { desk, service }) =>
    suggest(service, desksOf(service, desk()), request),
  findRelated({ query, resultSpec }, { desk, service }) {
    const desks = desksOf(service, desk());
    // The note may lie in any store that the user can read. If it isn't found, `from` is undefined
    // and the search falls back to the plain text of the query.
    const [from] = query.noteGuid ? notesOf(desks, ({ guid }) => guid === query.noteGuid) : [];
    const text = from ? `${from.note.title} ${plainText(from.note.content)}` : (query.plainText ?? '');
    return relatedTo(findRelatedNotes(desks, text, query.noteGuid), resultSpec);
  },
  findInBusiness: ({ query }, { desk }) =>
    query.includeNotesCounts ? { totalNotesByNotebook: countNotes(desk()) } : {},

  // ------------------------------------------------------------------------------------------ files

  getResource({ guid, withData }, { desk, service }) {
    // The record is looked up first, so access is settled before the file is read. Its bytes are
    // stored under their hash and loaded only on request.
    const record = desk().resource(guid);
    const resource = desk().library.resourceToService(record);
    return withData
      ? { ...resource, data: { ...resource.data, body: service.files.read(record.hash) } }
      : resource;
  },
  updateResource({ resource }, { desk }) {
    const old = desk().resource(resource.guid, 'canUpdateMetadata');
    const { library } = desk();
    return library.commit(() => {
      // Application data is taken out of the attributes because it has calls of its own, with
      // their own limit. The other attributes are merged over the old ones, so a field that isn't
      // sent keeps its value.
      const { applicationData: _, ...attributes } = resource.attributes ?? {};
      const { usn } = library.putResource({ ...old, attributes: { ...old.attributes, ...attributes } });
      // As in `changeResource`, the note needs a new number for devices to see that its file has
      // changed.
      library.putNote(library.note(old.noteGuid));
      return usn;
    });
  },
  getResourceApplicationData: ({ guid }, { desk }) => ({ fullMap: desk().resource(guid).appData }),
  getResourceApplicationDataEntry: ({ guid, key }, { desk }) =>
    entry(desk().resource(guid).appData, guid, key),
  setResourceApplicationDataEntry: ({ guid, key, value }, { desk }) =>
    changeResource(desk(), guid, withEntry(key, value)),
  unsetResourceApplicationDataEntry: ({ guid, key }, { desk }) =>
    changeResource(desk(), guid, (old) => without(old, key)),

  // ------------------------------------------------------------------------------------------ notebooks

  createNotebook: ({ notebook }, { desk }) => desk().showNotebook(desk().createNotebook(notebook)),
  getNotebook: ({ guid }, { desk }) => desk().showNotebook(desk().notebook(guid)),
  getDefaultNotebook: (_args, { desk }) => desk().showNotebook(desk().homeNotebook),
  getUserNotebook: (_args, { desk }) => desk().showNotebook(desk().userNotebook()),
  renameNotebook({ guid, name }, { desk }) {
    const { stack } = desk().notebook(guid, 'canEditLabel');
    const changed = desk().updateNotebook({ guid, name, ...(stack && { stack }) });
    return changed.updateSequenceNum ?? 0;
  },
  updateNotebookWithResultSpec({ notebook }, { desk, service }) {
    // Reading access is enough to get this far. Which further rights are needed depends on what
    // the call really changes.
    const old = desk().notebook(notebook.guid);
    const { workspaceGuid, ...fields } = notebook;
    const { name, published, businessNotebook } = fields;
    const from = old.workspaceGuid || null;
    // A missing `workspaceGuid` leaves the notebook where it is, while null or an empty one takes
    // it out of its space. `to` is the place after the call, so a notebook can leave a space and
    // be published in the same call.
    const to = workspaceGuid === undefined ? from : workspaceGuid || null;
    const isMoved = to !== from;
    // In a space, its members alone see it.
    if (published && (!desk().isBusiness || to)) throw denied('Notebook.published');
    // Clients may send fields that haven't changed, so rights are collected only for real changes:
    // sending the present name needs none. `published` counts even when false, because ending
    // publication is also a matter of sharing.
    const needed: FolderRight[] = [];
    if (name && name !== old.name) needed.push('canEditLabel');
    if (typeof published === 'boolean' || businessNotebook) needed.push('canShare');
    if (isMoved) needed.push('canMove');
    for (const right of needed) desk().notebook(old.guid, right);
    // A guest who sends nothing beyond their own arrangement gets the notebook back unchanged
    // instead of an error. The owner goes on, as a stack or default needs no special right.
    if (!needed.length && !desk().isOwner) return desk().showNotebook(old);
    // Moving needs a right at both ends: `canMove` for the notebook and `canCreateFolder` in the
    // space that receives it.
    if (isMoved && to) spaceOf(desk(), to, 'canCreateFolder');
    // How the owner arranges notebooks is no guest's business.
    const { stack, defaultNotebook, ...shared } = fields;
    // For guests, the present stack is put in place of the one they sent, and their wish for a
    // default is dropped.
    const arranged = desk().isOwner ? { stack, defaultNotebook } : { stack: old.stack };
    // The move, the new fields and the default are stored as one change. The notebook is read
    // again at the end, because `settleDefault` runs after the update and may have changed it.
    return desk().library.commit(() => {
      if (isMoved) moveNotebook(desk(), old, to);
      const { guid } = desk().updateNotebook({ ...shared, ...arranged });
      if (arranged.defaultNotebook) settleDefault(service, desk().actor);
      return desk().showNotebook(desk().library.notebook(guid));
    });
  },
  /**
   * Each reader has their own settings. The notebook gets a new number, so that their other devices notice the change.
   */
  setNotebookRecipientSettings({ notebookGuid, recipientSettings }, context) {
    const desk = deskWith(context, notebookGuid);
    const { library, actor } = desk;
    return library.commit(() => {
      // A call without a status counts as joining, too, such as one from `updateLinkedNotebook`
      // that only sets a stack. Only an explicit `NOT_IN_MY_LIST` skips this.
      if (recipientSettings.recipientStatus !== TRecipientStatus.NOT_IN_MY_LIST)
        joinPublished(desk, notebookGuid);
      const key = `${actor.id}/${notebookGuid}`;
      const settings = library.table<typeof recipientSettings>('settings');
      const { recipientStatus } = recipientSettings;
      // True only if the notebook becomes the default by this call. A device that repeats the
      // status it already has needs no right for it and doesn't unsettle other defaults.
      const isChosen =
        recipientStatus === TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK &&
        recipientStatus !== settings.get(key)?.recipientStatus;
      // Access to the notebook is checked in either case. The additional right is asked for only
      // when a default is being chosen.
      desk.notebook(notebookGuid, isChosen ? 'canMakeDefault' : undefined);
      if (isChosen) {
        // The earlier default ends before the new setting is stored, so that this step can't undo
        // the choice just made. For a notebook of the business, the default in the user's own
        // store gives way as well.
        desk.endChosenDefault();
        if (desk.isBusiness) leaveOwnDefault(context.service, actor);
      }
      // Merged over the old settings, so a call that sends only a stack keeps the status.
      library.put('settings', key, { ...settings.get(key), ...recipientSettings });
      // A device that hasn't joined the notebook yet knows it only by its link.
      const { stack } = recipientSettings;
      // Links are kept in the reader's own library, which may be another than the one that holds
      // the notebook. The link's global identifier begins with the notebook's guid, hence the
      // comparison by prefix. An empty stack is still a string and is passed on, so a reader can
      // take the notebook out of its stack.
      const reader = context.service.library(actor.id);
      for (const linked of reader.table<TLinkedNotebook>('linked').values())
        if (linked.sharedNotebookGlobalId?.startsWith(notebookGuid) && typeof stack === 'string')
          reader.putLinkedNotebook({ ...linked, stack });
      return desk.showNotebook(library.putNotebook(library.notebook(notebookGuid)));
    });
  },
  listPublishedBusinessNotebooks: (_args, { desk }) => listPublished(desk()),
  expungeNotebook({ guid, updateCount }, { desk }) {
    desk().notebook(guid, 'canExpunge');
    // One note that changed after the caller's last look is enough to keep the whole notebook.
    checkSeen(desk().library.notesIn(guid), updateCount);
    // In a business, nobody else reads a notebook that can be deleted, nor the one that its notes go to.
    return desk().library.expungeNotebook(guid, desk().isBusiness ? desk().userNotebook().guid! : undefined);
  },

  // ------------------------------------------------------------------------------------------ sharing

  createOrUpdateNotebookShares({ shareTemplate }, { desk }) {
    const { notebookGuid, recipientContacts, privilege } = shareTemplate;
    const shares = shareNotebook(desk(), notebookGuid, recipientContacts ?? [], privilege ?? 0);
    return { matchingShares: shares.map((share) => desk().showShare(share)) };
  },
  manageNotebookShares: ({ parameters }, { desk }) => manageNotebookShares(desk(), parameters),
  createOrUpdateSharedNotes({ request }, { desk }) {
    const { noteGuid, recipientContacts, privilege } = request;
    const shares = shareNote(desk(), noteGuid, recipientContacts ?? [], privilege ?? 0);
    return shares.map((share) => desk().showNoteShare(share));
  },
  manageNoteShares: ({ parameters }, { desk }) => manageNoteShares(desk(), parameters),
  // The notebook is opened in the name of the calling user, and the resulting guest desk is turned
  // into an answer with its own key. `authenticateToNote` does the same for a single note.
  authenticateToSharedNotebook: ({ shareKeyOrGlobalId }, { desk, service, token }) =>
    guestResult(service, openSharedNotebook(service, desk().actor.id, shareKeyOrGlobalId), token),
  authenticateToNote: ({ guid }, { desk, service, token }) =>
    guestResult(service, openSharedNote(service, desk().actor.id, guid), token),
  getSharedNotebookByAuth(_args, { desk }) {
    const { guest, actor, people } = desk();
    const person = people.ofUser(actor).id;
    // A guest's token names the notebook but not the share, so the share is found by notebook and
    // person together. If it no longer exists, the call is denied.
    const share = [...desk().shares()].find(
      (one) => one.notebookGuid === guest?.notebook && one.person === person,
    );
    if (!share) throw denied('authenticationToken');
    return desk().showShare(share);
  },
  getOrCreateLinkedNotebook: ({ request }, { desk, service }) => linkNotebook(service, desk(), request),
  updateLinkedNotebook({ linkedNotebook: { guid, shareName, stack } }, context) {
    const own = context.library();
    const linked = own.linkedNotebook(guid);
    // Stored before the stack is handled, because `setNotebookRecipientSettings` reads the link
    // again from the library and would otherwise write back the old name.
    if (shareName) own.putLinkedNotebook({ ...linked, shareName });
    const notebookGuid = notebookOfShare(linked.sharedNotebookGlobalId!);
    // The stack belongs to the reader's settings for the notebook. Going through that handler
    // keeps settings and link alike, since it also writes the stack into the link.
    if (typeof stack === 'string')
      noteStore.setNotebookRecipientSettings!(
        { authenticationToken: context.token, notebookGuid, recipientSettings: { stack } },
        context,
      );
    // Both steps above can give the link a new number, so it is read again instead of taken from
    // `linked`.
    return own.linkedNotebook(guid).updateSequenceNum!;
  },
  expungeLinkedNotebook: ({ guid }, { library }) => library().expungeLinkedNotebook(guid),

  // ------------------------------------------------------------------------------------------ spaces

  createWorkspace: ({ workspace }, { desk }) => showSpace(desk(), createSpace(desk(), workspace)),
  getWorkspace: ({ workspaceGuid }, { desk }) => showSpace(desk(), visibleSpace(desk(), workspaceGuid)),
  listWorkspaces: ({ filter }, { desk }) =>
    listSpaces(desk(), filter?.workspaceTypes, filter?.memberOnly === true),
  updateWorkspace: ({ workspace }, { desk }) => updateSpace(desk(), workspace),
  manageWorkspaceSharing({ request }, { desk }) {
    manageSpace(desk(), request);
    return undefined;
  },
  joinWorkspace({ workspaceGuid }, { desk }) {
    joinSpace(desk(), workspaceGuid);
    return undefined;
  },
  leaveWorkspace({ workspaceGuid }, { desk }) {
    leaveSpace(desk(), workspaceGuid);
    return undefined;
  },
  getWorkspaceUserInterfaceProperties: ({ request }, { desk }) => looksOf(desk(), request.workspaceGuid),
  // This and the three setters below pass `setLooks` just the one property that they change.
  setWorkspaceUserInterfaceLayoutStyle({ workspaceGuid, layoutStyle }, { desk }) {
    setLooks(desk(), workspaceGuid, { layoutStyle });
    return undefined;
  },
  setNotebookUserInterfaceDisplayOrder({ workspaceGuid, notebookDisplayOrder }, { desk }) {
    setLooks(desk(), workspaceGuid, { notebookDisplayOrder });
    return undefined;
  },
  setNoteUserInterfaceDisplayOrder({ workspaceGuid, noteDisplayOrder }, { desk }) {
    setLooks(desk(), workspaceGuid, { noteDisplayOrder });
    return undefined;
  },
  // The call speaks of `updatedColors`, but they are kept as `notebookColor`.
  setNotebookUserInterfaceColors({ workspaceGuid, updatedColors }, { desk }) {
    setLooks(desk(), workspaceGuid, { notebookColor: updatedColors });
    return undefined;
  },

  // ------------------------------------------------------------------------------------------ tags, searches, settings

  createTag: ({ tag }, { desk }) => desk().createTag(tag),
  updateTag: ({ tag }, { desk }) => desk().updateTag(tag),
  expungeTag: ({ guid }, { desk }) => desk().expungeTag(guid),
  // Saved searches and preferences are reached through `library` and not through a desk, so no
  // right is named here.
  createSearch: ({ search }, { library }) => library().createSearch(search),
  updateSearch: ({ search }, { library }) => library().updateSearch(search),
  expungeSearch: ({ guid }, { library }) => library().expungeSearch(guid),

  getPreferences({ names }, { library }) {
    const own = library();
    // An empty list of names asks for all preferences. Names that aren't set are missing from the
    // answer and cause no error.
    const known = Object.entries(own.preferences()).filter(([name]) => !names.length || names.includes(name));
    return { updateSequenceNum: own.preferencesVersion(), preferences: Object.fromEntries(known) };
  },
  updatePreferences({ preferences: { preferences, updateSequenceNum } }, { library }) {
    // The number is the one that `getPreferences` gives out, so the library learns which version
    // the caller's changes are based on.
    library().updatePreferences(preferences ?? {}, updateSequenceNum);
    return undefined;
  },
  updateUserSetting({ setting, value }, { service, user }) {
    // Both the name and the digit stand for daily mails: `SEND_DAILY_EMAIL` and `2` give 2, and
    // anything else gives 1. Every other setting is stored as the time zone, so a new kind needs
    // its own branch before that.
    const change =
      setting === TUserSetting.RECEIVE_REMINDER_EMAIL
        ? { reminderEmailConfig: value === 'SEND_DAILY_EMAIL' || value === '2' ? 2 : 1 }
        : { timezone: value };
    service.accounts.update(user().id, change);
    return undefined;
  },

  // ------------------------------------------------------------------------------------------ public pages, mails, locks

  publishNoteLink({ guid }, { desk, service }) {
    const note = desk().note(guid, 'canSharePublicly');
    const { library } = desk();
    const known = publicKeyOf(note, library, service.people);
    // A note that is already public keeps its key, so publishing again returns the same link and
    // writes nothing. Otherwise links that people have passed on would stop working.
    const key = known ?? service.newKey();
    if (!known)
      library.commit(() => {
        library.announce(guid);
        const publishedBy = desk().actor.id;
        library.putNote({ ...note, publicKey: key, published: library.now(), publishedBy });
      });
    return `${service.accounts.urls().webApiUrlPrefix}sh/${guid}/${key}`;
  },
  unpublishNoteLink({ guid }, { desk }) {
    const note = desk().note(guid, 'canSharePublicly');
    // Only the key is cleared. The time of publication and the user who published stay in the
    // record.
    desk().library.commit(() => desk().library.putNote({ ...note, publicKey: null }));
    return undefined;
  },
  sendNoteByEmail({ parameters }, { desk, service }) {
    const note = desk().note(parameters.guid, 'canEmail');
    const { guid, content } = note;
    // Both lists are checked before anything is sent, so one malformed address stops the mail to
    // all recipients. The error names `toAddresses` even if the address was among the copies.
    if (![...(parameters.toAddresses ?? []), ...(parameters.ccAddresses ?? [])].every(isEmail))
      throw badData('NoteEmailParameters.toAddresses');
    // The copy takes the title and content as they are now, with the note's tasks worked into the
    // text, since the recipient gets it outside the app.
    const copy = { title: nameOfNote(note), content: withTasks(service, guid, content) };
    sendInName(service, desk().actor, { kind: 'copy', guid, parameters, note: copy });
    return undefined;
  },
  getNoteLockStatus: ({ guid }, { desk, service }) => service.locks.status(desk(), guid),
  acquireNoteLock: ({ guid }, { desk, service }) => service.locks.acquire(desk(), guid),
  releaseNoteLock: ({ guid }, { desk, service }) => service.locks.release(desk(), guid),
};
