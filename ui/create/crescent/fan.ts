const RADIUS = 118;
/** With more than five, the labels need a longer bow. */
const WIDE_RADIUS = 128;
/** How far below the middle of the button the bow ends on both sides, in degrees. */
const TILT = 7;

/** The middle of each button of a fan, seen from the one in its centre; the first stands at the left. */
export function fanPlaces(count: number): { x: number; y: number }[] {
  const radius = count > 5 ? WIDE_RADIUS : RADIUS;
  const from = 180 - TILT;
  const step = count > 1 ? (from - TILT) / (count - 1) : 0;
  return Array.from({ length: count }, (_, i) => {
    const angle = ((count > 1 ? from - i * step : 90) * Math.PI) / 180;
    return { x: Math.round(radius * Math.cos(angle)), y: -Math.round(radius * Math.sin(angle)) };
  });
}
