/*
 * Asks for confirmation and then removes a tag from its notes, deletes it alone, or deletes it
 * with all tags below it. `startTagDelete` reads the nested tags to choose the alert, and the
 * alert's buttons start the work. In both ways of deleting, notes and nested tags are dealt with
 * before the tag itself, and the outcome is told in a toast.
 */
import { createLogger } from '../../../../../core/logger';
import {
  noteLabelQuery,
  tagAddParentMutation,
  tagDeleteMutation,
  tagNestedTags,
  tagParentQuery,
  tagRemoveNoteMutation,
  tagRemoveParentMutation,
  tagSharedQuery,
} from '../../../../data';
import { I18NTable, textsOf, translate } from '../../../../i18n';
import { type AlertButton, showAlert, showToast } from '../../../../kit';
import { showTagToast } from '../tagToast';

const logger = createLogger('tags');
const text = textsOf('Tags');

interface Ref {
  id: string;
}

/** The notes from which the user may remove the tag. */
const readNotesOfTag = async (id: string): Promise<readonly Ref[]> =>
  (await tagSharedQuery.execute({ id })).filter(({ CommandPolicy }) => CommandPolicy.canTag);

/** Answers whether the tag has been removed from all notes. Failures are logged. */
async function removeTagFromNotes(id: string, label: string, notes?: readonly Ref[]): Promise<boolean> {
  try {
    // Deleting passes no notes, so they are read here; the confirmed removal passes the ones it
    // has counted.
    const from = notes ?? (await readNotesOfTag(id));
    // The titles are wanted only for the log. Nobody waits for them, and one that can't be read is
    // ignored, so that logging never holds up or fails the removal.
    for (const note of from)
      void noteLabelQuery.execute({ id: note.id }).then(
        (title) => logger.info('Removing tag from note:', `<${id}>:`, label, `[${note.id}]:`, title),
        () => {},
      );
    // The first failure gives false, but removals already sent aren't taken back. No notes at all
    // gives true.
    await Promise.all(from.map((note) => tagRemoveNoteMutation.execute({ tagId: id, noteId: note.id })));
    return true;
  } catch (error) {
    logger.error('Failed to remove tag from notes', error);
    return false;
  }
}

/**
 * A function, so that the text is translated anew for each alert.
 */
const cancel = (): AlertButton => ({
  text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
  style: 'cancel',
  onPress: () => logger.info('Cancel Pressed'),
});

export async function confirmRemoveTagFromAllNotes(id: string, label: string): Promise<void> {
  try {
    // Read before asking, so that the number in the alert and the notes removed on confirmation
    // come from the same list.
    const notes = await readNotesOfTag(id);
    const remove = async () => {
      if (await removeTagFromNotes(id, label, notes))
        showToast({ data: text('tagSuccessfullyRemovedFromNotes'), position: 'bottom' });
      else showTagToast('tagNotRemovedFromNotes', label);
    };
    showAlert(
      text('removeTagConfirmationTitle'),
      text('removeTagFromNotesConfirmationDescription', { N: notes.length }),
      [
        {
          text: translate(I18NTable.Alert, 'alertRemoveButtonTitle'),
          style: 'destructive',
          onPress: () => void remove(),
        },
        cancel(),
      ],
    );
  } catch (error) {
    logger.info('Failed to read the notes of the tag', error);
  }
}

