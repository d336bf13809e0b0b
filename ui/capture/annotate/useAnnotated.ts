/*
 * Connects the drawing screens to the attachment in the navigation parameters. It gives them the
 * path and the resource, and the ways to leave, to report a broken file and to save. Saving finds
 * the note, attaches the written file to it, and then either fills a new note or replaces the
 * former attachment.
 */
import { useEffect } from 'react';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { WrittenPicture } from '../../../host/types';
import { recordClientEvent } from '../../data';
import { SCAN_KEY } from '../../data/documents';
import { noteEditorSingleAttachmentQuery } from '../../editor/attachments/documents';
import { textsOf } from '../../i18n';
import { showAlert, useNavigation } from '../../kit';
import { attachDrawing } from '../drawing/attachDrawing';
import { useNoteOfDrawing } from '../drawing/useNoteOfDrawing';
import type { DrawnOn } from '../drawing/useUnsaved';

const logger = createLogger('drawing');
const text = textsOf('Pintle');

/** A scan that was drawn on is still one. */
const isScan = (id: string): Promise<boolean> =>
  noteEditorSingleAttachmentQuery.execute({ id }).then(
    ({ applicationDataKeys }) => applicationDataKeys.includes(SCAN_KEY),
    () => false,
  );

/** The attachment that is drawn on, and how it comes back into its note. */
export function useAnnotated(kind: 'image' | 'pdf') {
  const navigation = useNavigation<'AnnotateStack'>();
  const resource = navigation.getParam('resource');
  // The kind becomes part of the action, as in "launch-pdf-annotation".
  const record = (action: string) =>
    recordClientEvent({ category: 'note-element-attachment', action: `${action}-${kind}-annotation` });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is opened once
  useEffect(() => record('launch'), []);

  const note = useNoteOfDrawing();
  return {
    path: navigation.getParam('path'),
    drawnOn: {
      kind: kind === 'pdf' ? 'pdf' : 'picture',
      noteID: navigation.getParam('noteId'),
      attachmentID: navigation.getParam('resourceId'),
    } satisfies DrawnOn,
    resource,
    leave: () => navigation.pop(),
    dropEmpty: note.dropEmpty,
    // The alert can't be dismissed in another way than by its button, which leaves the screen;
    // there is nothing to draw on.
    tellBroken(error: Error): void {
      logger.error('Unable to load the attachment:', toError(error));
      const leave = { text: text('loadErrorOkButton'), onPress: () => navigation.pop() };
      showAlert(text('loadErrorTitle'), undefined, [leave], { cancelable: false });
    },
    // Gives null if the file couldn't be attached. Otherwise the caller gets a function that
    // finishes the work, so the screen isn't left before the caller runs it.
    async save(written: WrittenPicture, filename: string): Promise<(() => void) | null> {
      const { reference } = resource;
      // The note found can be a new one, so the file is attached to this ID and not to the one in
      // the parameters.
      const { noteID, isNew } = await note.find(navigation.getParam('noteId'));
      const attached = await attachDrawing(noteID, written, {
        filename,
        ...(reference && { reference }),
        isScan: await isScan(navigation.getParam('resourceId')),
      });
      if (!attached) return null;
      if (isNew) return note.fill(noteID, attached.resource);
      // Comes after attaching, because it needs the ID of the new attachment. If attaching fails,
      // the former one is left as it is.
      await navigation.getParam('updateResource')(navigation.getParam('resourceId'), attached.id, reference);
      record('save');
      return () => {
        navigation.pop();
        navigation.getParam('setViewMode')(false);
      };
    },
  };
}
