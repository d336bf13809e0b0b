/*
 * Runs the drawing screen: it measures the room once, waits for the sheets to begin with, and then
 * mounts the board. The board holds the tool, inks, selection, open text and zoom, while the pages
 * hook holds the marks and their history. Strokes, moved or recoloured marks, text and crops all
 * go through one change function into that hook, and an effect then keeps the sheets as unsaved
 * work. Done hands them to the caller's save and forgets the unsaved copy only after that worked;
 * Cancel asks first if there is something to lose.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { DrawnBox, DrawnPoint, DrawnText, Mark, OpenPicture, Sheet } from '../../../host/types';
import type { Sheets } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import {
  type ActionSheetSection,
  CancelButton,
  DoneButton,
  HeaderButtonsContainer,
  HeaderImageButton,
  hideSpinner,
  host,
  navBarHeightDefaultAndroid,
  OverflowIcon,
  RedoIcon,
  type Size,
  showAlert,
  showSpinner,
  ToastPresenter,
  UndoIcon,
  useAnyNavigation,
  useBackHandler,
  useSafeAreaInsets,
  useSoftKeyboard,
  useTheme,
  useWork,
  useZoom,
  type ZoomOptions,
} from '../../kit';
import { CropOverlay } from './CropOverlay';
import { Passing, Thumb } from './Floating';
import { InkSheet } from './InkSheet';
import { type Choice, inkOf } from './inks';
import { ModifierPicker } from './ModifierPicker';
import { boxOfAll, type Marks, recolored, stretched, textOn } from './marks';
import { Paper, type PaperHandle } from './Paper';
import { cropTo, type Drawn } from './pictureView';
import { SelectionFrame } from './SelectionFrame';
import { TextOnSheet } from './TextOnSheet';
import { ToolBar, ToolDetail, type ToolGroup } from './ToolBar';
import { TopBar } from './TopBar';
import { isFreehand, Tool } from './tools';
import { useLingering } from './useLingering';
import { usePages } from './usePages';
import { type Beginning, type DrawnOn, useUnsaved } from './useUnsaved';

const logger = createLogger('drawing');
const text = textsOf('InkScreen');

/** What additional buttons of a screen can do with the drawing. */
export interface DrawingActions {
  drawn: Drawn;
  picture: OpenPicture | undefined;
  page: number;
  /** What is drawn on each page. */
  sheets: Sheets;
  isSnapping: boolean;
  setSnapping(isSnapping: boolean): void;
  setPage(page: number): void;
  /**
   * Clears the selection first. A width or height that is left out stays as it is.
   */
  change(next: Partial<Drawn>): void;
  selectAll(): void;
  /** Opens the screen for cropping. */
  crop(): void;
  show(extent: 'fit' | 'width'): void;
  openMenu(sections: readonly ActionSheetSection[]): void;
}

interface Props {
  title: string;
  groups: readonly ToolGroup[];
  colors: readonly string[];
  /** What the tools draw with at first. */
  choice: Choice;
  highlighter: Choice;
  /** The names of the sizes. Without them, the colours open within the picture itself. */
  sizes?: { line: readonly string[]; highlighter: readonly string[] };
  /** The size of an empty page for this room. */
  blankOf(page: number, room: Size): Drawn;
  /** Drawn on; absent for paper. */
  pictureOf?(page: number): OpenPicture | undefined;
  isPaper?: boolean;
  /** Told which page is shown. */
  onPage?(page: number): void;
  /** For paper that grows while the user draws at its end. */
  grows?: (drawn: Drawn, room: Size) => Drawn;
  zoom: Pick<ZoomOptions, 'start' | 'smallest'>;
  /** The attachment that is being edited, with its lines if they can still be changed. */
  drawnOn?: DrawnOn | undefined;
  sheets?: Sheets;
  discardMessage: string;
  /**
   * Called with each rendering of the board, so the actions carry the current page, marks and
   * snapping. The result stands after undo and redo.
   */
  buttons(actions: DrawingActions): ReactNode;
  /** The eraser is pressed again. */
  onEraserOptions?(actions: DrawingActions): void;
  /** Beside the paper. */
  aside?(actions: DrawingActions): ReactNode;
  /**
   * Returns a function for leaving the screen once the drawing is in its note. Returns nothing if it couldn't be saved and
   * the user was told why.
   */
  save(sheets: Sheets, forgetUnsaved: () => Promise<void>): Promise<(() => void) | null>;
  /** The user leaves without the drawing. */
  onGiveUp?(): void;
}
/**
 * One shared map, so that a missing prop gives the same object with each rendering.
 */
