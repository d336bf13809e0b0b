/*
 * Carries out the moves chosen on the move screen, as single mutations that remove or add a
 * parent, and tells the outcome in a toast. The mutations run one after the other, since later
 * ones rely on the links the earlier ones have cut.
 */
import { createLogger } from '../../../../../core/logger';
import {
  tagAddParentMutation,
  tagLabelQuery,
  tagParentQuery,
  tagRemoveParentMutation,
} from '../../../../data';
import { showTagToast } from '../tagToast';

const logger = createLogger('tags');

/** The tags above this one, nearest first, as far as they can be read. */
async function collectTagAncestors(id: string): Promise<string[]> {
  const found: string[] = [];
  try {
    let parent = await tagParentQuery.execute({ id });
    // The second condition ends the loop if the links form a circle: with a under b and b under a,
    // starting from a finds b, then a, and stops when b comes up again.
    while (parent && !found.includes(parent.id)) {
      found.push(parent.id);
      parent = await tagParentQuery.execute({ id: parent.id });
    }
  } catch (error) {
    // What was found before the failure is still returned.
    logger.error('Failed to read the tags above a tag', error);
  }
  return found;
}

// Both answer whether it was done: the steps of a move don't stop at one that failed.
async function removeTagParent(tag: string): Promise<boolean> {
  try {
    await tagRemoveParentMutation.execute({ tag });
    logger.info('Tag removed parent:', `<${tag}>`);
    return true;
  } catch (error) {
    logger.error('Failed to take a tag from its parent', error);
    return false;
  }
}
async function addTagParent(parent: string, child: string): Promise<boolean> {
  try {
    await tagAddParentMutation.execute({ parent, child });
    logger.info('Tag added parent:', `parent<${parent}>`, `child<${child}>`);
    return true;
  } catch (error) {
    logger.error('Failed to put a tag under another', error);
    return false;
  }
}

/** If a tag goes below one of its own descendants, that one first moves up to the tag's place. */
export async function moveTagUnder(
  movedID: string,
  target: { id: string; label: string },
  close: () => void,
): Promise<void> {
  try {
    // Read before any step, because the parent is needed after its link has been removed.
    const parent = await tagParentQuery.execute({ id: movedID });
    const steps: boolean[] = [];
    // With A over B over C, moving B under C finds B above C. C leaves B, B leaves A, C goes under
    // A, and B goes under C: A over C over B.
    if ((await collectTagAncestors(target.id)).includes(movedID)) {
      steps.push(await removeTagParent(target.id));
      // Without a parent the moved tag was at the top, and the target is there too once its own
      // parent is removed.
      if (parent) {
        steps.push(await removeTagParent(movedID));
        steps.push(await addTagParent(parent.id, target.id));
      }
    } else if (parent) steps.push(await removeTagParent(movedID));
    steps.push(await addTagParent(target.id, movedID));
    const label = (await tagLabelQuery.execute({ id: movedID })) ?? '';
    // Reached even if a step failed, and the toast then says so. If reading the parent or the
    // label throws, the screen stays open without a toast.
    close();
    if (steps.includes(false)) showTagToast('tagNotMoved', label);
    else showTagToast('tagSuccessfullyMoved', target.label, label);
  } catch (error) {
    logger.error('Failed to move a tag', error);
  }
}

export async function moveTagToTopLevel(id: string, close: () => void): Promise<void> {
  try {
    const parent = await tagParentQuery.execute({ id });
    // A tag without a parent is already at the top, so there is nothing to do and it counts as
    // moved.
    const isDone = !parent || (await removeTagParent(id));
    const label = (await tagLabelQuery.execute({ id })) ?? '';
    showTagToast(isDone ? 'tagSuccessfullyMovedToTopLevel' : 'tagNotMoved', label);
  } catch (error) {
    logger.error('Failed to move a tag to the top level', error);
  }
  // Outside the `try`, so that the screen closes after a failure as well.
  close();
}
