/*
 * Draws the larger illustrations from two parts: a line drawing chosen from a few shared shapes,
 * and an icon in a round badge over it. `scenes` pairs the two for each kind, and `picture` looks
 * the pair up once, picks the inks for light or dark, and returns a function that draws at the
 * width it is given. The drawings use fixed coordinates on a canvas of 200 by 140 which the SVG
 * scales, while the badge is an ordinary view laid over it and has to be scaled by hand.
 */
import type { ReactElement } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import Svg, { Circle, Ellipse, G, Path, Rect } from 'react-native-svg';
import { GrowingIcons } from '../environment';
import * as Icons from '../icons';

/** Draws itself as an element, and answers a plain call with its picture at the usual size. */
export interface PictureProps {
  /**
   * In points. The height follows from it at 140 to 200, so a width of 100 makes a picture 70
   * high.
   */
  width?: number;
  style?: StyleProp<ViewStyle>;
}
export type PictureSource = (props?: PictureProps) => ReactElement;

type Shape = 'sheet' | 'book' | 'pile' | 'frame' | 'bubbles' | 'device' | 'month';

/**
 * The keys become the type `Picture`, and `satisfies` checks each pair without widening it. A new
 * kind needs just a line here as long as it uses an existing shape.
 */
const scenes = {
  notes: ['sheet', Icons.EditIcon],
  notebooks: ['book', Icons.PlusIcon],
  stacks: ['pile', Icons.NotebookIcon],
  spaces: ['frame', Icons.PeopleIcon],
  tags: ['sheet', Icons.TagIcon],
  shortcuts: ['book', Icons.ShortcutIcon],
  trash: ['sheet', Icons.TrashIcon],
  search: ['pile', Icons.SearchIcon],
  reminders: ['sheet', Icons.ReminderIcon],
  tasks: ['sheet', Icons.CheckIcon],
  shared: ['sheet', Icons.PeopleIcon],
  chats: ['bubbles', Icons.SendIcon],
  webclips: ['frame', Icons.GlobeIcon],
  images: ['frame', Icons.ImageIcon],
  documents: ['pile', Icons.AttachmentIcon],
  audio: ['sheet', Icons.MicrophoneIcon],
  emails: ['frame', Icons.MailIcon],
  pinned: ['sheet', Icons.PinIcon],
  calendar: ['month', Icons.PlusIcon],
  home: ['frame', Icons.HomeIcon],
  devices: ['device', Icons.SyncIcon],
  welcome: ['pile', Icons.CheckIcon],
  permissions: ['device', Icons.ReminderIcon],
  business: ['frame', Icons.BusinessIcon],
  personal: ['device', Icons.PersonIcon],
  error: ['sheet', Icons.WarningIcon],
  offline: ['frame', Icons.OfflineIcon],
} as const satisfies Record<string, readonly [Shape, Icons.IconComponent]>;
export type Picture = keyof typeof scenes;

/**
 * Both sets need the same fields, as the drawings read them through `Ink`, which is the type of
 * the light one. `ground` also colours the border of the badge, so that the badge looks cut out of
 * the ellipse.
 */
const light = { ground: '#E9F4EE', paper: '#FFFFFF', ink: '#0A6039', soft: '#BFDFCE', badge: '#0E7C4A' };
const dark = { ground: '#22302A', paper: '#2F3B36', ink: '#8FCFB0', soft: '#4C6B5C', badge: '#249663' };
type Ink = typeof light;

/** Lines of writing, 11 points apart. */
const lines = (ink: Ink, x: number, y: number, widths: number[]) => (
  <Path
    d={widths.map((width, row) => `M${x + 2} ${y + 2 + row * 11}h${width - 4}`).join('')}
    stroke={ink.soft}
    strokeWidth={4}
    strokeLinecap="round"
  />
);

/**
 * A record over `Shape`, so a new shape without a drawing doesn't compile. Within a drawing the
 * order counts: what comes later covers what came before. The lower right, around (138, 100), ends
 * up under the badge.
 */