const noSheets: Sheets = new Map();
/** Around a picture, so that its edges are seen. */
export const PICTURE_MARGIN = 12;
/**
 * Leaves the margin free on all four sides: a view of 400 by 600 gives a frame of 376 by 576 that
 * starts at 12, 12.
 */
const withinMargin = ({ width, height }: Size): DrawnBox => ({
  x: PICTURE_MARGIN,
  y: PICTURE_MARGIN,
  width: width - 2 * PICTURE_MARGIN,
  height: height - 2 * PICTURE_MARGIN,
});

export function DrawingScreen(props: Props) {
  // The board is mounted only once the beginning is there. It is spread after the props, so its
  // fields win over props of the same name.
  const { beginning, keep, forget } = useUnsaved(props.drawnOn, props.sheets ?? noSheets);
  // After the first layout this can only gain height. 400 by 500 followed by 400 by 800 becomes
  // the latter, but 800 by 400 after a turn is ignored.
  const [room, setRoom] = useState<Size>();
  const { top, bottom } = useSafeAreaInsets();
  const { width = 0, height = 0 } = room ?? {};
  // The height is what remains between the bars and the safe areas, but at least 100, so that a
  // very low window can't give a page without height or a negative one. It is memoized because the
  // board computes the grown paper anew whenever this object changes.
  const paperRoom = useMemo(
    () => ({ width, height: Math.max(100, height - top - bottom - BARS) }),
    [width, height, top, bottom],
  );
  /** The keyboard covers the screen instead of making it lower, since the picture would get too small to write on. */
  const { height: keyboardHeight, covers } = useSoftKeyboard();
  /** The first size counts. If the keyboard was still open then, there is more room once it has closed. */
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    setRoom((first) =>
      first && (layout.width !== first.width || layout.height < first.height) ? first : layout,
    );
  // The board's key contains whether its beginning is unsaved work. If that changes, the board is
  // mounted anew and its tool, selection and history state start over.
  return (
    <ToastPresenter>
      <View style={[styles.fill, styles.window]}>
        <View style={[styles.fill, { marginBottom: covers - keyboardHeight }]} onLayout={measure}>
          {beginning && room ? (
            <Board
              key={String(beginning.isUnsaved)}
              {...props}
              {...beginning}
              room={paperRoom}
              keep={keep}
              forget={forget}
            />
          ) : null}
        </View>
      </View>
    </ToastPresenter>
  );
}
/** Above and below the paper. */
const BARS = navBarHeightDefaultAndroid + 48 + 48;

