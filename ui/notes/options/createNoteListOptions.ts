/*
 * Decides which options the menu of a note list offers, in what order, and which of them are off.
 * createNoteListOptions gathers the facts with one query after another, then pushes the options in
 * the order in which they are to appear. For a notebook, notebookOptions adds what permissions,
 * creator and share count allow, split in two because sharing goes before viewing and sorting and
 * the rest after them. A failing query rejects the whole call, except for the stack lookup, which
 * has a fallback.
 */
import { createLogger } from '../../../core/logger';
import {
  gql,
  type NoteListQuery,
  NoteListQueryType,
  notebookPermissionsQuery,
  notebookSpaceMemberQuery,
  notebookStackQuery,
  notesInTrashCountQuery,
  UserServiceLevel,
  userProfileIdQuery,
  userServiceLevelQuery,
} from '../../data';

const logger = createLogger('ui');

export const NoteListOptionKeys = {
  Share: 'Share',
  ViewOptions: 'ViewOptions',
  SortBy: 'SortBy',
  ReminderSortBy: 'ReminderSortBy',
  ReminderOptions: 'ReminderOptions',
  MakeAvailableOffline: 'MakeAvailableOffline',
  AddRemoveStackToShortcuts: 'AddRemoveStackToShortcuts',
  AddRemoveNotebookToShortcuts: 'AddRemoveNotebookToShortcuts',
  AddRemoveTagToShortcuts: 'AddRemoveTagToShortcuts',
  MoveToStack: 'MoveToStack',
  RemoveFromStack: 'RemoveFromStack',
  RenameOptions: 'RenameOptions',
  LeaveNotebook: 'LeaveNotebook',
  DeleteOptions: 'DeleteOptions',
  RenameStack: 'renameStack',
  RemoveStack: 'removeStack',
  EmptyTrash: 'EmptyTrash',
} as const;
/**
 * Shares its name with the object above, so one import serves as value and as type. The union
 * holds the values, such as 'renameStack', and not the property names.
 */
export type NoteListOptionKeys = (typeof NoteListOptionKeys)[keyof typeof NoteListOptionKeys];
const Key = NoteListOptionKeys;

export interface NoteListOption {
  key: NoteListOptionKeys;
  /** Shown all the same, but not to be pressed. */
  isDisabled?: boolean;
  /** A divider follows. */
  isDivider?: boolean;
}

const notebookPeopleQuery = gql(
  'query NotebookPeople($id: String!) { Notebook(id: $id) { creator { id } shareCount } }',
);

/**
 * A failed lookup counts as no stack, so the menu still opens, only without RemoveFromStack.
 */
async function isInStack(id: string): Promise<boolean> {
  try {
    return (await notebookStackQuery.execute({ id })) !== null;
  } catch (error) {
    logger.error('failed to check notebook stack membership', error);
    return false;
  }
}

/** Sharing, and what a notebook may be done to, by who made it and what the account is. */
async function notebookOptions(
  id: string,
  profileId: string | null,
  isBusiness: boolean,
  isInSpace: boolean,
) {
  const { creator, shareCount } = await notebookPeopleQuery.execute({ id });
  const { canShare, canRename, canLeave, canDelete } = await notebookPermissionsQuery.execute({ id });
  // The device doesn't always know people's profiles; but only what someone else owns can be left.
  const isCreator = profileId && creator ? profileId === creator.id : !canLeave;
  // Nobody could bring back the notes that the last person leaves behind. The count includes that person.
  const isLast = isCreator && shareCount <= 1;
  const isStacked = await isInStack(id);
  // The divider ends the stack options, so it sits on MoveToStack or, in a stack, on
  // RemoveFromStack. Exactly one removal closes the menu. In a business the creator gets
  // DeleteOptions with a shareCount of 1 but LeaveNotebook with 2; elsewhere the creator gets
  // DeleteOptions either way. Permissions then only turn the chosen option off.
  return {
    share: { key: Key.Share, isDisabled: !canShare },
    others: [
      { key: Key.MakeAvailableOffline },
      { key: Key.AddRemoveNotebookToShortcuts },
      { key: Key.MoveToStack, isDisabled: isInSpace, isDivider: !isStacked },
      ...(isStacked ? [{ key: Key.RemoveFromStack, isDivider: true }] : []),
      { key: Key.RenameOptions, isDisabled: !canRename },
      (canDelete && !canLeave) || (isCreator && (!isBusiness || isLast))
        ? { key: Key.DeleteOptions, isDisabled: !canDelete }
        : { key: Key.LeaveNotebook, isDisabled: !canLeave },
    ],
  };
}

/** What a list's menu offers, in order. */
export async function createNoteListOptions(
  { type, containerId }: Pick<NoteListQuery, 'type' | 'containerId'>,
  inTabReminder: boolean,
): Promise<NoteListOption[]> {
  // Null for other kinds of list, which skips the notebook queries below.
  const notebookId = type === NoteListQueryType.Notebook ? containerId : null;
  const isInSpace = notebookId
    ? (await notebookSpaceMemberQuery.execute({ id: notebookId })) === true
    : false;
  const isBusiness = (await userServiceLevelQuery.execute()) === UserServiceLevel.Business;
  const isTrash = type === NoteListQueryType.Trash;
  // The count is asked for only in the trash, and an unknown count is taken as 0, which hides
  // EmptyTrash.
  const trashedCount = isTrash ? ((await notesInTrashCountQuery.execute()) ?? 0) : 0;
  const profileId = await userProfileIdQuery.execute();
  const notebook = notebookId
    ? await notebookOptions(notebookId, profileId, isBusiness, isInSpace)
    : undefined;

  const options: NoteListOption[] = notebook ? [notebook.share] : [];
  options.push({ key: Key.ViewOptions });
  if (!inTabReminder) options.push({ key: Key.SortBy });
  else options.push({ key: Key.ReminderSortBy }, { key: Key.ReminderOptions });
  if (notebook) options.push(...notebook.others);
  if (type === NoteListQueryType.Stack) {
    if (containerId) options.push({ key: Key.AddRemoveStackToShortcuts });
    options.push({ key: Key.RenameStack }, { key: Key.RemoveStack });
  }
  if (type === NoteListQueryType.Tag && containerId) options.push({ key: Key.AddRemoveTagToShortcuts });
  // Outside the trash the count is 0, so the type needs no second check.
  if (trashedCount > 0 && !isBusiness) options.push({ key: Key.EmptyTrash });
  return options;
}