const shapes: Record<Shape, (ink: Ink) => ReactElement> = {
  // The sheet behind turns by 7 degrees around its own middle: 68 + 66 / 2 = 101 and 26 + 84 / 2 =
  // 68.
  sheet: (ink) => (
    <G>
      <Rect x={68} y={26} width={66} height={84} rx={6} fill={ink.soft} transform="rotate(7 101 68)" />
      <Rect x={62} y={24} width={68} height={86} rx={6} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      {lines(ink, 74, 42, [44, 36, 44, 26])}
    </G>
  ),
  book: (ink) => (
    <G>
      <Rect x={66} y={26} width={70} height={86} rx={6} fill={ink.soft} />
      <Rect x={58} y={22} width={72} height={86} rx={6} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      <Path d="M74 22V108" stroke={ink.ink} strokeWidth={2.5} />
      {lines(ink, 85, 44, [32, 22])}
    </G>
  ),
  // Drawn from the back to the front. The two front cards are filled with paper, not merely
  // outlined, so each hides the part of the card behind it.
  pile: (ink) => (
    <G>
      <Rect x={74} y={18} width={52} height={30} rx={5} fill={ink.soft} />
      <Rect x={64} y={30} width={72} height={40} rx={6} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      <Rect x={54} y={46} width={92} height={62} rx={6} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      {lines(ink, 68, 64, [64, 48, 32])}
    </G>
  ),
  frame: (ink) => (
    <G>
      <Rect
        x={48}
        y={30}
        width={104}
        height={76}
        rx={7}
        fill={ink.paper}
        stroke={ink.ink}
        strokeWidth={2.5}
      />
      <Path d="M48 47H152" stroke={ink.ink} strokeWidth={2.5} />
      <Circle cx={59} cy={38.5} r={2.5} fill={ink.ink} />
      <Circle cx={68} cy={38.5} r={2.5} fill={ink.soft} />
      {lines(ink, 62, 60, [76, 58, 40])}
    </G>
  ),
  // The front bubble and its tail are one path, so that the outline runs around both without a
  // seam. The tail is the step from (76, 94) to (62, 106) and back up.
  bubbles: (ink) => (
    <G>
      <Rect x={78} y={24} width={74} height={44} rx={12} fill={ink.soft} />
      <Path
        d="M60 46H116A12 12 0 0 1 128 58V82A12 12 0 0 1 116 94H76L62 106V94H60A12 12 0 0 1 48 82V58A12 12 0 0 1 60 46Z"
        fill={ink.paper}
        stroke={ink.ink}
        strokeWidth={2.5}
        strokeLinejoin="round"
      />
      {lines(ink, 64, 62, [48, 30])}
    </G>
  ),
  device: (ink) => (
    <G>
      <Rect x={54} y={28} width={92} height={64} rx={6} fill={ink.soft} />
      <Rect x={76} y={18} width={50} height={92} rx={9} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      <Path d="M95 100H107" stroke={ink.ink} strokeWidth={2.5} strokeLinecap="round" />
      {lines(ink, 87, 36, [28, 20, 28])}
    </G>
  ),
  // The days are dashes of three thick lines: 11 on and 7.33 off gives four in a length of 66,
  // starting near 67, 85.3, 103.7 and 122. The marked day is drawn over the second dash of the
  // middle row, hence its start at 85.3; if the dashes change, it has to move too.
  month: (ink) => (
    <G>
      <Rect x={55} y={30} width={90} height={80} rx={8} fill={ink.paper} stroke={ink.ink} strokeWidth={2.5} />
      <Path d="M55 50H145M76 22V37M124 22V37" stroke={ink.ink} strokeWidth={2.5} strokeLinecap="round" />
      <Path
        d={[63, 78, 93].map((y) => `M67 ${y}h66`).join('')}
        stroke={ink.soft}
        strokeWidth={8}
        strokeDasharray="11 7.33"
      />
      <Path d="M85.3 78h11" stroke={ink.badge} strokeWidth={8} />
    </G>
  ),
};

/** A picture of the family: paper on a soft ground, and a round badge that says what it is about. */
export function picture(kind: Picture, isDark: boolean): PictureSource {
  const [shape, Badge] = scenes[kind];
  const ink = isDark ? dark : light;
  // The empty default lets the function be called without props. No hook may be used in here,
  // because a plain call can happen outside a component's rendering.
  return ({ width = 200, style } = {}) => {
    // With a width of 100 the scale is 0.5: the picture is 70 high, and the badge is 20 wide at
    // left 59 and top 40. Positions outside the SVG need this factor; those inside get it from the
    // view box.
    const scale = width / 200;
    const badge = 40 * scale;
    return (
      <View style={[{ width, height: 140 * scale }, style]}>
        <Svg width={width} height={140 * scale} viewBox="0 0 200 140">
          <Ellipse cx={100} cy={76} rx={88} ry={56} fill={ink.ground} />
          <Circle cx={24} cy={28} r={4} fill={ink.soft} />
          <Circle cx={172} cy={20} r={6} fill={ink.soft} />
          <Path d="M30 104H40M35 99V109" stroke={ink.soft} strokeWidth={3} strokeLinecap="round" />
          {shapes[shape](ink)}
        </Svg>
        <View
          style={{
            position: 'absolute',
            left: 118 * scale,
            top: 80 * scale,
            width: badge,
            height: badge,
            borderRadius: badge / 2,
            borderWidth: 3 * scale,
            borderColor: ink.ground,
            backgroundColor: ink.badge,
            alignItems: 'center',
            justifyContent: 'center',
          }}
        >
          <GrowingIcons most={1}>
            <Badge size={20 * scale} color="#FFFFFF" />
          </GrowingIcons>
        </View>
      </View>
    );
  };
}
