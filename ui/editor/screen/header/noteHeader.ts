/*
 * Turns a note's place, tags and reminder into the header data that the editor page shows. For a
 * note that doesn't exist yet, the place is looked up from its container's id. Both sources have
 * the same shape, so one function builds the breadcrumbs.
 */
import type { EditorBreadcrumb, NoteHeader } from '../../../../pages/editor/protocol';
import { gql } from '../../../data/client';
import { spaceLabelQuery } from '../../../data/documents';
import { I18NTable, translate } from '../../../i18n';
import type { EditorNote, NotePlace } from '../../documents';

/**
 * Written by placeOfNewNote and compared by breadcrumbsOf, so both have to use the same value.
 */
const SPACE = 'Workspace';

const notebookAndParentQuery = gql(
  'query NotebookAndParent($id: String!) { Notebook(id: $id) { id label type parent { id label } } }',
);
/** Where a new note will lie; null when that isn't on the device. */
export async function placeOfNewNote(container: string): Promise<NotePlace | null> {
  // The id may belong to a notebook or a space. A failed query counts as “not found”, so the space
  // is tried next, and this never rejects because of a query.
  const notebook = await notebookAndParentQuery.execute({ id: container }).catch(() => null);
  if (notebook) return notebook as NotePlace;
  const label = await spaceLabelQuery.execute({ id: container }).catch(() => null);
  return label ? { id: container, label, type: SPACE } : null;
}

/**
 * The trash hides the real place. A space gives one crumb, a notebook without a parent one, and a
 * notebook “Work” in a space “Office” gives Office, then Work with Office's id as workspaceId.
 */
function breadcrumbsOf(place: NotePlace | null, inTrash: boolean): EditorBreadcrumb[] {
  if (inTrash) return [{ type: 'trash', label: translate(I18NTable.Collections, 'trash') }];
  if (!place) return [];
  const { id, label, type, parent: space } = place;
  if (type === SPACE) return [{ type: 'workspace', label, id }];
  const notebook: EditorBreadcrumb = { type: 'notebook', label, id };
  if (!space) return [notebook];
  return [
    { type: 'workspace', ...space },
    { ...notebook, workspaceId: space.id },
  ];
}

/** What stands above the title and below it. */
export function headerOf({
  parent,
  tags,
  inTrash,
  Attributes,
}: Pick<EditorNote, 'parent' | 'tags'> & Partial<EditorNote>): NoteHeader {
  // A reminder is sent if it has a time or an order, and an order of 0 counts. A doneTime alone
  // isn't enough.
  const { reminderTime: time, reminderOrder: order, reminderDoneTime: doneTime } = Attributes?.Reminder ?? {};
  return {
    breadcrumbs: breadcrumbsOf(parent, inTrash ?? false),
    tags: tags.map(({ id, label }) => ({ id, label })),
    ...((time != null || order != null) && { reminder: { doneTime, time, order } }),
  };
}
