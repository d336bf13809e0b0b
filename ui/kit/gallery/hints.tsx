/*
 * Draws five still scenes for the hint animations: a drawer, a list of results, a note, a search
 * field and a found note. Each is a `Frame` of fixed size, filled mostly with grey bars in place
 * of text and coloured from the current theme. `HintPictures` puts them all in one column, and
 * hints.mjs opens that page once per theme and photographs each frame by its id. Changing an id or
 * a size here therefore changes the files that script writes.
 */
import type { ReactNode } from 'react';
import { View, type ViewStyle } from 'react-native';
import {
  ArrowRightIcon,
  Colors,
  fonts,
  type IconComponent,
  MenuIcon,
  NotebookIcon,
  NoteIcon,
  ProfileImage,
  SearchIcon,
  SettingsIcon,
  ShortcutIcon,
  TagIcon,
  TrashIcon,
  useTheme,
} from '..';
import { HalcyonText as Text } from '../text';

// What the hint animations move about. `hints.mjs` turns each frame into a file of ../theme/hints.

function Frame({
  id,
  width,
  height,
  style,
  children,
}: {
  /**
   * Becomes the test id by which hints.mjs finds the frame, so rename it in both places.
   */
  id: string;
  /**
   * In points; the saved picture has three times as many pixels each way.
   */
  width: number;
  height: number;
  /**
   * Laid over the defaults, so a frame can bring its own background, as `Field` does.
   */
  style?: ViewStyle;
  children: ReactNode;
}) {
  const { bgPrimaryColor } = useTheme();
  return (
    <View testID={id} style={[{ width, height, backgroundColor: bgPrimaryColor, overflow: 'hidden' }, style]}>
      {children}
    </View>
  );
}

/**
 * A bar in place of a line of text. With its margins it takes 18 points of height, and a width in
 * percent is measured inside the padding of its parent.
 */
const Line = ({ width }: { width: number | `${number}%` }) => (
  <View
    style={{
      width,
      height: 8,
      borderRadius: 4,
      marginVertical: 5,
      backgroundColor: useTheme().loadingState.shimmerColorSecondary,
    }}
  />
);
/**
 * Three bars of 18, padding of 32 and a border of 1 make 87 points, so the five in `Results` take
 * 435.
 */
const NoteLines = () => {
  const { list } = useTheme();
  return (
    <View style={{ padding: 16, borderBottomWidth: 1, borderBottomColor: list.dividerColor }}>
      <Line width="55%" />
      <Line width="95%" />
      <Line width="70%" />
    </View>
  );
};
/**
 * Placed against the bottom of the frame that holds it, on top of the content. It takes no room in
 * the column, so whatever reaches the last 50 points is covered.
 */
const Toolbar = () => {
  const { mainToolbar, iconTintColor } = useTheme();
  return (
    <View
      style={{
        position: 'absolute',
        start: 0,
        end: 0,
        bottom: 0,
        height: 50,
        paddingHorizontal: 16,
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'space-between',
        borderTopWidth: 1,
        borderTopColor: mainToolbar.dividerColor,
        backgroundColor: mainToolbar.backgroundColor,
      }}
    >
      <MenuIcon color={iconTintColor} />
      <View style={{ width: 120, height: 40, borderRadius: 20, backgroundColor: Colors.QuilldexGreen }} />
      <SearchIcon color={iconTintColor} />
    </View>
  );
};

/**
 * Each number is the length of the bar beside the icon, but also the row's React key, so no two
 * may be equal. The row with 60 is the one `Drawer` paints as selected; if that number changes,
 * the test there must follow.
 */
const rows: [IconComponent, number][] = [
  [NoteIcon, 60],
  [ShortcutIcon, 90],
  [NotebookIcon, 104],
  [TagIcon, 48],
  [TrashIcon, 66],
];
function Drawer() {
  const { iconTintColor, collectionList } = useTheme();
  return (
    <Frame id="navigation" width={311} height={667}>
      <View style={{ flexDirection: 'row', alignItems: 'center', padding: 16, gap: 12 }}>
        <ProfileImage circleSize={36} style={{}} />
        <Line width={110} />
        <View style={{ flex: 1 }} />
        <SettingsIcon color={iconTintColor} />
      </View>
      {rows.map(([Icon, width]) => (
        <View
          key={width}
          style={{
            flexDirection: 'row',
            alignItems: 'center',
            gap: 16,
            height: 52,
            paddingHorizontal: 16,
            backgroundColor: width === 60 ? collectionList.selectedRowColor : undefined,
          }}
        >
          <Icon color={iconTintColor} />
          <Line width={width} />
          <View style={{ flex: 1 }} />
          <ArrowRightIcon size={18} color={iconTintColor} />
        </View>
      ))}
    </Frame>
  );
}

/**
 * Leaves 86 points empty at the top. The five notes then end at 521, clear of the toolbar, which
 * starts at 617.
 */
function Results() {
  return (
    <Frame id="results" width={375} height={667}>
      <View style={{ height: 86 }} />
      {[1, 2, 3, 4, 5].map((row) => (
        <NoteLines key={row} />
      ))}
      <Toolbar />
    </Frame>
  );
}

/**
 * Padding and border leave 177 of the 219 points for content. The longest row needs 166: a box of
 * 16, a gap of 10 and a bar of 140. The widths are keys too and must differ.
 */
function Note() {
  const { list, selectionColor } = useTheme();
  return (
    <Frame
      id="note"
      width={219}
      height={260}
      style={{ borderRadius: 12, borderWidth: 1, borderColor: list.dividerColor, padding: 20 }}
    >
      <Text style={[fonts.main.semiBold, { fontSize: 20 }]}>{'Packing list'}</Text>
      <Line width="90%" />
      {[120, 90, 140, 70].map((width) => (
        <View key={width} style={{ flexDirection: 'row', alignItems: 'center', gap: 10, height: 34 }}>
          <View
            style={{ width: 16, height: 16, borderRadius: 4, borderWidth: 2, borderColor: selectionColor }}
          />
          <Line width={width} />
        </View>
      ))}
    </Frame>
  );
}

/**
 * A radius of half the height rounds the ends fully. The word is real text, not a bar, and is the
 * start of the title shown in `Note` and `Found`.
 */
function Field() {
  const { searchInput } = useTheme();
  return (
    <Frame
      id="field"
      width={177}
      height={40}
      style={{
        borderRadius: 20,
        backgroundColor: searchInput.backgroundColor,
        justifyContent: 'center',
        paddingHorizontal: 14,
      }}
    >
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 10 }}>
        <SearchIcon size={18} color={searchInput.magnifyingGlassColor} />
        <Text style={{ color: searchInput.textColor }}>{'packing'}</Text>
      </View>
    </Frame>
  );
}
/**
 * Repeats the title and font weight of `Note` in a smaller size, 18 instead of 20, as a single row
 * of the results' width.
 */
const Found = () => (
  <Frame id="found" width={375} height={70} style={{ paddingHorizontal: 16, justifyContent: 'center' }}>
    <Text style={[fonts.main.semiBold, { fontSize: 18 }]}>{'Packing list'}</Text>
    <Line width="80%" />
  </Frame>
);

/**
 * All five stand on one page, so one load per theme is enough for hints.mjs. Their heights add up
 * to 1704 and the four gaps to 80; if they grow past 1900, raise the height of its viewport too.
 */
export const HintPictures = () => (
  <View style={{ gap: 20 }}>
    <Drawer />
    <Results />
    <Note />
    <Field />
    <Found />
  </View>
);
