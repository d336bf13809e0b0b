import { type NoteStore, TUserSetting } from '../../protocol/service';
import { qdmlToPlainText as plainText } from '../../qdml';
import { missing } from '../failures';
import type { Library } from '../library';
import type { Handlers } from './types';

const entry = (data: Record<string, string>, guid: string, key: string): string => {
  const value = data[key];
  if (value === undefined) throw missing('NoteAttributes.applicationData.key', `${guid}/${key}`);
  return value;
};
const without = (data: Record<string, string>, key: string): Record<string, string> => {
  const { [key]: _, ...rest } = data;
  return rest;
};
const changeNote = (
  library: Library,
  guid: string,
  appData: (old: Record<string, string>) => Record<string, string>,
) =>
  library.commit(() => {
    const note = library.note(guid);
    return library.putNote({ ...note, appData: appData(note.appData) }).usn;
  });
const changeResource = (
  library: Library,
  guid: string,
  appData: (old: Record<string, string>) => Record<string, string>,
) =>
  library.commit(() => {
    const resource = library.resource(guid);
    const { usn } = library.putResource({ ...resource, appData: appData(resource.appData) });
    library.putNote(library.note(resource.noteGuid));
    return usn;
  });

export const noteStore: Handlers<typeof NoteStore> = {
  getSyncState(_args, { library, user, service }) {
    const { usn, uploaded } = library().meta;
    return {
      currentTime: service.now(),
      fullSyncBefore: 0,
      updateCount: usn,
      uploaded,
      userLastUpdated: user().updated,
      currentDevicesUsed: service.accounts.devices(user().id),
      showChoiceScreen: false,
      ...(service.syncInterval && {
        clientSyncRateConfig: { syncStateIntervalMillis: service.syncInterval },
      }),
    };
  },
  getFilteredSyncChunk: ({ afterUSN, maxEntries, filter }, { library }) =>
    library().chunk(afterUSN, Math.max(1, maxEntries), filter ?? {}),

  getNote: ({ guid, withContent }, { library }) => library().toService(library().note(guid), withContent),
  getNoteWithResultSpec: ({ guid, resultSpec }, { library }) =>
    library().toService(library().note(guid), resultSpec?.includeContent === true),
  createNote: ({ note }, { library }) => library().toService(library().createNote(note)),
  updateNote: ({ note }, { library }) => library().toService(library().updateNote(note)),
  copyNote: ({ noteGuid, toNotebookGuid }, { library }) =>
    library().toService(library().copyNote(noteGuid, toNotebookGuid)),
  expungeNotes: ({ guids }, { library }) => library().expungeNotes(guids),
  getNoteApplicationData: ({ guid }, { library }) => ({ fullMap: library().note(guid).appData }),
  getNoteApplicationDataEntry: ({ guid, key }, { library }) => entry(library().note(guid).appData, guid, key),
  setNoteApplicationDataEntry: ({ guid, key, value }, { library }) =>
    changeNote(library(), guid, (old) => ({ ...old, [key]: value })),
  unsetNoteApplicationDataEntry: ({ guid, key }, { library }) =>
    changeNote(library(), guid, (old) => without(old, key)),
  getNoteSnippetsV2({ guids, maxLength }, { library }) {
    const snippets: Record<string, string> = {};
    for (const guid of guids.slice(0, 24)) {
      const note = library().table<{ content: string }>('note').get(guid);
      if (note)
        snippets[guid] = plainText(note.content)
          .replace(/\s+/g, ' ')
          .trim()
          .slice(0, Math.min(160, maxLength));
    }
    return snippets;
  },

  getResource({ guid, withData }, { library, service }) {
    const record = library().resource(guid);
    const resource = library().resourceToService(record);
    return withData
      ? { ...resource, data: { ...resource.data, body: service.files.read(record.hash) } }
      : resource;
  },
  updateResource: ({ resource }, { library }) =>
    library().commit(() => {
      const old = library().resource(resource.guid);
      const { applicationData: _, ...attributes } = resource.attributes ?? {};
      const { usn } = library().putResource({ ...old, attributes: { ...old.attributes, ...attributes } });
      library().putNote(library().note(old.noteGuid));
      return usn;
    }),
  getResourceApplicationData: ({ guid }, { library }) => ({ fullMap: library().resource(guid).appData }),
  getResourceApplicationDataEntry: ({ guid, key }, { library }) =>
    entry(library().resource(guid).appData, guid, key),
  setResourceApplicationDataEntry: ({ guid, key, value }, { library }) =>
    changeResource(library(), guid, (old) => ({ ...old, [key]: value })),
  unsetResourceApplicationDataEntry: ({ guid, key }, { library }) =>
    changeResource(library(), guid, (old) => without(old, key)),

  createNotebook: ({ notebook }, { library }) => library().createNotebook(notebook),
  getNotebook: ({ guid }, { library }) => library().notebook(guid),
  getDefaultNotebook: (_args, { library }) => library().defaultNotebook,
  getUserNotebook: (_args, { library }) => library().defaultNotebook,
  renameNotebook({ guid, name }, { library }) {
    const { stack } = library().notebook(guid);
    return library().updateNotebook({ guid, name, ...(stack && { stack }) }).updateSequenceNum ?? 0;
  },
  updateNotebookWithResultSpec: ({ notebook }, { library }) => library().updateNotebook(notebook),
  setNotebookRecipientSettings({ notebookGuid, recipientSettings }, { library }) {
    const { stack, recipientSettings: old } = library().notebook(notebookGuid);
    return library().updateNotebook({
      guid: notebookGuid,
      ...(stack && { stack }),
      recipientSettings: { ...old, ...recipientSettings },
    });
  },
  expungeNotebook: ({ guid }, { library }) => library().expungeNotebook(guid),

  createTag: ({ tag }, { library }) => library().createTag(tag),
  updateTag: ({ tag }, { library }) => library().updateTag(tag),
  expungeTag: ({ guid }, { library }) => library().expungeTag(guid),
  createSearch: ({ search }, { library }) => library().createSearch(search),
  updateSearch: ({ search }, { library }) => library().updateSearch(search),
  expungeSearch: ({ guid }, { library }) => library().expungeSearch(guid),

  getPreferences({ names }, { library }) {
    const all = library().preferences();
    const wanted = names.length ? names : Object.keys(all);
    return {
      preferences: Object.fromEntries(wanted.flatMap((name) => (all[name] ? [[name, all[name]]] : []))),
    };
  },
  updatePreferences({ preferences }, { library }) {
    library().updatePreferences(preferences.preferences ?? {});
    return undefined;
  },
  updateUserSetting({ setting, value }, { service, user }) {
    const change =
      setting === TUserSetting.RECEIVE_REMINDER_EMAIL
        ? { reminderEmailConfig: value === 'SEND_DAILY_EMAIL' || value === '2' ? 2 : 1 }
        : { timezone: value };
    service.accounts.update(user().id, change);
    return undefined;
  },

  publishNoteLink({ guid }, { library, service }) {
    const note = library().note(guid);
    const key = note.publicKey ?? service.newKey();
    if (!note.publicKey) library().commit(() => library().putNote({ ...note, publicKey: key }));
    return `${service.accounts.urls().webApiUrlPrefix}sh/${guid}/${key}`;
  },
  unpublishNoteLink({ guid }, { library }) {
    library().commit(() => library().putNote({ ...library().note(guid), publicKey: null }));
    return undefined;
  },
  sendNoteByEmail({ parameters }, { library, service, user }) {
    library().note(parameters.guid);
    service.mail.push({ from: user().email, ...parameters });
    return undefined;
  },
  findNotesMetadata({ filter, offset, maxNotes }, { library }) {
    const words = (filter.words ?? '').toLowerCase().split(/\s+/).filter(Boolean);
    const found = [...library().table<ReturnType<Library['note']>>('note').values()].filter((note) => {
      if (Boolean(note.deleted) !== (filter.inactive === true)) return false;
      if (filter.notebookGuid && note.notebookGuid !== filter.notebookGuid) return false;
      const text = `${note.title} ${plainText(note.content)}`.toLowerCase();
      return words.every((word) => text.includes(word.replace(/\*$/, '')));
    });
    found.sort((a, b) => b.updated - a.updated);
    return {
      notes: found.slice(offset, offset + maxNotes).map((note) => library().toService(note)),
      totalNotes: found.length,
      updateCount: library().meta.usn,
    };
  },
  findSearchSuggestionsV2: () => ({ suggestions: [] }),
  findRelated: () => ({ notes: [] }),
};
