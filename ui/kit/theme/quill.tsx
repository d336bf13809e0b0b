import { G, Path } from 'react-native-svg';

/** The feather of the app's mark, on a canvas of 512. */
export const quillFeather =
  'M356 112c-98 12-176 74-204 166-10 34-14 70-14 106l-10 28h34l8-30c78 4 136-18 168-62l-44-4 60-28c14-32 20-70 20-112l-42 12 38-36c-2-14-6-28-14-40z';
export const quillShaft = 'M172 372c22-84 72-150 146-202';

interface QuillProps {
  /** Where its nib is. */
  x: number;
  y: number;
  size: number;
  color: string;
  /** Of what lies behind it, for the outline and the shaft. */
  ground: string;
}
/** A quill within a picture. */
export const Quill = ({ x, y, size, color, ground }: QuillProps) => (
  <G transform={`translate(${x} ${y}) scale(${size / 296}) translate(-138 -408)`}>
    <Path d={quillFeather} stroke={ground} strokeWidth={(6 * 296) / size} strokeLinejoin="round" />
    <Path d={quillFeather} fill={color} />
    <Path d={quillShaft} stroke={ground} strokeWidth={13} strokeLinecap="round" />
  </G>
);
