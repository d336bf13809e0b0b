/*
 * Draws a level's round seal as an SVG: a dotted edge, a disc of paper and a symbol in the middle.
 * The level id selects the symbol and, if the level was reached, the colours; otherwise grey inks
 * are taken by theme alone. A symbol is either an icon component, laid over the SVG and scaled, or
 * a number, for which a quill and dots are drawn inside the SVG. The whole is hidden from screen
 * readers, so the text beside it has to name the level.
 */
import { Brain, Compass, Library, Magnet, Shapes, Telescope } from 'lucide-react-native';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';
import {
  ArchiveIcon,
  GrowingIcons,
  IdeaIcon,
  icon,
  Quill,
  SearchIcon,
  TagIcon,
  useTheme,
} from '../../../kit';
import { LEVEL_IDS, type LevelColor, type LevelID, levelColors, levelData } from './levels';

/**
 * The side of the seal on screen. The drawing has its own 96 units, so one of them is 104 / 96,
 * about 1.08.
 */
const SIZE = 104;

/** A number means the quill, with that many dots below it. */
const symbols = {
  [LEVEL_IDS.ADVENTURER]: icon(Compass),
  [LEVEL_IDS.COLLECTOR]: ArchiveIcon,
  [LEVEL_IDS.TAGGER]: TagIcon,
  [LEVEL_IDS.INVENTOR]: IdeaIcon,
  [LEVEL_IDS.VISUAL_THINKER]: icon(Shapes),
  [LEVEL_IDS.LIBRARIAN]: icon(Library),
  [LEVEL_IDS.VISIONARY]: icon(Telescope),
  [LEVEL_IDS.MEMORY_MAGNET]: icon(Magnet),
  [LEVEL_IDS.DETECTIVE]: SearchIcon,
  [LEVEL_IDS.CREATIVE_BRAINS]: icon(Brain),
  [LEVEL_IDS.QUILL_NERD_1]: 1,
  [LEVEL_IDS.QUILL_NERD_2]: 2,
  [LEVEL_IDS.QUILL_NERD_3]: 3,
  [LEVEL_IDS.QUILL_NERD_4]: 4,
  [LEVEL_IDS.QUILL_NERD_5]: 5,
  [LEVEL_IDS.QUILL_NERD_6]: 6,
};

/**
 * `ring` fills the outer disc and its dots, `paper` the disc within and the ground of the quill,
 * `symbol` the icon or the quill with its dots.
 */
interface Inks {
  ring: string;
  symbol: string;
  paper: string;
}
/** The colour of the symbol on a seal that was reached. */
const symbolColors: Record<LevelColor, { Light: string; Dark: string }> = {
  green: { Light: '#0A6039', Dark: '#8FCFB0' },
  blue: { Light: '#02588A', Dark: '#8CCBEE' },
  yellow: { Light: '#56660C', Dark: '#D3E37F' },
  orange: { Light: '#94500A', Dark: '#F7BE85' },
  pink: { Light: '#8C2455', Dark: '#F3A9CB' },
};
/**
 * Chosen by the theme's name only, so levels of different colours look alike until they are
 * reached.
 */
const ahead: Record<'Light' | 'Dark', Inks> = {
  Light: { ring: '#E5E5E5', symbol: '#A6A6A6', paper: '#FFFFFF' },
  Dark: { ring: '#333333', symbol: '#737373', paper: '#1F1F1F' },
};

interface Props {
  level: LevelID;
  /** A seal that wasn't reached is grey. */
  isReached: boolean;
}
/** A level's seal, in the colours of the theme. */
export function LevelPicture({ level, isReached }: Props) {
  const { name } = useTheme();
  const color = levelData[level].themeColors;
  const inks: Inks = isReached
    ? {
        ring: levelColors[color],
        symbol: symbolColors[color][name],
        paper: name === 'Dark' ? '#242424' : '#FFFFFF',
      }
    : ahead[name];
  // The `typeof` checks below tell a count from a component, and each seal gets exactly one of the
  // two drawings.
  const Drawing = symbols[level];
  // The edge is a stroke of dashes without length, which the round caps turn into dots 14 wide.
  // The circumference is 2π × 40 ≈ 251.3, and 251.3 / 15.708 gives 16 of them without a seam; a
  // change of the radius needs another gap. The icon's scale is 104 × 34 / 96 / 24 ≈ 1.53, which
  // makes one of 24 fill 34 of the 96 units.
  return (
    <View aria-hidden style={{ width: SIZE, height: SIZE }}>
      <Svg width={SIZE} height={SIZE} viewBox="0 0 96 96" fill="none">
        <Circle
          cx={48}
          cy={48}
          r={40}
          fill={inks.ring}
          stroke={inks.ring}
          strokeWidth={14}
          strokeLinecap="round"
          // Sixteen dots along the edge.
          strokeDasharray="0 15.708"
        />
        <Circle cx={48} cy={48} r={32.5} fill={inks.paper} />
        <Circle cx={48} cy={48} r={37.5} stroke={inks.paper} strokeOpacity={0.5} strokeWidth={1.5} />
        {typeof Drawing === 'number' && <QuillWithDots count={Drawing} {...inks} />}
      </Svg>
      {typeof Drawing !== 'number' && (
        // Enlarged as a whole, so that its lines become as thick as the seal wants them.
        <View
          style={[StyleSheet.absoluteFill, styles.symbol, { transform: [{ scale: (SIZE * 34) / 96 / 24 }] }]}
        >
          <GrowingIcons most={1}>
            <Drawing color={inks.symbol} />
          </GrowingIcons>
        </View>
      )}
    </View>
  );
}

/**
 * The places lie evenly around 0: a count of 3 gives -1, 0, 1 and thus x = 41, 48, 55, while 2
 * gives -0.5 and 0.5, x = 44.5 and 51.5. Dots further out sit higher, at y = 70.5 in the middle
 * and 69.4 one step away, so the row bends along the seal's lower edge. The places differ from
 * each other and can serve as keys.
 */
const QuillWithDots = ({ count, symbol, paper }: Inks & { count: number }) => (
  <>
    <Quill x={38} y={63} size={36} color={symbol} ground={paper} />
    {Array.from({ length: count }, (_, at) => at - (count - 1) / 2).map((place) => (
      <Circle key={place} cx={48 + place * 7} cy={70.5 - Math.abs(place) * 1.1} r={2.2} fill={symbol} />
    ))}
  </>
);

const styles = StyleSheet.create({
  symbol: { alignItems: 'center', justifyContent: 'center' },
});
