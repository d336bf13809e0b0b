/*
 * Lets people write by hand on one long sheet and saves the result as a picture attached to a
 * note. `DrawingScreen` does the drawing and hands its actions to the header buttons and menus
 * defined here. On saving, the sheet is cropped and written as a PNG, the note is found, and the
 * file is attached. The attachment then replaces the old drawing, is inserted into the text, or
 * fills the note.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Sheet, WrittenPicture } from '../../../host/types';
import type { Screen } from '../../app/navigation/routes';
import { useOwner } from '../../app/shell/LoggedInContext';
import { useBar } from '../../app/shell/useBar';
import { LONGEST_SIDE, type Sheets } from '../../editor/attachments/sheet';
import { withSheet } from '../../editor/attachments/sketchFile';
import { textsOf } from '../../i18n';
import {
  HalcyonSwitch,
  HalcyonText,
  HeaderImageButton,
  host,
  type Size,
  space,
  TintedPicture,
  TrashIcon,
  useNavigation,
  useTheme,
} from '../../kit';
import { attachDrawing } from '../drawing/attachDrawing';
import { type DrawingActions, DrawingScreen, MoreButton } from '../drawing/DrawingScreen';
import { ShapesIcon, ZoomInIcon, ZoomOutIcon } from '../drawing/icons';
import { inkColors } from '../drawing/inks';
import { boxOfAll, moved } from '../drawing/marks';
import type { Drawn } from '../drawing/pictureView';
import { Tool } from '../drawing/tools';
import { useNoteOfDrawing } from '../drawing/useNoteOfDrawing';

const text = textsOf('InkScreen');

/** Pixels for each point, so that the picture is sharp on every screen. */
const PIXELS = 3;
/** The space above and below the drawing. The note doesn't show the rest of the paper. */
const MARGIN = 16;

/**
 * Writes only the strip that has marks on it. Marks from y 100 to 150 on a sheet 600 high give a
 * strip from 84 to 166: the picture is 82 high and the marks move up by 84.
 */
async function fileOf(sheet: Sheet): Promise<WrittenPicture> {
  const { width, height, marks } = sheet;
  // Without marks the box spans the whole height, and the limits below cut the margins off again,
  // so the full sheet is written.
  const box = boxOfAll(marks) ?? { y: 0, height };
  const from = Math.max(0, box.y - MARGIN);
  const to = Math.min(height, box.y + box.height + MARGIN);
  // Marks that lie entirely beyond the paper leave no strip (`to` isn't above `from`). The whole
  // sheet is written then, as a picture can't have a height of zero or less.
  const shown =
    to > from ? { width, height: to - from, marks: marks.map((mark) => moved(mark, 0, -from)) } : sheet;
  const picture = await host().drawing.write(shown, { scale: PIXELS, mime: 'image/png' });
  // The uncropped sheet goes with the bytes, not the strip, so its marks keep their original
  // positions and the paper its full length.
  return { ...picture, bytes: withSheet(picture.bytes, sheet) };
}

/** Makes the paper so long that there is always half a screen of free space below the drawing. */
function longEnough(drawn: Drawn, room: Size): Drawn {
  // The height of the screen in units of the drawing: a drawing 400 wide in a room of 800 by 1200
  // has a screen of 600.
  const screen = (drawn.width * room.height) / room.width;
  const { y = 0, height = 0 } = boxOfAll(drawn.marks) ?? {};
  // With that screen of 600 and marks that end at 500, 500 + 300 = 800 is needed. Without marks,
  // one screen is enough.
  const needed = Math.max(screen, Math.ceil(y + height + screen / 2));
  // Paper that is long enough comes back as the same object and isn't shortened when marks are
  // erased. Growth ends at `LONGEST_SIDE`, even if less than half a screen is free then.
  return drawn.height >= needed ? drawn : { ...drawn, height: Math.min(needed, LONGEST_SIDE) };
}

interface SnapToShapeRowProps {
  snapToShapeActive: boolean;
  onToggle(isOn: boolean): void;
}
/** The menu isn't drawn again when the screen below it changes, so the row remembers its own state. */
function SnapToShapeRow({ snapToShapeActive, onToggle }: SnapToShapeRowProps) {
  // The prop counts only as the first value. After that, `toggle` keeps this copy and the setting
  // of the drawing in step.
  const [isOn, setOn] = useState(snapToShapeActive);
  const { actionMenu } = useTheme();
  const toggle = (next: boolean) => {
    setOn(next);
    onToggle(next);
  };
  return (
    <View style={styles.row}>
      <TintedPicture picture={ShapesIcon} tint={actionMenu.imageTintColor} />
      <HalcyonText look="name" style={styles.rowTitle}>
        {text('inkAutoShape')}
      </HalcyonText>
      <HalcyonSwitch value={isOn} onValueChange={toggle} accessibilityLabel={text('inkAutoShape')} />
    </View>
  );
}

/**
 * The entry for both the options menu and the eraser's menu. It is built when a menu opens, so
 * whether it is disabled depends on the marks at that moment.
 */
const clearAll = ({ drawn, change }: DrawingActions) => ({
  key: 'clearAll',
  title: text('inkClearAll'),
  image: TrashIcon,
  isDestructive: true,
  isDisabled: !drawn.marks.length,
  onDismissAfterPress: () => change({ marks: [] }),
});

