export const NoteListQueryType = { AllNotes: 1, Notebook: 2, Tag: 3, Trash: 5, Stack: 6 } as const;
export type NoteListQueryType = (typeof NoteListQueryType)[keyof typeof NoteListQueryType];

interface NoteListQueryFilter {
  containerId?: string | null;
}
export interface NoteContainer {
  /** The node's type. */
  type: string;
  id: string;
}

const kinds: Record<NoteListQueryType, { typeName: string; containerType?: string }> = {
  [NoteListQueryType.AllNotes]: { typeName: 'AllNotes' },
  [NoteListQueryType.Notebook]: { typeName: 'Notebook', containerType: 'Notebook' },
  [NoteListQueryType.Tag]: { typeName: 'Tag', containerType: 'Tag' },
  [NoteListQueryType.Trash]: { typeName: 'Trash' },
  [NoteListQueryType.Stack]: { typeName: 'Stack', containerType: 'Stack' },
};

/** Names one list of notes. Only its two fields are kept when the app's state is stored; the rest follows from them. */
export class NoteListQuery {
  readonly type: NoteListQueryType;
  readonly filter?: NoteListQueryFilter;

  constructor(type: NoteListQueryType, filter?: NoteListQueryFilter) {
    // The list may have been stored by another version, which had other types.
    this.type = type in kinds ? type : NoteListQueryType.AllNotes;
    if (filter) this.filter = filter;
  }

  get typeName(): string {
    return kinds[this.type].typeName;
  }
  get container(): NoteContainer | null {
    const type = kinds[this.type].containerType;
    const id = this.filter?.containerId;
    return type && id ? { type, id } : null;
  }
  get containerId(): string | null {
    return this.container?.id ?? null;
  }
  /** The place of a note that is created while this list is shown. Null for the default notebook. */
  get containerForNewNotes(): NoteContainer | null {
    return this.type === NoteListQueryType.Notebook ? this.container : null;
  }
  get containerIdForNewNotes(): string | null {
    return this.containerForNewNotes?.id ?? null;
  }

  static allNotesQuery = (): NoteListQuery => allNotes;
  static deletedNotesQuery = (): NoteListQuery => deletedNotes;
  static notesInTrashQuery = (): NoteListQuery => notesInTrash;
  static notesInNotebookQuery = (containerId: string): NoteListQuery =>
    new NoteListQuery(NoteListQueryType.Notebook, { containerId });
  static notesInTagQuery = (containerId: string): NoteListQuery =>
    new NoteListQuery(NoteListQueryType.Tag, { containerId });
  /** Takes a stack's id: "Stack:" and its name. */
  static notesInStackQuery = (containerId: string): NoteListQuery =>
    new NoteListQuery(NoteListQueryType.Stack, { containerId });
}
const allNotes = new NoteListQuery(NoteListQueryType.AllNotes);
const deletedNotes = new NoteListQuery(NoteListQueryType.Trash);
const notesInTrash = new NoteListQuery(NoteListQueryType.Trash);
