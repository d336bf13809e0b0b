/*
 * Reacts to a press on the breadcrumb above the title. A trash crumb leads straight to its list;
 * for others a sheet offers to go to the container or to move the note. The permission to move is
 * fetched before the sheet opens, and the chosen action runs only after a press there, with the
 * editor's state as it is then.
 */
import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import type { EditorBreadcrumb } from '../../../../pages/editor/protocol';
import {
  NoteListQuery,
  NoteListViewNotebookEventEntryPoint,
  notePermissionQuery,
  recordClientEvent,
} from '../../../data';
import { textsOf } from '../../../i18n';
import { type ActionSheetOption, ArrowRightIcon, MoveIcon } from '../../../kit';
import { recordNotebookViewEvent } from '../../../notes/lists/viewEvent';
import type { Editor } from '../Editor';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
const { NotebookBreadCrumb } = NoteListViewNotebookEventEntryPoint;

function goToContainer({ navigation, goBack }: Editor, { type, id }: EditorBreadcrumb): void {
  recordClientEvent({ category: 'note', action: 'tap-go-to-notebook', label: NotebookBreadCrumb });
  // If the list is beside the note or below it, there is no need to open it again.
  const shown = navigation.getParam<NoteListQuery>('query')?.containerId;
  // Undefined and null both mean that there is no id and count as equal here.
  if ((id ?? null) === (shown ?? null)) return goBack?.();
  // A crumb that is neither trash nor has an id opens nothing, though the tap has been recorded.
  if (type === 'trash') navigation.push('NoteList', { query: NoteListQuery.notesInTrashQuery() });
  else if (id && type === 'workspace') navigation.push('Space', { id, showTopTitle: false });
  else if (id) {
    navigation.push('NoteList', { query: NoteListQuery.notesInNotebookQuery(id), isBackButtonVisible: true });
    // Views are recorded here for notebooks only, not for spaces, the trash or the way back.
    recordNotebookViewEvent(NotebookBreadCrumb, id);
  }
}

/**
 * The move screen needs an id, so a note that has none yet is made first. If that gives no id
 * either, only a warning is logged.
 */
async function moveNote({ state, session, navigation }: Editor): Promise<void> {
  recordClientEvent({ category: 'note', action: 'tap-move-note', label: NotebookBreadCrumb });
  const noteID = state.noteID ?? (await session?.make());
  if (noteID) navigation.push('MoveNoteStack', { noteID });
  else logger.warn('No note id given for breadcrumb');
}

async function canMove(noteID: string | undefined): Promise<boolean> {
  // A note that doesn't exist yet can always be moved.
  if (!noteID) return true;
  // A failed query counts as “not allowed”: the sheet still opens, with the move option disabled.
  try {
    return (await notePermissionQuery.execute({ id: noteID })).canMove === true;
  } catch (error) {
    logger.error('Cannot get id or move permission from note: ', toError(error));
    return false;
  }
}

/** Called when the notebook or space above the title was pressed. Opens it, or lets the user move the note. */
export async function ceBreadcrumbPressed(editor: Editor, crumb: EditorBreadcrumb): Promise<void> {
  logger.debug('ceBreadcrumbPressed info=', crumb);
  if (crumb.type === 'trash') return goToContainer(editor, crumb);
  const isSpace = crumb.type === 'workspace';
  const data: ActionSheetOption[] = [];
  data.push({
    key: 'GotoNotebook',
    title: text(isSpace ? 'breadcrumbOptionGotoSpace' : 'breadcrumbOptionGotoNotebook'),
    image: ArrowRightIcon,
    onDismissAfterPress: () => goToContainer(editor, crumb),
  });
  // The sheet is shown only after this await, so it never appears with a move option whose state
  // is still open.
  data.push({
    key: 'MoveNote',
    title: text('breadcrumbOptionMoveNote'),
    image: MoveIcon,
    isDisabled: !(await canMove(editor.state.noteID)),
    // Nobody waits for the move, so a failure to make the note has to be caught and logged here.
    onDismissAfterPress: () =>
      void moveNote(editor).catch((error) => logger.error('There is no note to move', error)),
  });
  editor.navigation.navigate('ActionSheet', { sections: [{ key: 'breadcrumb-options', title: null, data }] });
}
