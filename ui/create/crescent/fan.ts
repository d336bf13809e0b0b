const RADIUS = 118;
/** With more than five buttons, the labels need a larger radius. */
const WIDE_RADIUS = 128;
/** How far both ends of the fan are below the centre of the button, in degrees. */
const TILT = 7;

/** The centre of each button in the fan, relative to the button that opens it. The first is at the left. */
export function fanPlaces(count: number): { x: number; y: number }[] {
  const radius = count > 5 ? WIDE_RADIUS : RADIUS;
  const from = 180 - TILT;
  const step = count > 1 ? (from - TILT) / (count - 1) : 0;
  return Array.from({ length: count }, (_, i) => {
    const angle = ((count > 1 ? from - i * step : 90) * Math.PI) / 180;
    return { x: Math.round(radius * Math.cos(angle)), y: -Math.round(radius * Math.sin(angle)) };
  });
}
