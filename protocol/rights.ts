/**
 * What a person may do with a note, notebook or space. The app offers what is allowed here, and the service refuses all
 * else: both only gather the facts.
 */

/** In ascending order. Who has none can't see the thing. */
export const Level = { NONE: 0, READ: 1, EDIT: 2, MANAGE: 3 } as const;

export const NOTE_RIGHTS = [
  'canDuplicate',
  'canEditContent',
  'canEditLabel',
  'canEmail',
  'canExpunge',
  'canMove',
  'canMoveToTrash',
  'canRestoreFromTrash',
  'canSeeVersionHistory',
  'canShare',
  'canSharePublicly',
  'canTag',
  'canCreateTag',
  'canUpdateMetadata',
] as const;
export const FOLDER_RIGHTS = [
  'canCreateFolder',
  'canCreateNote',
  'canEditLabel',
  'canExpunge',
  'canLeave',
  'canMakeDefault',
  'canMove',
  'canSetDefaultPrivilege',
  'canShare',
  'canStack',
  'canStore',
  'canUpdateDescription',
  'canUpdateType',
] as const;
export type NoteRight = (typeof NOTE_RIGHTS)[number];
export type FolderRight = (typeof FOLDER_RIGHTS)[number];
export type NoteRights = Record<NoteRight, boolean>;
export type FolderRights = Record<FolderRight, boolean>;

/** Rights that aren't named are denied. */
const only = <K extends string>(all: readonly K[], given: Partial<Record<K, boolean>> = {}) =>
  Object.fromEntries(all.map((right) => [right, given[right] ?? false])) as Record<K, boolean>;
export const NO_NOTE_RIGHTS: Readonly<NoteRights> = only(NOTE_RIGHTS);
export const NO_FOLDER_RIGHTS: Readonly<FolderRights> = only(FOLDER_RIGHTS);

export interface NoteFacts {
  /** It is in the person's own account. */
  isOwn: boolean;
  /** It belongs to the business that the person works for. */
  isBusiness: boolean;
  isTrashed: boolean;
  /** It was shared with the person on its own, and not only with what it lies in. */
  isSinglyShared: boolean;
  /** The person sees the notebook or space in which it lies. */
  isInKnownFolder: boolean;
  /** The person's levels for the note itself, for its notebook and for its space. */
  noteLevel: number;
  notebookLevel: number;
  spaceLevel: number;
}
export function rightsToNote(facts: NoteFacts): NoteRights {
  const { isOwn, isBusiness, isTrashed } = facts;
  const isLive = !isTrashed;
  if (isOwn)
    return {
      ...only(NOTE_RIGHTS, Object.fromEntries(NOTE_RIGHTS.map((right) => [right, true]))),
      canEditContent: isLive,
      canEditLabel: isLive,
      canMoveToTrash: isLive,
      canTag: isLive,
      canCreateTag: isLive,
      canRestoreFromTrash: isTrashed,
    };
  const folderLevel = Math.max(facts.notebookLevel, facts.spaceLevel);
  const level = facts.isSinglyShared ? Math.max(facts.noteLevel, folderLevel) : folderLevel;
  const canEditFolder = folderLevel >= Level.EDIT;
  if (level < Level.EDIT) return only(NOTE_RIGHTS, { canDuplicate: canEditFolder });
  return only(NOTE_RIGHTS, {
    canDuplicate: canEditFolder,
    canEditContent: isLive,
    canEditLabel: isLive,
    canEmail: isBusiness,
    canSeeVersionHistory: isBusiness,
    canMove: canEditFolder,
    canMoveToTrash: canEditFolder && isLive,
    canRestoreFromTrash: isBusiness && isTrashed,
    canShare: level >= Level.MANAGE,
    canSharePublicly: level >= Level.MANAGE,
    canTag: (isBusiness || facts.isInKnownFolder) && isLive,
    canCreateTag: isBusiness && isLive,
    canUpdateMetadata: true,
  });
}
/** Emptying the trash also deletes notes of a business, for those who manage what they lie in. */
export const canExpungeFromTrash = (facts: NoteFacts): boolean =>
  facts.isOwn ||
  (facts.isBusiness && facts.isTrashed && Math.max(facts.notebookLevel, facts.spaceLevel) >= Level.MANAGE);

