import { useState } from 'react';
import { decodeBase64 } from '../../../core/base64';
import type { Sheet, WrittenPicture } from '../../../host/types';
import type { Screen } from '../../app/navigation/routes';
import { textsOf } from '../../i18n';
import { host, useNavigation } from '../../kit';
import { attachDrawing } from '../drawing/attachDrawing';
import { DrawingScreen } from '../drawing/DrawingScreen';
import { inkColors } from '../drawing/inks';
import { extentOf, moved, Tool } from '../drawing/marks';
import { useNoteOfDrawing } from '../drawing/useNoteOfDrawing';
import { readSheet, withSheet } from './sketchFile';

const text = textsOf('InkScreen');

/** Of the picture for each point, so that it is sharp on every screen. */
const PIXELS = 3;
/** Above and below what is drawn; the rest of the paper isn't shown in the note. */
const MARGIN = 16;

async function fileOf(sheet: Sheet): Promise<WrittenPicture> {
  const { width, height, marks } = sheet;
  const { top, bottom } = extentOf(marks);
  const from = Math.max(0, top - MARGIN);
  const to = Math.min(height, bottom + MARGIN);
  const shown =
    to > from ? { width, height: to - from, marks: marks.map((mark) => moved(mark, 0, -from)) } : sheet;
  const picture = await host().drawing.write(shown, { scale: PIXELS, mime: 'image/png' });
  return { ...picture, bytes: withSheet(picture.bytes, sheet) };
}

/** Handwriting, as an attachment of a note. */
export const InkScreen: Screen = () => {
  const navigation = useNavigation<'InkStack'>();
  const old = navigation.getParam('drawing');
  const [sheet] = useState(() => (old && readSheet(decodeBase64(old.doc))) ?? undefined);
  const note = useNoteOfDrawing({
    container: navigation.getParam('container'),
    tags: navigation.getParam('tags'),
  });

  const save = async (drawn: Sheet) => {
    const file = await fileOf(drawn);
    const wanted = old?.noteId ?? navigation.getParam('noteId');
    const { noteID, isNew } = await note.find(typeof wanted === 'function' ? await wanted() : wanted);
    const filename = old?.resource.filename || text('inkFilename');
    const attached = await attachDrawing(noteID, file, { filename, isInk: true });
    if (!attached) return null;
    const insertResource = navigation.getParam('insertResource');
    if (isNew || (!old && !insertResource)) return note.fill(noteID, attached.resource);
    if (old) await old.updateResource(old.resourceId, attached.id, old.resource.reference, 'isInk');
    else await insertResource!(attached.id);
    return () => navigation.pop();
  };
  return (
    <DrawingScreen
      title={text('inkPageTitle')}
      tools={[Tool.Pen, Tool.Highlighter, Tool.Eraser]}
      colors={inkColors}
      choice={{ color: inkColors[0], size: 1 }}
      highlighter={{ color: inkColors[3], size: 1 }}
      attachmentID={old?.resourceId}
      sheet={sheet}
      discardMessage={text('inkDiscardChangesMessage')}
      save={save}
      onGiveUp={note.dropEmpty}
    />
  );
};
InkScreen.navigationOptions = { header: null };
