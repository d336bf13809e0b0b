import { useEffect, useState } from 'react';
import { decodeBase64 } from '../../../core/base64';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { OpenPicture, Sheet } from '../../../host/types';
import type { Screen } from '../../app/navigation/routes';
import { filetypeExtension, recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import { host, showAlert, useNavigation } from '../../kit';
import { attachDrawing } from '../drawing/attachDrawing';
import { DrawingScreen } from '../drawing/DrawingScreen';
import { annotationColors } from '../drawing/inks';
import { Tool } from '../drawing/marks';
import { useNoteOfDrawing } from '../drawing/useNoteOfDrawing';

const logger = createLogger('drawing');
const text = textsOf('Pintle');
const record = (action: string) => recordClientEvent({ category: 'note-element-attachment', action });

/** A picture of a note, with what is drawn on it. */
export const AnnotateScreen: Screen = () => {
  const navigation = useNavigation<'AnnotateStack'>();
  const doc = navigation.getParam('doc');
  const resource = navigation.getParam('resource');
  const resourceId = navigation.getParam('resourceId');
  const { filename = 'Picture.png', mime = 'image/png', reference } = resource;

  const note = useNoteOfDrawing();

  const [picture, setPicture] = useState<OpenPicture>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: there is one picture as long as the screen lives
  useEffect(() => {
    record('launch-image-annotation');
    let isOver = false;
    let opened: OpenPicture | undefined;
    const open = async () => {
      opened = await host().drawing.openPicture(decodeBase64(doc));
      if (isOver) opened.close();
      else setPicture(opened);
    };
    open().catch((error) => {
      logger.error('Unable to load the picture:', toError(error));
      if (isOver) return;
      const leave = { text: text('loadErrorOkButton'), onPress: () => navigation.pop() };
      showAlert(text('loadErrorTitle'), undefined, [leave]);
    });
    return () => {
      isOver = true;
      opened?.close();
    };
  }, []);

  const save = async (sheet: Sheet) => {
    const scale = picture!.width / sheet.width;
    const written = await host().drawing.write(sheet, { scale, mime });
    const name =
      written.mime === mime ? filename : filename.replace(/\.\w+$/, '') + filetypeExtension(written.mime);
    const { noteID, isNew } = await note.find(navigation.getParam('noteId'));
    const attached = await attachDrawing(noteID, written, {
      filename: name,
      ...(reference && { reference }),
    });
    if (!attached) return null;
    if (isNew) return note.fill(noteID, attached.resource);
    await navigation.getParam('updateResource')(resourceId, attached.id, reference);
    record('save-image-annotation');
    return () => {
      navigation.pop();
      navigation.getParam('setViewMode')(false);
    };
  };
  return picture ? (
    <DrawingScreen
      title={filename}
      tools={[Tool.Pen, Tool.Highlighter, Tool.Arrow, Tool.Rectangle, Tool.Text, Tool.Eraser]}
      colors={annotationColors}
      choice={{ color: annotationColors[7], size: 2 }}
      highlighter={{ color: annotationColors[5], size: 2 }}
      picture={picture}
      attachmentID={resourceId}
      discardMessage={text('discardChangesMessage')}
      save={save}
      onGiveUp={note.dropEmpty}
    />
  ) : null;
};
AnnotateScreen.navigationOptions = { header: null };