export interface NotebookFacts {
  /** It is in the person's own account. */
  isOwn: boolean;
  /** It belongs to the business that the person works for. */
  isBusiness: boolean;
  /** New notes of the person go there. */
  isDefault: boolean;
  /** The business made it for this person. */
  isUserNotebook: boolean;
  /** Only its name is known, from an invitation. */
  isPartial: boolean;
  isInSpace: boolean;
  /** The person sees the space in which it lies. */
  isInKnownSpace: boolean;
  /** Invited people have none before they accept. */
  levelsOfOthers: readonly number[];
  notebookLevel: number;
  spaceLevel: number;
}
export function rightsToNotebook(facts: NotebookFacts): FolderRights {
  const { isOwn, isBusiness, isDefault, isUserNotebook, isInSpace } = facts;
  if (facts.isPartial) return only(FOLDER_RIGHTS);
  if (isOwn)
    return only(FOLDER_RIGHTS, {
      canCreateNote: true,
      canEditLabel: true,
      canShare: true,
      canStack: true,
      canStore: true,
      canExpunge: !isDefault,
      canMakeDefault: !isDefault,
    });
  const level = Math.max(facts.notebookLevel, facts.spaceLevel);
  const canManage = level >= Level.MANAGE;
  const mostOfOthers = Math.max(Level.NONE, ...facts.levelsOfOthers);
  // A business's notebook has no owner who would still see its notes, and could share them.
  const isNeeded = isBusiness && !isInSpace && mostOfOthers < level;
  const isFixed = isUserNotebook || isDefault || (isBusiness && isInSpace && facts.isInKnownSpace);
  const canLeave = !isFixed && !isNeeded;
  if (level < Level.EDIT) return only(FOLDER_RIGHTS, { canLeave, canStack: true });
  return only(FOLDER_RIGHTS, {
    canCreateNote: true,
    canEditLabel: isBusiness,
    // Its only member can't leave it, but nobody else needs it either.
    canExpunge: isNeeded && canManage && mostOfOthers === Level.NONE && !isFixed,
    canStore: isBusiness,
    canLeave,
    canMakeDefault: isBusiness && !isDefault,
    canMove: isBusiness && !isUserNotebook && (isInSpace ? facts.spaceLevel >= Level.MANAGE : canManage),
    canShare: canManage && !isUserNotebook,
    canStack: true,
  });
}

/**
 * Whether a person is the only one who can manage a space, while others are in it. Then they stay, and keep that right:
 * nobody else could invite people or change the space.
 */
export const isNeededInSpace = (level: number, levelsOfOthers: readonly number[]): boolean =>
  level >= Level.MANAGE && levelsOfOthers.length > 0 && Math.max(...levelsOfOthers) < Level.MANAGE;

export interface SpaceFacts {
  level: number;
  levelsOfOthers: readonly number[];
}
export function rightsToSpace({ level, levelsOfOthers }: SpaceFacts): FolderRights {
  const canEdit = level >= Level.EDIT;
  const canManage = level >= Level.MANAGE;
  return only(FOLDER_RIGHTS, {
    canCreateFolder: canEdit,
    canCreateNote: canEdit,
    canEditLabel: canEdit,
    canStore: canEdit,
    canUpdateDescription: canEdit,
    canLeave: !isNeededInSpace(level, levelsOfOthers),
    canSetDefaultPrivilege: canManage,
    canShare: canManage,
    canUpdateType: canManage,
  });
}

interface OwnNotebookFacts {
  isReadByOthers: boolean;
  isDefault: boolean;
  created: number;
}
/**
 * Which of a person's own notebooks takes what has no other place: one that nobody else reads if there is any, the default one
 * if possible, else the oldest. The app expects what the service will do.
 */
export function mostPrivate<T>(notebooks: readonly T[], factsOf: (notebook: T) => OwnNotebookFacts) {
  const rank = ({ isReadByOthers, isDefault }: OwnNotebookFacts) =>
    (isReadByOthers ? 2 : 0) + (isDefault ? 0 : 1);
  return notebooks
    .map((notebook) => ({ notebook, facts: factsOf(notebook) }))
    .sort(({ facts: a }, { facts: b }) => rank(a) - rank(b) || a.created - b.created)[0]?.notebook;
}
