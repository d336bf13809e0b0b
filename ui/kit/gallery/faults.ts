/**
 * Finds texts that are too faint and controls that are nameless or too small, and returns a
 * sentence for each, so an empty array means none were found. `faults` walks the text nodes and
 * gets a ratio from `contrast`, which mixes the ancestors' backgrounds into one opaque ground and
 * lays the text's colour on it. Colours are tuples with channels from 0 to 255 and opacity from 0
 * to 1. Styles and sizes are read live, so the root must be in a document that is already laid
 * out.
 */
type Colour = [red: number, green: number, blue: number, opacity: number];
const colour = (css: string): Colour => {
  const [red = 0, green = 0, blue = 0, opacity = 1] = (css.match(/[\d.]+/g) ?? []).map(Number);
  return [red, green, blue, opacity];
};
/**
 * Black at half opacity over white gives 127.5 in each channel. The result is opaque, provided
 * `under` is.
 */
const over = ([r, g, b, a]: Colour, under: Colour): Colour => [
  r * a + under[0] * (1 - a),
  g * a + under[1] * (1 - a),
  b * a + under[2] * (1 - a),
  1,
];
/**
 * The element itself comes first and the root last; `contrast` relies on this order.
 */
const ancestors = (element: Element | null): Element[] =>
  element ? [element, ...ancestors(element.parentElement)] : [];
const luminance = (of: Colour) => {
  // Works on channels from 0 to 255: 3295 is about 255 x 12.92, the straight part of the WCAG
  // curve for dark values.
  const [red = 0, green = 0, blue = 0] = of
    .slice(0, 3)
    .map((value) => (value <= 10 ? value / 3295 : ((value / 255 + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
};

function contrast(element: Element): number {
  const styles = ancestors(element).map((each) => getComputedStyle(each));
  // Goes from the right, so the root is laid on white first and the element's own background last.
  const ground = styles
    .map(({ backgroundColor }) => colour(backgroundColor))
    .reduceRight((under, layer) => over(layer, under), [255, 255, 255, 1]);
  const ink = over(colour(styles[0]!.color), ground);
  const [dark = 0, light = 0] = [ink, ground].map(luminance).sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

const pressed = '[role=button], [role=switch], [role=tab], [role=radio]';
/** Disabled controls are pale on purpose. */
const isOff = (element: Element) => element.closest('[aria-disabled=true], :disabled') !== null;

/** Texts that are hard to read on their ground, and controls without a name or too small for a finger. */
export function faults(root: Element): string[] {
  const found: string[] = [];
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const element = node.parentElement!;
    if (isOff(element) || getComputedStyle(element).opacity === '0') continue;
    const reached = contrast(element);
    if (reached < 4.5) found.push(`"${node.nodeValue}" has a contrast of ${reached.toFixed(2)}`);
  }
  for (const element of root.querySelectorAll(pressed)) {
    if (element.closest('[aria-hidden=true]')) continue;
    const { width, height } = element.getBoundingClientRect();
    // `||` also passes over an empty label, on to the text and then to a labelled element inside,
    // such as an icon.
    const name = element.getAttribute('aria-label') || element.textContent || '';
    const label = name || element.querySelector('[aria-label]')?.getAttribute('aria-label');
    if (!label) found.push(`a ${element.getAttribute('role')} has no name`);
    if (Math.min(width, height) < 43.9) found.push(`"${label}" is ${width} by ${height}`);
  }
  return found;
}
