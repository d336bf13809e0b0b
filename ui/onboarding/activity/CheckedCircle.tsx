/*
 * Draws a check mark inside a filled disc.
 */
import { CheckIcon, Disc } from '../../kit';

interface Props {
  checkColor: string;
  circleColor: string;
  borderColor?: string;
  size?: number;
}
/**
 * The border defaults to the circle's colour. The check stays at 10 whatever the size.
 */
export const CheckedCircle = ({ checkColor, circleColor, borderColor = circleColor, size = 18 }: Props) => (
  <Disc size={size} style={{ borderWidth: 1, borderColor, backgroundColor: circleColor }}>
    <CheckIcon size={10} color={checkColor} />
  </Disc>
);