type BoardProps = Props & Beginning & { room: Size; keep(sheets: Sheets): void; forget(): Promise<void> };
function Board(props: BoardProps) {
  const { title, groups, colors, sizes, isUnsaved, keep, forget, isPaper, room, grows } = props;
  const navigation = useAnyNavigation();
  const { highlightColor, bgPrimaryColor, selectionColor, formattingBar } = useTheme();

  const pages = usePages(props.sheets ?? noSheets, (page) => props.blankOf(page, room));
  const { page } = pages;
  // The grown size is only derived here and not yet stored in the pages. It gets there with the
  // next change, which sends the width and height along.
  const drawn = useMemo(() => grows?.(pages.drawn, room) ?? pages.drawn, [grows, pages.drawn, room]);
  const picture = props.pictureOf?.(page);
  const { onPage } = props;
  useEffect(() => onPage?.(page), [onPage, page]);
  const { marks } = drawn;
  // Unsaved work from before counts as a change even if nothing has been drawn since, so Done
  // saves it too.
  const isChanged = isUnsaved || pages.isChanged;
  const sheets: Sheets = pages.drawnOn;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the sheets are made anew with each drawing, the marks are not
  useEffect(() => {
    // Without this condition, merely opening a drawing would already keep it as unsaved work.
    if (pages.hasHistory) keep(sheets);
  }, [pages.drawn, pages.hasHistory, keep]);

  // Undo and redo don't clear this, so it may hold marks that are gone. Everything else reads the
  // filtered list below, which compares by object identity.
  const [chosen, setChosen] = useState<Marks>([]);
  /** Only marks that still exist can be selected. */
  const selected = useMemo(() => chosen.filter((mark) => marks.includes(mark)), [chosen, marks]);
  const change = (next: Partial<Drawn>) => {
    const { width, height } = drawn;
    // The size of the grown paper is sent first, so that a new width or height in the change, as
    // after cropping, overrides it.
    pages.change({ width, height, ...next });
  };
  /** Changes the selected marks, which stay selected. */
  const changeSelected = (how: (mark: Mark) => Mark) => {
    // Marks are replaced by new objects, not altered. The map leads from each old one to its
    // successor, which takes the same place in the list, so what lies on top of what stays the
    // same.
    const next = new Map(selected.map((mark) => [mark, how(mark)]));
    change({ marks: marks.map((mark) => next.get(mark) ?? mark) });
    // The old objects are no longer among the marks, so without this line the selection would be
    // empty after each change.
    setChosen([...next.values()]);
  };

  // Needs at least one group with at least one tool in it.
  const [tool, setTool] = useState<Tool>(groups[0]!.tools[0]!);
  // The highlighter remembers its own colour and size. The other tools share the line's, so
  // changing between them keeps the ink.
  const [choices, setChoices] = useState({ line: props.choice, highlighter: props.highlighter });
  const [isChoosing, setChoosing] = useState(false);
  const [isSnapping, setSnapping] = useState(false);
  const use = tool === Tool.Highlighter ? 'highlighter' : 'line';
  const ink = inkOf(tool, choices[use]);
  // A colour also recolours the selected marks, while a size only counts for what is drawn next.
  // With the highlighter, a choice of size 3 leaves its colour and the line's whole choice as they
  // were.
  const choose = (choice: Partial<Choice>) => {
    const { color } = choice;
    if (selected.length && color) changeSelected((mark) => recolored(mark, color));
    setChoices({ ...choices, [use]: { ...choices[use], ...choice } });
  };

  /** The text that is being written, and the old one if it replaces one. */
  const [writing, setWriting] = useState<{ at: DrawnPoint; old?: DrawnText }>();
  // May only be called while a text is being written. An old text keeps its own colour and size,
  // whatever ink is chosen now, and the lines are measured at that same size.
  const textOf = (words: string): DrawnText => {
    const { at, old } = writing!;
    const look = old ? { color: old.color, width: old.size } : ink;
    return textOn(drawn, words, at, look, (line) => host().drawing.textWidth(line, look.width));
  };
  // Closing the field only takes effect with the next rendering, so the lines below can still read
  // which text was open.
  const write = (written: string) => {
    setWriting(undefined);
    const words = written.trim();
    // A new text without words and an old one with the same words end here, so neither adds a step
    // to the history.
    if (!writing || words === (writing.old?.text ?? '')) return;
    // If "Milk" is emptied, the words are '' and differ from the old text, so the old mark is
    // removed and none is added. A replaced text moves to the end of the marks.
    const next = words ? [textOf(words)] : [];
    change({ marks: [...marks.filter((mark) => mark !== writing.old), ...next] });
  };

  const [isCropping, setCropping] = useState(false);
  const paper = useRef<PaperHandle>(null);
  // Two fingers move the paper, which leaves a single one for drawing. The margin only applies to
  // pictures.
  const { zoom, frame, isMoving, view, reset } = useZoom({
    ...props.zoom,
    content: drawn,
    frame: props.pictureOf && withinMargin,
    fingers: 2,
    wheel: 'move',
    // The first finger may already have begun a stroke when the second arrives. It is cancelled,
    // so that zooming leaves no line behind.
    onTakeOver: () => paper.current?.cancelStroke(),
  });
  const scale = zoom?.scale ?? 1;
  const isZoomShown = useLingering(isMoving);
  /** The place on the sheet to which the selection is being dragged. */
  const [dragged, setDragged] = useState<DrawnBox>();
  // The box around all selected marks, in the sheet's units. The selection frame is shown only
  // while there is one.
  const held = boxOfAll(selected);
  // Moves or stretches a mark in the way that leads from the held box to the dragged one. Used for
  // the preview and for the drop, so both give the same result.
  const drag = (mark: Mark) => (held && dragged ? stretched(mark, held, dragged) : mark);
  // The marks are changed only here, so a whole drag is one change and not one for each movement.
  // Until then, the originals are hidden and the paper draws moved copies.
  const drop = () => {
    if (dragged) changeSelected(drag);
    setDragged(undefined);
  };
  // Marks that are drawn elsewhere for now: as dragged copies, or in the open text field.
  // Otherwise they would be seen twice.
  const hidden: readonly Mark[] = dragged ? selected : writing?.old ? [writing.old] : [];
  // With the paper at x 20 and scale 2, a box at x 50 that is 30 wide is shown at 120 and is 60
  // wide.
  const onScreen = (box: DrawnBox): DrawnBox => ({
    x: (zoom?.x ?? 0) + box.x * scale,
    y: (zoom?.y ?? 0) + box.y * scale,
    width: box.width * scale,
    height: box.height * scale,
  });
  // The inverse of the function above: 120 on the screen gives (120 - 20) / 2 = 50 on the sheet.
  // The selection frame works on the screen, the marks on the sheet.
  const onSheet = (box: DrawnBox): DrawnBox => ({
    x: (box.x - (zoom?.x ?? 0)) / scale,
    y: (box.y - (zoom?.y ?? 0)) / scale,
    width: box.width / scale,
    height: box.height / scale,
  });

  // Leaves without saving. The screen doesn't wait until the unsaved copy is forgotten.
  const leave = () => {
    void forget();
    props.onGiveUp?.();
    navigation.pop();
  };
  const cancel = () => {
    // The save under way can't be called back, so the button and the back key do nothing until it
    // has ended.
    if (isSaving) return;
    // Asks only if there are steps to lose or the drawing came from unsaved work.
    if (!isUnsaved && !pages.hasPast) return leave();
    showAlert(text('inkDiscardChangesTitle'), props.discardMessage, [
      { text: text('inkCancelButton'), style: 'cancel' },
      { text: text('inkDiscardButton'), style: 'destructive', onPress: leave },
    ]);
  };
  // While cropping, the back key belongs to the overlay, which has its own close handler.
  useBackHandler(!isCropping, cancel);
  const [done, isSaving] = useWork(async () => {
    if (!isChanged) return leave();
    showSpinner(text('inkSavingNoteTitle'));
    try {
      const goOn = await props.save(sheets, forget);
      // The save was handed the function that forgets the unsaved copy and may have called it
      // already, so the sheets are kept again. The same holds when it throws.
      if (!goOn) return keep(sheets);
      // Comes before leaving, so that the saved drawing isn't offered as unsaved work later.
      await forget();
      goOn();
    } catch (error) {
      logger.error('The drawing could not be saved:', toError(error));
      keep(sheets);
      showAlert(text('inkNotSavedTitle'), text('inkNotSavedMessage'));
    } finally {
      // Also reached by the early return above, so the spinner can't outlast the work.
      hideSpinner();
    }
  });

  const sheet: Sheet = { ...drawn, picture, isPaper };
  const actions: DrawingActions = {
    drawn,
    picture,
    page,
    sheets,
    isSnapping,
    setSnapping,
    setPage(next) {
      setChosen([]);
      pages.setPage(next);
    },
    change(next) {
      setChosen([]);
      // Calls the board's own change function, not this method, since a method's name isn't in
      // scope within its body.
      change(next);
    },
    selectAll: () => setChosen(marks),
    crop: () => setCropping(true),
    show: reset,
    openMenu: (sections) => navigation.navigate('ActionSheet', { sections }),
  };
  // In a low window the colour picker opens sideways instead of upwards. Before the frame is
  // known, the window counts as high enough.
  const isLow = frame ? frame.height < 400 : false;
  return (
    <View style={[styles.fill, isSaving && styles.still]}>
      <TopBar
        title={title}
        start={<CancelButton onPress={cancel} />}
        end={<DoneButton disabled={isSaving} onPress={done} />}
      />
      <View
        style={[styles.actions, { backgroundColor: bgPrimaryColor, borderColor: formattingBar.borderColor }]}
      >
        <HeaderButtonsContainer>
          <HeaderImageButton
            isRepeatable
            image={UndoIcon}
            accessibilityLabel={text('inkUndo')}
            disabled={!pages.canUndo}
            onPress={pages.undo}
          />
          <HeaderImageButton
            isRepeatable
            image={RedoIcon}
            accessibilityLabel={text('inkRedo')}
            disabled={!pages.canRedo}
            onPress={pages.redo}
          />
          <View style={styles.fill} />
          {props.buttons(actions)}
        </HeaderButtonsContainer>
      </View>
      <View style={styles.fill}>
        <View
          {...view}
          role="group"
          accessibilityLabel={title}
          style={[
            styles.fill,
            view.style,
            { backgroundColor: picture || isPaper ? highlightColor : 'white' },
          ]}
        >
          {zoom && frame ? (
            <>
              <Paper
                ref={paper}
                sheet={sheet}
                hidden={hidden}
                dragged={dragged ? selected.map(drag) : []}
                zoom={zoom}
                isMoving={isMoving}
                accessibilityLabel={title}
                tool={tool}
                ink={ink}
                isSnapping={isSnapping}
                onBegin={() => {
                  // Returning false makes the paper withhold the start of the stroke.
                  if (writing || isChoosing) {
                    // This touch only ends the text, or closes what is open over the paper.
                    setWriting(undefined);
                    setChoosing(false);
                    return false;
                  }
                  // Touching the paper beside a selection drops it, yet the same touch already
                  // draws.
                  if (selected.length) setChosen([]);
                  return true;
                }}
                onChange={(next) => change({ marks: next })}
                onText={(at) => setWriting({ at })}
                onSelect={(next) => {
                  // With the text tool, a text that isn't turned opens for writing. A turned one,
                  // or any other mark, is selected instead.
                  const [only] = next;
                  if (tool === Tool.Text && only && 'text' in only && !only.turn)
                    setWriting({ at: only.at, old: only });
                  else setChosen(next);
                }}
              />
              {held ? (
                <SelectionFrame
                  box={onScreen(dragged ?? held)}
                  onDrag={(box) => setDragged(onSheet(box))}
                  onDrop={drop}
                  onDelete={() => change({ marks: marks.filter((mark) => !selected.includes(mark)) })}
                />
              ) : null}
              {writing ? (
                <TextOnSheet
                  key={writing.at.join()}
                  zoom={zoom}
                  sheetWidth={drawn.width}
                  textOf={textOf}
                  first={writing.old?.text ?? ''}
                  onDone={write}
                />
              ) : null}
              {isZoomShown ? (
                <>
                  <Thumb
                    from={Math.max(0, -zoom.y / scale / drawn.height)}
                    share={frame.height / scale / drawn.height}
                  />
                  <Thumb
                    isAcross
                    from={Math.max(0, -zoom.x / scale / drawn.width)}
                    share={frame.width / scale / drawn.width}
                  />
                  <View style={styles.percent}>
                    <Passing>{text('inkZoom', { PERCENT: Math.round(scale * 100) })}</Passing>
                  </View>
                </>
              ) : null}
            </>
          ) : null}
        </View>
        {props.aside?.(actions)}
        {sizes ? (
          isChoosing && (
            <InkSheet
              colors={colors}
              sizes={sizes[use]}
              choice={choices[use]}
              onChoice={choose}
              onClose={() => setChoosing(false)}
            />
          )
        ) : (
          <ModifierPicker
            colors={colors}
            choice={choices[use]}
            hasElementsSelected={selected.length > 0}
            compact={isLow}
            onSelectColor={(color) => choose({ color })}
            onSelectStroke={(size) => choose({ size })}
          />
        )}
      </View>
      <ToolBar
        groups={groups}
        tool={tool}
        {...(sizes && { activeColor: selectionColor })}
        onTool={(next) => {
          setChoosing(false);
          // A colour chosen for the next tool would otherwise recolour marks that were selected
          // with the last one.
          setChosen([]);
          setTool(next);
        }}
        onOptions={(one) => {
          // Pressing the pen while its choices are open closes them, and pressing it again opens
          // them. A tool without ink closes them.
          if (one === Tool.Eraser) props.onEraserOptions?.(actions);
          else setChoosing(!(isChoosing && one === tool) && (one === Tool.Pen || one === Tool.Highlighter));
        }}
        detailOf={(one) => {
          // The eraser and the lasso are used freehand too, but have no ink to show.
          if (!sizes || !isFreehand(one) || one === Tool.Eraser || one === Tool.Lasso) return null;
          const of = one === Tool.Highlighter ? 'highlighter' : 'line';
          const { color, size } = choices[of];
          // Each inked tool shows its colour, but only the current one names its size.
          return <ToolDetail color={color} label={one === tool ? sizes[of][size] : undefined} />;
        }}
      />
      {isCropping && picture ? (
        <CropOverlay
          sheet={sheet}
          onClose={() => setCropping(false)}
          onDone={(box) => {
            setCropping(false);
            // Cropping is a change like any other, so it goes into the pages with the marks and
            // size it results in.
            change(cropTo(drawn, picture, box));
          }}
        />
      ) : null}
    </View>
  );
}

export const MoreButton = ({ label, onPress }: { label: string; onPress(): void }) => (
  <HeaderImageButton image={OverflowIcon} accessibilityLabel={label} onPress={onPress} />
);

/**
 * While saving, the whole board takes no touches. The zoom percentage lets them through to the
 * paper beneath it.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  window: { overflow: 'hidden' },
  still: { pointerEvents: 'none' },
  actions: { flexDirection: 'row', alignItems: 'center', height: 48, borderBottomWidth: 1, zIndex: 1 },
  percent: { position: 'absolute', top: 12, start: 0, end: 0, alignItems: 'center', pointerEvents: 'none' },
});
