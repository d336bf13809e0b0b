/*
 * Makes three families of small round pictures: signs, which are icons on a disc, goals, which are
 * drawn on a canvas of 64, and tokens, drawn on one of 20. `sign`, `goal` and `token` fix the name
 * or colours first and return a function that takes size and style later. That function merely
 * creates an element of `Sign`, `Goal` or `Token`. The hook that reads the icon scale therefore
 * runs when React renders the element, and the function itself may be called anywhere.
 */
import type { ReactElement } from 'react';
import { View } from 'react-native';
import Svg, { Circle, Path, Rect } from 'react-native-svg';
import { useIconScale } from '../environment';
import * as Icons from '../icons';
import type { PictureProps, PictureSource } from './pictures';
import { Quill } from './quill';

/** Small round pictures: for what people use the app, what their first note is, their goals, and tokens. */
const light = {
  ground: '#E9F4EE',
  paper: '#FFFFFF',
  ink: '#0A6039',
  soft: '#BFDFCE',
  main: '#0E7C4A',
  spark: '#EC8A24',
};
const dark = {
  ground: '#22302A',
  paper: '#2F3B36',
  ink: '#8FCFB0',
  soft: '#4C6B5C',
  main: '#249663',
  spark: '#F2A65A',
};
/**
 * The drawings in `goals` take this type, so `dark` has to keep every field that `light` has.
 */
type Ink = typeof light;

const signs = {
  work: Icons.WorkIcon,
  school: Icons.SchoolIcon,
  home: Icons.HomeIcon,
  meetingNote: Icons.PeopleIcon,
  plan: Icons.TimelineIcon,
  todo: Icons.TasksIcon,
  classNotes: Icons.ClassNotesIcon,
  research: Icons.ResearchIcon,
  timeManagement: Icons.HourglassIcon,
  writing: Icons.IdeaIcon,
  archiving: Icons.ArchiveIcon,
} as const;

interface SignProps extends PictureProps {
  name: keyof typeof signs;
  isDark: boolean;
}
function Sign({ name, isDark, width = 44, style }: SignProps) {
  // Capitalised because JSX takes a lower-case tag for a built-in element rather than a variable.
  const Icon = signs[name];
  const { ground, ink } = isDark ? dark : light;
  // The icon keeps its share of the disc, 24 of 44: on a disc of 22 it is 12.
  return (
    <Icons.Disc size={width} style={[{ backgroundColor: ground }, style]}>
      <Icon size={(width * 24) / 44} color={ink} />
    </Icons.Disc>
  );
}
/** An icon on a pale disc. */
export const sign =
  (name: keyof typeof signs, isDark: boolean): PictureSource =>
  (props) => <Sign name={name} isDark={isDark} {...props} />;

const goals = {
  // The nib of the quill rests at (31, 46), below the last line of writing. Paper as its ground
  // gives the feather an outline that parts it from the lines.
  noteTaker: (ink: Ink) => (
    <>
      <Rect x={15} y={13} width={30} height={39} rx={4} fill={ink.paper} stroke={ink.ink} strokeWidth={2} />
      <Path d="M21 22h18M21 29.5h13M21 37h9" stroke={ink.soft} strokeWidth={3} strokeLinecap="round" />
      <Quill x={31} y={46} size={29} color={ink.main} ground={ink.paper} />
    </>
  ),
  // The folder is drawn twice. The stroke in paper comes first and the fill then covers its inner
  // half, which leaves a rim one unit wide between the folder and the sheets behind it.
  organizer: (ink: Ink) => {
    const folder = 'M12 27h14l4 5h22v17a3 3 0 0 1-3 3H15a3 3 0 0 1-3-3z';
    return (
      <>
        <Rect x={18} y={12} width={28} height={20} rx={3} fill={ink.soft} />
        <Rect x={15} y={18} width={34} height={20} rx={3} fill={ink.paper} stroke={ink.ink} strokeWidth={2} />
        <Path d={folder} stroke={ink.paper} strokeWidth={2} />
        <Path d={folder} fill={ink.main} />
        <Path d="M19 44h13" stroke="#FFFFFF" strokeWidth={3} strokeLinecap="round" />
      </>
    );
  },
  // The star has its middle at (32, 27), the same as the round part of the bulb, and its points
  // reach 8.5 from there. Move both together.
  creative: (ink: Ink) => (
    <>
      <Path
        d="M32 12a15 15 0 0 0-8.5 27.4c1.5 1 2.5 2.6 2.5 4.3h12c0-1.7 1-3.3 2.5-4.3A15 15 0 0 0 32 12z"
        fill={ink.paper}
        stroke={ink.ink}
        strokeWidth={2}
        strokeLinejoin="round"
      />
      <Path d="M27 48h10M29.5 52h5" stroke={ink.ink} strokeWidth={2.6} strokeLinecap="round" />
      <Path d="M32 18.5q1.5 7 8.5 8.5q-7 1.5-8.5 8.5q-1.5-7-8.5-8.5q7-1.5 8.5-8.5z" fill={ink.spark} />
    </>
  ),
} satisfies Record<string, (ink: Ink) => ReactElement>;

interface GoalProps extends PictureProps {
  name: keyof typeof goals;
  isDark: boolean;
}
function Goal({ name, isDark, width = 64, style }: GoalProps) {
  const ink = isDark ? dark : light;
  // Only the outer size grows with the icon scale. The view box stays at 64, so the coordinates in
  // `goals` hold at any size.
  const side = width * useIconScale();
  return (
    <View style={style}>
      <Svg width={side} height={side} viewBox="0 0 64 64" fill="none">
        <Circle cx={32} cy={32} r={31} fill={ink.ground} />
        {goals[name](ink)}
      </Svg>
    </View>
  );
}
export const goal =
  (name: keyof typeof goals, isDark: boolean): PictureSource =>
  (props) => <Goal name={name} isDark={isDark} {...props} />;

/**
 * There is no `isDark` here: the caller gives both colours, and the table uses one token for both
 * themes.
 */
interface TokenProps extends PictureProps {
  color: string;
  edge: string;
}
/**
 * The rim reaches 9 + 0.75 = 9.75 from the middle and so just fits into the 10 there are; a wider
 * stroke would be cut off at the edges. The quill takes the coin's colour as its ground, so its
 * outline melts into the coin.
 */
function Token({ color, edge, width = 20, style }: TokenProps) {
  const side = width * useIconScale();
  return (
    <View style={style}>
      <Svg width={side} height={side} viewBox="0 0 20 20" fill="none">
        <Circle cx={10} cy={10} r={9} fill={color} stroke={edge} strokeWidth={1.5} />
        <Circle cx={10} cy={10} r={6.2} stroke="#FFFFFF" strokeOpacity={0.55} />
        <Quill x={7.4} y={13.6} size={8} color="#FFFFFF" ground={color} />
      </Svg>
    </View>
  );
}
/** A coin, collected for what the user has done. */
export const token =
  (color: string, edge: string): PictureSource =>
  (props) => <Token color={color} edge={edge} {...props} />;
