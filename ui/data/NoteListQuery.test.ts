/*
 * Checks what a note list query derives from its type and filter, and that both survive storage as
 * JSON.
 */
import { expect, test } from 'vitest';
import { NoteListQuery, NoteListQueryType as Type } from './NoteListQuery';

// After the query come its type name, the type of its container and the notebook for new notes,
// which tags and stacks don't have.
test.each([
  [new NoteListQuery(4 as Type, { containerId: 's' }), 'AllNotes', undefined, null],
  [NoteListQuery.notesInNotebookQuery('n'), 'Notebook', 'Notebook', 'n'],
  [NoteListQuery.notesInTagQuery('t'), 'Tag', 'Tag', null],
  [NoteListQuery.notesInStackQuery('Stack:x'), 'Stack', 'Stack', null],
  [NoteListQuery.notesInNotebookQuery(''), 'Notebook', undefined, null],
  [new NoteListQuery(Type.Trash, { containerId: 'x' }), 'Trash', undefined, null],
])('%o', (query, typeName, container, forNewNotes) => {
  expect([query.typeName, query.container?.type, query.containerIdForNewNotes]).toEqual([
    typeName,
    container,
    forNewNotes,
  ]);
});

test('a stored query comes back as it was', () => {
  // Parsing gives a plain object without the class's behaviour, so the query is built again from
  // its two stored fields.
  const { type, filter } = JSON.parse(JSON.stringify(NoteListQuery.notesInTagQuery('t'))) as NoteListQuery;
  expect(new NoteListQuery(type, filter).container).toEqual({ type: 'Tag', id: 't' });
});
