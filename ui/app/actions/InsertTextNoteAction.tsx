/*
 * Creates a note from the command's title and text, draws nothing and answers once. The creation
 * races a timer, and whichever reaches answer first decides what the widget hears. The timer
 * cancels nothing, so the note can still be written after the answer.
 */
import { useEffect } from 'react';
import { logger } from '../../../core/logger';
import { escapeText, QDMLUtil } from '../../../qdml';
import { createNoteMutation, mobileNoteSource, updateNoteSourceMutation } from '../../data/documents';
import { I18NTable, translate } from '../../i18n';
import { useLatest } from '../../kit';
import type { ActionProps } from './commands';

/** The home screen doesn't wait longer than this. The note is created all the same. */
const PATIENCE_MS = 3500;

export function InsertTextNoteAction(props: ActionProps): null {
  const latest = useLatest(props);
  useEffect(() => {
    const { command, unparsedCommand, onError, onSuccess } = latest.current;
    const { title = '', text = '', notebook_guid: container = '' } = command;
    if (!title && !text) {
      const message = 'InsertTextNoteAction: Wrong command attributes:';
      // The log gets the attribute names and the length, since the values are a person's own
      // words.
      logger.error(`${message} command: ${JSON.stringify(Object.keys(command))}`);
      logger.error(`${message} ${unparsedCommand.length} characters`);
      onError('commandInternalError');
      return;
    }
    const insert = async () => {
      const note = await createNoteMutation.execute({
        label: title,
        untitledNoteLabel: translate(I18NTable.NoteEditor, 'untitledNoteLabel'),
        container,
        noteContent: QDMLUtil.plainTextQdmlWithLines(escapeText(text)),
      });
      // insert settles after both requests, so a rejection of either one is answered with
      // commandSaveNoteError.
      if (note) await updateNoteSourceMutation.execute({ note, source: mobileNoteSource });
      return note;
    };
    let isAnswered = false;
    // This may mention timer before its declaration because it runs later, from the timer or from
    // a settled promise.
    const answer = (say: () => void) => {
      clearTimeout(timer);
      if (!isAnswered) say();
      isAnswered = true;
    };
    const giveUp = () => {
      logger.error('InsertTextNoteAction: the creation of the note timed out');
      onSuccess('{}');
    };
    const timer = setTimeout(() => answer(giveUp), PATIENCE_MS);
    // A creation that resolves without a note is answered like a timeout, with '{}' and not with
    // an error.
    insert().then(
      (note) => answer(note ? () => onSuccess('{}') : giveUp),
      (error: unknown) => {
        logger.error('InsertTextNoteAction: Save note error:', error);
        answer(() => onError('commandSaveNoteError'));
      },
    );
  }, [latest]);
  return null;
}
