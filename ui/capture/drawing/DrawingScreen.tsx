import { useEffect, useReducer, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { DrawnPoint, OpenPicture, Sheet } from '../../../host/types';
import { textsOf } from '../../i18n';
import {
  CancelButton,
  DoneButton,
  HeaderImageButton,
  hideSpinner,
  host,
  navBarHeightDefaultAndroid,
  RedoIcon,
  showAlert,
  showSpinner,
  space,
  TextInputModal,
  TitleLine,
  ToastPresenter,
  UndoIcon,
  useBackHandler,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { take } from './history';
import { type Choice, inkOf } from './inks';
import { type Marks, Tool, textOn } from './marks';
import { ToolBar } from './ToolBar';
import { useStrokes } from './useStrokes';
import { type Beginning, useUnsaved } from './useUnsaved';

const logger = createLogger('drawing');
const text = textsOf('InkScreen');

interface Size {
  width: number;
  height: number;
}
/** How large one thing can be shown in another. */
const zoomFor = (size: Size, room: Size) => Math.min(room.width / size.width, room.height / size.height);
const times = ({ width, height }: Size, factor: number): Size => ({
  width: width * factor,
  height: height * factor,
});

interface Props {
  title: string;
  tools: readonly Tool[];
  colors: readonly string[];
  /** What the tools draw with at first. */
  choice: Choice;
  highlighter: Choice;
  /** Drawn on; absent for paper. */
  picture?: OpenPicture;
  /** The attachment that is drawn on, and its lines if they can still be changed. */
  attachmentID?: string | undefined;
  sheet?: Sheet | undefined;
  discardMessage: string;
  /** Answers how to leave once the drawing is in its note, and nothing when the user was told why it isn't. */
  save(sheet: Sheet): Promise<(() => void) | null>;
  /** The user leaves without the drawing. */
  onGiveUp?(): void;
}
export function DrawingScreen(props: Props) {
  const { beginning, keep, forget } = useUnsaved(props.attachmentID, props.sheet);
  return (
    <ToastPresenter>
      {beginning ? (
        <Board key={String(beginning.isUnsaved)} {...props} {...beginning} keep={keep} forget={forget} />
      ) : null}
    </ToastPresenter>
  );
}

type BoardProps = Props & Beginning & { keep(sheet: Sheet): void; forget(): Promise<void> };
function Board(props: BoardProps) {
  const { title, tools, colors, picture, sheet, isUnsaved, keep, forget } = props;
  const navigation = useNavigation<'InkStack'>();
  const { highlightColor, navbar } = useTheme();
  const insets = useSafeAreaInsets();
  const { View: DrawingView } = host().drawing;

  const [room, setRoom] = useState<Size>();
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setRoom(nativeEvent.layout);
  /** From the first mark on the sheet keeps its measure, whatever becomes of the window. */
  const [paper, setPaper] = useState<Size | undefined>(sheet);
  const size = paper ?? (room && (picture ? times(picture, zoomFor(picture, room)) : room));

  const [first] = useState<Marks>(sheet?.marks ?? []);
  const [{ marks, past, future }, go] = useReducer(take, { marks: first, past: [], future: [] });
  const isChanged = isUnsaved || (marks !== first && marks.length + first.length > 0);
  const hasHistory = past.length + future.length > 0;
  useEffect(() => {
    if (paper && hasHistory) keep({ ...paper, marks });
  }, [paper, marks, hasHistory, keep]);
  const change = (next: Marks) => {
    setPaper(size);
    go(next);
  };

  const [tool, setTool] = useState<Tool>(tools[0]!);
  const [choices, setChoices] = useState({ line: props.choice, highlighter: props.highlighter });
  const [isChoosing, setChoosing] = useState(false);
  const use = tool === Tool.Highlighter ? 'highlighter' : 'line';
  const ink = inkOf(tool, choices[use]);
  const [textPlace, setTextPlace] = useState<DrawnPoint>();
  const askForText = (at: DrawnPoint) => {
    // The keyboard makes the room smaller.
    setPaper(size);
    setTextPlace(at);
  };
  const write = (written: string) => {
    setTextPlace(undefined);
    const words = written.trim();
    if (!words || !size || !textPlace) return;
    const widthOf = (line: string) => host().drawing.textWidth(line, ink.width);
    change([...marks, textOn(size, words, textPlace, ink, widthOf)]);
  };
  const strokes = useStrokes({ marks, tool, ink, onChange: change, onText: askForText });

  const leave = () => {
    void forget();
    props.onGiveUp?.();
    navigation.pop();
  };
  const [isSaving, setSaving] = useState(false);
  const cancel = () => {
    if (isSaving) return;
    if (!isChanged) return leave();
    showAlert(text('inkDiscardChangesTitle'), props.discardMessage, [
      { text: text('inkCancelButton'), style: 'cancel' },
      { text: text('inkDiscardButton'), style: 'destructive', onPress: leave },
    ]);
  };
  useBackHandler(true, cancel);
  const done = async () => {
    if (!isChanged || !size) return leave();
    setSaving(true);
    showSpinner(text('inkSavingNoteTitle'));
    try {
      const goOn = await props.save({ ...size, picture, marks });
      if (!goOn) return;
      await forget();
      goOn();
    } catch (error) {
      logger.error('The drawing could not be saved:', toError(error));
      showAlert(text('inkNotSavedTitle'), text('inkNotSavedMessage'));
    } finally {
      hideSpinner();
      setSaving(false);
    }
  };

  return (
    <View style={[styles.fill, isSaving && styles.still]}>
      <View style={[styles.header, { paddingTop: insets.top, backgroundColor: navbar.backgroundColor }]}>
        <CancelButton onPress={cancel} />
        <View style={styles.title}>
          <TitleLine title={title} />
        </View>
        <HeaderImageButton
          isRepeatable
          image={UndoIcon}
          accessibilityLabel={text('inkUndo')}
          disabled={!past.length}
          onPress={() => go('undo')}
        />
        <HeaderImageButton
          isRepeatable
          image={RedoIcon}
          accessibilityLabel={text('inkRedo')}
          disabled={!future.length}
          onPress={() => go('redo')}
        />
        <DoneButton disabled={isSaving} onPress={() => void done()} />
      </View>
      <View onLayout={measure} style={[styles.ground, { backgroundColor: highlightColor }]}>
        {room && size ? (
          <DrawingView
            {...size}
            {...strokes}
            picture={picture}
            zoom={zoomFor(size, room)}
            accessibilityLabel={title}
            onStroke={(...stroke) => {
              setChoosing(false);
              strokes.onStroke(...stroke);
            }}
          />
        ) : null}
      </View>
      <ToolBar
        tools={tools}
        tool={tool}
        colors={colors}
        choice={choices[use]}
        isChoosing={isChoosing}
        canClear={marks.length > 0}
        onTool={(next) => {
          // The tool in hand shows what it draws with.
          setChoosing(next === tool && tool !== Tool.Eraser && !isChoosing);
          setTool(next);
        }}
        onChoice={(choice) => setChoices({ ...choices, [use]: choice })}
        onChoosing={setChoosing}
        onClear={() => change([])}
      />
      <TextInputModal
        isVisible={textPlace !== undefined}
        title={text('inkTextTitle')}
        cancelText={text('inkCancelButton')}
        submitText={text('inkTextAdd')}
        onCloseDialog={() => setTextPlace(undefined)}
        onSubmitInput={write}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  still: { pointerEvents: 'none' },
  header: {
    minHeight: navBarHeightDefaultAndroid,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.xs,
    zIndex: 1,
  },
  title: { flex: 1, marginStart: space.sm },
  ground: { flex: 1, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
});
