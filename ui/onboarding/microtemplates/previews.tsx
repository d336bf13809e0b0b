/*
 * Draws small pictures of finished notes, one for each kind that can be chosen as a first note.
 * Page gives the frame and the title, and Head, Line and Check fill it with rows in the colours of
 * the theme. The headings use the same keys as the templates in bodies.ts, so a changed heading
 * shows up in both. The contents are written out here separately, though, so a new section in a
 * template has to be added to its picture by hand.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Path, Rect } from 'react-native-svg';
import { formatDateNumeric } from '../../data/dateTexts';
import { type TextKey, textsOf } from '../../i18n';
import { corners, fonts, HalcyonText, shadows, space, useTheme } from '../../kit';
import { DrawnCheckBox } from './DrawnCheckBox';

const text = textsOf('Microtemplates');
/**
 * The blank page borrows the placeholders of the real editor, so both show the same words.
 */
const editorText = textsOf('NoteEditor');
type Key = TextKey<'Microtemplates'>;

/** A note as a picture, with the words of an ordinary day in it. It isn't read aloud, and nothing in it can be pressed. */
function Page({ title, children }: { title: string; children: ReactNode }) {
  // The background is that of a popup and the border that of the formatting bar, so the page
  // follows the theme without colours of its own.
  const { popup, textColor, formattingBar } = useTheme();
  return (
    <View
      aria-hidden
      pointerEvents="none"
      style={[
        styles.page,
        { backgroundColor: popup.backgroundColor, borderColor: formattingBar.borderColor },
      ]}
    >
      <HalcyonText look="name" style={[fonts.main.semiBold, styles.title, { color: textColor }]}>
        {title}
      </HalcyonText>
      {children}
    </View>
  );
}
/**
 * Takes a key and translates it itself, as Check does. Line takes finished words.
 */
function Head({ name }: { name: Key }) {
  const { textColor } = useTheme();
  return (
    <HalcyonText look="body" style={[fonts.main.semiBold, styles.head, { color: textColor }]}>
      {text(name)}
    </HalcyonText>
  );
}
/**
 * Gets words and not a key because some lines are put together first, such as the numbered ones of
 * the agenda.
 */
function Line({ words }: { words: string }) {
  const { textColor } = useTheme();
  return (
    <HalcyonText look="body" style={{ color: textColor }}>
      {words}
    </HalcyonText>
  );
}
function Check({ words, isDone = false }: { words: Key; isDone?: boolean }) {
  // A finished task gets the quieter colour of subtitles, on top of the tick in its box.
  const { textColor, list } = useTheme();
  return (
    <View style={styles.check}>
      <DrawnCheckBox isDone={isDone} />
      <HalcyonText look="body" style={[styles.words, { color: isDone ? list.subtitleColor : textColor }]}>
        {text(words)}
      </HalcyonText>
    </View>
  );
}

/**
 * Shows three of the four sections of the real template; the one for someday is left out.
 */
export const ToDoPreview = () => (
  <Page title={text('todoNoteTitle')}>
    <Head name="toDoV2Today" />
    <Check words="exampleToday1" isDone />
    <Check words="exampleToday2" />
    <Check words="exampleToday3" />
    <Head name="toDoV2Tomorrow" />
    <Check words="exampleTomorrow" />
    <Head name="toDoV2ThisWeek" />
    <Check words="exampleThisWeek1" />
    <Check words="exampleThisWeek2" />
  </Page>
);

export function IdeaPreview() {
  // Needed for the colour of links alone. The link in the picture is ordinary text in that colour
  // and opens nothing.
  const { noteEditor } = useTheme();
  return (
    <Page title={text('exampleIdeaTitle')}>
      <Head name="ideaNoteListFirstHeader" />
      <Line words={text('exampleIdea')} />
      <Head name="ideaNoteListSecondHeader" />
      <ReadingCorner />
      <Head name="ideaNoteListFourthHeader" />
      <HalcyonText look="body" style={{ color: noteEditor.linkColor }}>
        {text('exampleIdeaLink')}
      </HalcyonText>
    </Page>
  );
}

