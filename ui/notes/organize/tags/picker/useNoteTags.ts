/*
 * Holds the choice of tags for one note and stores it when the user is done. The note's tags are
 * read once into picks, presses change only that state, and leaving with Done first removes and
 * then adds the difference before the screen closes. New tags are created at once and counted
 * while under way, so that a press on Done can wait for them.
 */
import { useEffect, useState } from 'react';
import { createLogger } from '../../../../../core/logger';
import {
  byLabel,
  noteLabelQuery,
  reasonOf,
  tagLabelQuery,
  tagNoteMutation,
  tagRemoveNoteMutation,
} from '../../../../data';
import { listedNameQuery } from '../../../../data/noteNames';
import { showAlert, useKeptPress, useNavigation, useWork } from '../../../../kit';
import { createTag } from '../createTag';
import { tagInNotes } from '../documents';
import { showTagToast } from '../tagToast';
import { type Picks, selectTag, tagsToAdd, tagsToRemove, unselectTag } from './picks';

const logger = createLogger('tags');

async function addTagsToNote(tagIDs: readonly string[], noteId: string): Promise<void> {
  try {
    // The first refusal goes to the alert, but the other requests have been sent already and
    // aren't called back. As the error ends here, the screen still closes.
    await Promise.all(tagIDs.map((tagId) => tagNoteMutation.execute({ tagId, noteId })));
  } catch (error) {
    logger.error('Failed to add tag to note', error);
    showAlert('', reasonOf(error));
  }
}

/** Reads the tag's name at once, without waiting for the note's title. */
async function logRemoval(tagId: string, noteId: string): Promise<void> {
  const label = await tagLabelQuery.execute({ id: tagId });
  // Not waited for, and a title that can't be read is ignored: it serves only the log.
  void noteLabelQuery.execute({ id: noteId }).then(
    (title) => logger.info('Tag removed from note:', `<${tagId}>:`, label, `[${noteId}]:`, title),
    () => {},
  );
}
async function deleteTagsFromNote(tagIDs: readonly string[], noteId: string): Promise<void> {
  try {
    await Promise.all(
      tagIDs.map(async (tagId) => {
        await tagRemoveNoteMutation.execute({ tagId, noteId });
        await logRemoval(tagId, noteId);
      }),
    );
  } catch (error) {
    logger.error('Failed to delete tag from note', error);
  }
}

/** The chosen tags of a note. They are stored only with Done, but a new tag is created at once. */
export function useNoteTags(noteID: string) {
  const { pop } = useNavigation<'TagSelection'>();
  const [noteLabel, setNoteLabel] = useState<string>();
  const [picks, setPicks] = useState<Picks>();

  // Does nothing before the tags are read. Working from the old state lets several changes in a
  // row add up.
  const change = (next: (picks: Picks) => Picks) => setPicks((old) => old && next(old));
  // Switches a tag on or off. The label is needed only for choosing, as it becomes the text of the
  // pill.
  const changeTagSelectionState = (id: string, label?: string) => {
    if (picks?.selectedTags.has(id)) change((old) => unselectTag(old, id));
    else if (label) change((old) => selectTag(old, id, label));
    else logger.warn('No label given for selected tag');
  };
  const addAndSelectTagToNote = (id: string, label: string) => {
    change((old) => selectTag(old, id, label));
    showTagToast('tagSuccessfullyCreated', label);
  };
  /** How many new tags are still being created. */
  const [coming, setComing] = useState(0);
  const createAndSelect = async (name: string) => {
    // A count and not a flag, since a second tag may be started before the first is there.
    setComing((count) => count + 1);
    const id = await createTag(name, { noteID });
    // Both branches come before the count goes down. At zero a kept press on Done runs, so the new
    // tag must be among the picks by then, or the press forgotten.
    if (id) addAndSelectTagToNote(id, name);
    else forgetFinish();
    setComing((count) => count - 1);
  };

  useEffect(() => {
    const read = async () => {
      const tags = await tagInNotes.execute({ id: noteID });
      const noteLabel = await listedNameQuery.execute({ id: noteID });
      const ordered = [...tags].sort(byLabel);
      const remoteTags = new Map(ordered.map(({ id, label }) => [id, label]));
      setNoteLabel(noteLabel);
      // Both start as the same map, which works because selectTag and unselectTag make copies.
      setPicks({ remoteTags, selectedTags: remoteTags });
    };
    read().catch((error) => logger.error('Failed to read the tags of the note', error));
  }, [noteID]);

  // A note whose only tag was taken off isn't empty in this sense: remoteTags still has one, and
  // Done must be able to store the removal.
  const isEmpty = !coming && (!picks || (picks.selectedTags.size === 0 && picks.remoteTags.size === 0));
  const [leave] = useWork(async (isDone: boolean) => {
    if (isDone && picks) {
      // A full note has room for a tag only when another one is gone.
      await deleteTagsFromNote(tagsToRemove(picks), noteID);
      await addTagsToNote(tagsToAdd(picks), noteID);
    }
    pop();
  });
  // Runs at once if no tag is being created, else when the last one is finished. Meanwhile
  // isFinishDue keeps Done disabled.
  const [finish, isFinishDue, forgetFinish] = useKeptPress(coming === 0, () => leave(true));

  return {
    noteLabel,
    picks,
    isDoneOff: isEmpty || isFinishDue,
    cancel: () => leave(false),
    finish,
    changeTagSelectionState,
    addAndSelectTagToNote,
    createAndSelect,
  };
}