/** Deletes the tag alone. Tags below it move up to where it was. */
export async function deleteTagOnly(id: string, label: string, children: readonly Ref[] = []): Promise<void> {
  try {
    // The answer is not used: the tag is deleted even if a note couldn't be freed of it.
    await removeTagFromNotes(id, label);
    if (children.length) {
      // Read while the tag still exists, as its place is what the children are to take over.
      const parent = await tagParentQuery.execute({ id });
      // All children must have moved before the tag is deleted. If one fails, the `catch` below
      // skips the deletion and says the tag wasn't deleted.
      await Promise.all(
        children.map(async (child) => {
          // With A over B over C, deleting B puts C under A. If B is at the top, C only loses its
          // parent and comes to the top.
          if (parent) {
            await tagAddParentMutation.execute({ parent: parent.id, child: child.id });
            logger.info('Tag added parent:', `parent<${parent.id}>`, `child<${child.id}>`);
          } else {
            await tagRemoveParentMutation.execute({ tag: child.id });
            logger.info('Tag removed parent:', `<${child.id}>`);
          }
        }),
      );
    }
    await tagDeleteMutation.execute({ tagID: id });
    logger.info('Tag deleted:', `<${id}>:`, label.trim());
    showTagToast('tagSuccessfullyDeleted', label);
  } catch (error) {
    logger.error('Error deleting tag:', label.trim(), '->', error);
    showTagToast('tagNotDeleted', label);
  }
}

/** Deletes what is below a tag before the tag itself; one that can't be deleted keeps those above it. */
async function deleteTree(id: string, label: string, children?: readonly Ref[]): Promise<boolean> {
  try {
    // The first call gets the children already read for the alert; the calls below it read their
    // own.
    const below = children ?? (await tagNestedTags.execute({ id }));
    await removeTagFromNotes(id, label);
    // Siblings are deleted side by side, and since `deleteTree` answers false instead of throwing,
    // all of them finish before the answers are looked at.
    const deleted = await Promise.all(below.map((child) => deleteTree(child.id, label)));
    // With A over B and C, and D below B: if D fails, B and A stay, while C is deleted all the
    // same.
    if (deleted.includes(false)) return false;
    await tagDeleteMutation.execute({ tagID: id });
    logger.info('Tag deleted:', `<${id}>:`, label.trim());
    return true;
  } catch (error) {
    logger.error('Error deleting tag:', label.trim(), '->', error);
    return false;
  }
}
export async function deleteTagAndSubTags(
  id: string,
  label: string,
  children: readonly Ref[],
): Promise<void> {
  // One answer covers the whole tree, so the toast for failure also appears if some of the nested
  // tags are gone.
  const isDeleted = await deleteTree(id, label, children);
  showTagToast(isDeleted ? 'tagAndSubTagsSuccessfullyDeleted' : 'tagNotDeleted', label);
}

/**
 * No children are passed on, as this alert is used only for a tag without any.
 */
const confirmDeleteTag = (id: string, label: string): void =>
  showAlert(text('deleteTagConfirmationTitle'), text('deleteTagConfirmationDescription'), [
    cancel(),
    {
      text: translate(I18NTable.Alert, 'alertDeleteButtonTitle'),
      style: 'destructive',
      onPress: () => void deleteTagOnly(id, label),
    },
  ]);
/**
 * Offers both ways with the same children: deleting only the tag moves them up, deleting all takes
 * them along.
 */
const confirmDeleteTagWithSubTags = (id: string, label: string, children: readonly Ref[]): void =>
  showAlert(text('deleteTagConfirmationTitle'), text('deleteTagWithSubTagsConfirmationDescription'), [
    {
      text: text('deleteOnlyTagConfirmationOption'),
      style: 'destructive',
      onPress: () => void deleteTagOnly(id, label, children),
    },
    {
      text: text('deleteTagAndSubTagConfirmationOption'),
      style: 'destructive',
      onPress: () => void deleteTagAndSubTags(id, label, children),
    },
    cancel(),
  ]);

/**
 * If the nested tags can't be read, no alert opens and nothing is deleted, because the question to
 * ask depends on them.
 */
export async function startTagDelete(id: string, label: string): Promise<void> {
  try {
    const children = await tagNestedTags.execute({ id });
    if (children.length) confirmDeleteTagWithSubTags(id, label, children);
    else confirmDeleteTag(id, label);
  } catch (error) {
    logger.error('Failed to read the tags below a tag', error);
  }
}
