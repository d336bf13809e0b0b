/*
 * Checks the rules for values from both sides: which field faultIn names first, and what mend
 * makes of the same value. Notes go through a table of cases, the arguments of calls through their
 * args definitions, and the limits on recipients through lists one item apart.
 */
import { expect, test } from 'vitest';
import { list, struct } from '../thrift/types';
import { Note, Notebook } from './notes';
import { NoteStore } from './stores';
import { faultIn, mend } from './values';

const notes = list(struct(Note));
/**
 * Wraps the number because the rule belongs to the nested structure, so the check has to descend
 * to find it.
 */
const place = (latitude: number) => ({ attributes: { latitude } });

// The columns are the case's name, the note, the expected fault and the note after mending.
// toEqual ignores keys that hold undefined, so the NaN case also passes if the key is gone.
test.each([
  ['a title as people type it', { title: 'Ferry ' }, null, { title: 'Ferry ' }],
  ['no title', { title: '' }, null, { title: '' }],
  ['an endless title', { title: 'é'.repeat(300) }, 'Note.title', { title: 'é'.repeat(255) }],
  ['a line break in a title', { title: 'a\nb' }, 'Note.title', { title: 'a b' }],
  ['a date that no calendar has', { updated: 8.7e15 }, 'Note.updated', { updated: 253402214400000 }],
  ['a date before Christ', { created: -1e15 }, 'Note.created', { created: -62135596800000 }],
  ['no number', place(Number.NaN), 'NoteAttributes.latitude', place(undefined as never)],
  ['a place beyond the pole', place(91), 'NoteAttributes.latitude', place(90)],
])('%s', (_, note, fault, mended) => {
  // Has to come before mend, which changes the note in place. The good note in front shows that
  // the search goes on past the first item.
  expect(faultIn(notes, [{ title: 'Fine' }, note])).toBe(fault);
  mend(notes, [note]);
  expect(note).toEqual(mended);
});

test('the values of a call are checked whether they stand in a structure or alone', () => {
  const { createNotebook, setNoteApplicationDataEntry } = NoteStore;
  expect(faultIn(struct(createNotebook.args), { notebook: { name: ' Trips' } })).toBe('Notebook.name');
  // The fault bears the name under which the arguments were registered, not that of the method.
  expect(faultIn(struct(setNoteApplicationDataEntry.args), { key: 'k', value: '' })).toBe(
    'NoteApplicationData.key',
  );
  // A null field counts as absent, so its rule isn't asked.
  expect(faultIn(struct(Notebook), { name: 'Trips', stack: null })).toBeNull();
});

test.each([
  ['createOrUpdateNotebookShares', 'shareTemplate', 'recipientContacts'],
  ['manageNotebookShares', 'parameters', 'unshares'],
  ['manageNoteShares', 'parameters', 'membershipsToUnshare'],
  ['manageWorkspaceSharing', 'request', 'invitationsToCreate'],
] as const)('%s is about a hundred people at most', (name, parameter, field) => {
  // Null items are skipped by the check, so the length alone can cause a fault.
  const faultWith = (length: number) =>
    faultIn(struct(NoteStore[name].args), { [parameter]: { [field]: Array.from({ length }, () => null) } });
  expect([faultWith(100), faultWith(101)]).toEqual([null, expect.stringContaining(field)]);
});