/**
 * The date is read on each draw, whereas the title of the item in items.ts keeps the date on which
 * the items were created.
 */
export const MeetingPreview = () => (
  <Page title={text('meetingNoteListTitle', { DATE: formatDateNumeric(Date.now()) })}>
    <Head name="meetingNoteListFirstHeader" />
    <Check words="meetingNoteListSecondHeader" isDone />
    <Head name="meetingNoteListThirdHeader" />
    <Line words={text('exampleAttendees')} />
    <Head name="meetingNoteListFourthHeader" />
    {(['exampleAgenda1', 'exampleAgenda2', 'exampleAgenda3'] as const).map((key, index) => (
      <Line key={key} words={`${index + 1}. ${text(key)}`} />
    ))}
    <Head name="meetingNoteListSixthHeader" />
    <Check words="exampleAction1" />
    <Check words="exampleAction2" />
  </Page>
);

/**
 * Imitates an empty editor: a thin bar as the caret, then the placeholders for title and body. The
 * title of the page is empty because the placeholder needs the caret in front of it and a quieter
 * colour than Page gives its title.
 */
export function BlankPreview() {
  const { list, primaryColor } = useTheme();
  const quiet = { color: list.subtitleColor };
  return (
    <Page title="">
      <View style={styles.blank}>
        <View style={[styles.caret, { backgroundColor: primaryColor }]} />
        <HalcyonText look="name" style={[fonts.main.semiBold, quiet]}>
          {editorText('pageTitlePlaceholder')}
        </HalcyonText>
      </View>
      <HalcyonText look="body" style={quiet}>
        {editorText('pageBodyPlaceholder')}
      </HalcyonText>
    </Page>
  );
}

/** A drawing in the note: steps, a lamp and a cushion. */
const ReadingCorner = () => (
  <View style={styles.drawing}>
    <Svg width="100%" height="100%" viewBox="0 0 252 124" preserveAspectRatio="xMidYMid slice">
      <Rect width={252} height={124} fill="#F3E9DA" />
      <Path d="M0 104H252V124H0Z" fill="#D9C3A3" />
      <Path
        d="M252 20H224V41H196V62H168V83H140V104H252Z"
        fill="#BFDFCE"
        stroke="#0A6039"
        strokeWidth={2.5}
        strokeLinejoin="round"
      />
      <Path d="M46 20H66L76 44H36Z" fill="#EC8A24" />
      <Path d="M56 44V104M44 104H68" stroke="#0A6039" strokeWidth={3} strokeLinecap="round" />
      <Circle cx={56} cy={52} r={26} fill="#EC8A24" fillOpacity={0.16} />
      <Rect x={82} y={84} width={50} height={20} rx={9} fill="#0E7C4A" />
      <Path
        d="M90 78L106 82L122 78V66L106 70L90 66Z"
        fill="#FFFFFF"
        stroke="#0A6039"
        strokeWidth={2}
        strokeLinejoin="round"
      />
    </Svg>
  </View>
);

/**
 * The page is 300 wide but shrinks with a narrower parent, and its least height keeps the blank
 * note as tall as a short one. The words of a task take the rest of the row, so long ones wrap
 * beside the box. The drawing is as high as its viewBox, 124, and "slice" fills the whole width:
 * in a box 504 wide it is scaled by 2 to a height of 248, and 62 are cut off at the top and at the
 * bottom. Hiding the overflow also rounds its corners.
 */
const styles = StyleSheet.create({
  page: {
    width: 300,
    maxWidth: '100%',
    minHeight: 420,
    padding: space.xl,
    borderWidth: 1,
    borderRadius: corners.panel,
    ...shadows.middle,
  },
  title: { marginBottom: space.xs },
  head: { marginTop: space.md, marginBottom: space.xs },
  check: { flexDirection: 'row', gap: space.sm, paddingBottom: space.xs },
  words: { flex: 1 },
  blank: { flexDirection: 'row', alignItems: 'center', gap: space.xs, marginBottom: space.md },
  caret: { width: 2, height: 20 },
  drawing: { height: 124, overflow: 'hidden', borderRadius: corners.button },
});
