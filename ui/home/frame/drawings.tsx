/*
 * Draws three pictures as vectors, coloured to suit the theme. Each one asks useInk for its
 * palette while rendering, so it follows a change of theme. Shapes are painted in the order in
 * which they are written, later ones on top. All are hidden from screen readers, so whatever they
 * tell must also be said in text nearby.
 */
import { View } from 'react-native';
import Svg, { Circle, Ellipse, Path, Rect } from 'react-native-svg';
import { useTheme } from '../../kit';

/**
 * Both palettes need the same keys, since the drawings read them without knowing which one they
 * got.
 */
const light = { ground: '#E9F4EE', paper: '#FFFFFF', ink: '#0A6039', soft: '#BFDFCE', badge: '#0E7C4A' };
const dark = { ground: '#22302A', paper: '#2F3B36', ink: '#8FCFB0', soft: '#4C6B5C', badge: '#249663' };
/** The colours of drawings. */
export const useInk = () => (useTheme().name === 'Dark' ? dark : light);

/** A board that waits for its first widget. */
export function EmptyHome() {
  // Size and viewBox agree, so one unit is one point. The board spans 56 to 144 with half of its
  // 2.5 stroke inside, hence the header's fill runs from 57.5 to 142.5, just within the outline.
  // The badge's ring has the ground's colour, which sets it off from the board.
  const ink = useInk();
  return (
    <Svg width={200} height={140} viewBox="0 0 200 140" aria-hidden>
      <Ellipse cx={100} cy={76} rx={88} ry={56} fill={ink.ground} />
      <Circle cx={24} cy={28} r={4} fill={ink.soft} />
      <Circle cx={172} cy={20} r={6} fill={ink.soft} />
      <Path d="M30 104H40M35 99V109" stroke={ink.soft} strokeWidth={3} strokeLinecap="round" />
      <Rect x={56} y={20} width={88} height={92} rx={8} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      <Path
        d="M57.5 28a6.5 6.5 0 0 1 6.5-6.5h72a6.5 6.5 0 0 1 6.5 6.5v18h-85zM65 57a3 3 0 0 1 3-3h16a3 3 0 0 1 3 3v22a3 3 0 0 1-3 3H68a3 3 0 0 1-3-3zM91 57a3 3 0 0 1 3-3h16a3 3 0 0 1 3 3v22a3 3 0 0 1-3 3H94a3 3 0 0 1-3-3zM117 57a3 3 0 0 1 3-3h12a3 3 0 0 1 3 3v22a3 3 0 0 1-3 3h-12a3 3 0 0 1-3-3zM71 90h32a6 6 0 0 1 0 12H71a6 6 0 0 1 0-12z"
        fill={ink.soft}
      />
      <Circle cx={138} cy={100} r={20} fill={ink.badge} stroke={ink.ground} strokeWidth={3} />
      <Path d="M132.2 100h11.6M138 94.2v11.6" stroke="#FFFFFF" strokeWidth={1.75} strokeLinecap="round" />
    </Svg>
  );
}

/** Widgets in a row, with room for one more. */
export function WidgetsInARow() {
  // The three boxes end at the same height: 18 + 34 and 8 + 44 are both 52. The dashed one has its
  // middle at 125, 35, where the strokes of the plus cross; move them together.
  const ink = useInk();
  return (
    <Svg width={160} height={64} viewBox="0 0 160 64" aria-hidden>
      <Ellipse cx={80} cy={50} rx={78} ry={13} fill={ink.ground} />
      <Rect x={14} y={18} width={32} height={34} rx={5} fill={ink.soft} />
      <Rect x={52} y={8} width={46} height={44} rx={5} fill={ink.paper} stroke={ink.ink} strokeWidth={2.2} />
      <Path d="M60 18h20M60 27h30M60 36h24" stroke={ink.soft} strokeWidth={4} strokeLinecap="round" />
      <Rect
        x={105}
        y={18}
        width={40}
        height={34}
        rx={5}
        fill="none"
        stroke={ink.ink}
        strokeWidth={2}
        strokeDasharray="4 4"
      />
      <Path d="M125 28v14M118 35h14" stroke={ink.ink} strokeWidth={2.5} strokeLinecap="round" />
    </Svg>
  );
}

/** Stands in for the picture of a note that has none. */
export function WrittenPage() {
  // Fills its parent, which must therefore have a size. The sheet reaches down to 16 + 90 = 106,
  // beyond the viewBox's 95, so in a frame of these proportions it runs off the lower edge.
  const ink = useInk();
  return (
    <View style={{ flex: 1, backgroundColor: ink.ground }}>
      <Svg width="100%" height="100%" viewBox="0 0 142 95" aria-hidden>
        <Path d="M88 18h14a4 4 0 0 1 4 5l-10 80H84z" fill={ink.soft} />
        <Rect x={39} y={16} width={57} height={90} rx={4} fill={ink.paper} />
        <Path d="M48 27h24" stroke={ink.ink} strokeWidth={3.5} strokeLinecap="round" opacity={0.55} />
        <Path
          d="M48 39h38M48 49h32M48 59h38M48 69h35M48 79h38M48 89h28"
          stroke={ink.soft}
          strokeWidth={3.5}
          strokeLinecap="round"
        />
      </Svg>
    </View>
  );
}