function Buttons({ actions }: { actions: DrawingActions }) {
  const { notelist, selectionColor } = useTheme();
  const { isSnapping, setSnapping, show, openMenu } = actions;
  // The list is built on each press, so the switch row is bound to the current `isSnapping`.
  // Binding fixes the row's props, whatever the menu itself passes to it.
  const openOptions = () =>
    openMenu([
      {
        key: 'overflow',
        title: null,
        data: [
          {
            key: 'autoShape',
            RowComponent: SnapToShapeRow.bind(null, { snapToShapeActive: isSnapping, onToggle: setSnapping }),
          },
          {
            key: 'zoomToCenter',
            title: text('zoomToCenter'),
            image: ZoomInIcon,
            // Back to the zoom that the drawing starts with.
            onDismissAfterPress: () => show('width'),
          },
          {
            key: 'zoomToFull',
            title: text('zoomToFull'),
            image: ZoomOutIcon,
            isDivider: true,
            // The whole sheet, which is also the smallest zoom allowed below.
            onDismissAfterPress: () => show('fit'),
          },
          clearAll(actions),
        ],
      },
    ]);
  return (
    <>
      <HeaderImageButton
        image={ShapesIcon}
        accessibilityLabel={text('inkAutoShape')}
        aria-pressed={isSnapping}
        {...(isSnapping && { tintColor: selectionColor })}
        onPress={() => setSnapping(!isSnapping)}
        style={isSnapping && { backgroundColor: notelist.selectedRowColor }}
      />
      <MoreButton label={text('inkOptions')} onPress={openOptions} />
    </>
  );
}

/** Handwriting, as an attachment of a note. */
export const InkScreen: Screen = () => {
  useBar(null);
  const navigation = useNavigation<'InkStack'>();
  const owner = useOwner();
  const old = navigation.getParam('drawing');
  // There is a single sheet, under key 0, and `save` reads it by the same key. For a new drawing
  // `old` is undefined and the map starts empty. The initializer runs once, so later renders keep
  // the same map.
  const [sheets] = useState<Sheets>(() => new Map(old && [[0, old.sheet]]));
  const note = useNoteOfDrawing({
    container: navigation.getParam('container'),
    tags: navigation.getParam('tags'),
  });

  // The picture is written before the note is looked for, so a failure in writing doesn't leave a
  // new note behind. The result is null if nothing was attached, otherwise what is to follow the
  // save.
  const save = async (drawn: Sheets, forgetUnsaved: () => Promise<void>) => {
    const file = await fileOf(drawn.get(0)!);
    // An old drawing stays with its own note. A function is called only now, so a note that it
    // creates doesn't exist before something is saved.
    const wanted = old?.noteId ?? navigation.getParam('noteId');
    const { noteID, isNew } = await note.find(typeof wanted === 'function' ? await wanted() : wanted);
    const filename = old?.resource.filename || text('inkFilename');
    // A note that is new doesn't contain the old attachment, so the drawing is added there instead
    // of replacing anything.
    const replaced = isNew ? undefined : old;
    const attached = await attachDrawing(
      noteID,
      file,
      { filename, isInk: true },
      replaced ? undefined : { owner, forget: forgetUnsaved },
    );
    if (!attached) return null;
    const { id, addition, resource, finish } = attached;
    const insertResource = navigation.getParam('insertResource');
    try {
      // The `await` is needed: without it, `finally` would call `finish` while the note is still
      // being filled.
      if (!replaced && (isNew || !insertResource)) return await note.fill(noteID, resource);
      if (replaced)
        await replaced.updateResource(replaced.resourceId, id, replaced.resource.reference, 'isInk');
      else await insertResource!(id, addition);
      return () => navigation.pop();
    } finally {
      // Runs after a failed insertion or replacement too. The error still reaches the caller,
      // unless `finish` itself throws.
      await finish();
    }
  };
  return (
    <DrawingScreen
      title={text('inkPageTitle')}
      groups={[
        { name: text('inkPenTool'), tools: [Tool.Pen] },
        { name: text('inkHighlighterTool'), tools: [Tool.Highlighter] },
        { tools: [Tool.Eraser] },
        { tools: [Tool.Lasso] },
      ]}
      colors={inkColors}
      choice={{ color: inkColors[5], size: 1 }}
      highlighter={{ color: inkColors[2], size: 1 }}
      sizes={{ line: ['01', '02', '03', '05', '09'], highlighter: ['02', '04', '06', '08', '10'] }}
      blankOf={(_, room) => ({ ...room, marks: [] })}
      grows={longEnough}
      zoom={{ start: 'width', smallest: 'fit' }}
      drawnOn={old && { kind: 'sketch', noteID: old.noteId, attachmentID: old.resourceId }}
      sheets={sheets}
      discardMessage={text('inkDiscardChangesMessage')}
      buttons={(actions) => <Buttons actions={actions} />}
      onEraserOptions={(actions) =>
        actions.openMenu([{ key: 'overflow', title: null, data: [clearAll(actions)] }])
      }
      save={save}
      onGiveUp={note.dropEmpty}
    />
  );
};

const styles = StyleSheet.create({
  row: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingHorizontal: space.lg,
  },
  rowTitle: { flex: 1, paddingVertical: space.sm },
});
