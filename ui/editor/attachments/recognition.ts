/*
 * Turns recognition XML, given as hexadecimal digits, into a plain object: digits to bytes, bytes
 * to text, text to nodes, and from these the root's attributes and a box with its words for each
 * child element. Sizes and positions stay strings, and nothing is kept between calls.
 */
import { fromHex } from '../../../core/hex';
import type { ResourceRecognition } from '../../../pages/editor/protocol';
import { decodeEntities, parseAttributes, parseQdml, type QdmlElement, type QdmlNode } from '../../../qdml';

const elementsOf = (nodes: readonly QdmlNode[]): QdmlElement[] =>
  nodes.filter((node): node is QdmlElement => node.kind === 'element');
function textOf(node: QdmlNode): string {
  if (node.kind === 'element') return node.children.map(textOf).join('');
  return node.kind === 'text' ? decodeEntities(node.raw) : '';
}
const attributesOf = ({ attributes }: QdmlElement): Record<string, string | undefined> =>
  Object.fromEntries(parseAttributes(attributes));

/** The words that the service found in a picture; `content` is their XML as hexadecimal digits. */
export function decodeRecognition(content: string): ResourceRecognition | undefined {
  // Nodes that aren't elements are dropped, so the first element counts as the root.
  const [root] = elementsOf(parseQdml(new TextDecoder().decode(fromHex(content))).children);
  if (!root) return undefined;
  const { lang, recoType: type, objID: hash, objHeight: height, objWidth: width } = attributesOf(root);
  const items = elementsOf(root.children).map((item) => {
    const { x = '', y = '', w = '', h = '' } = attributesOf(item);
    // A missing attribute becomes '', and empty words are left out: `<item x="5"/>` gives x '5', y
    // '' and no text.
    return { x, y, width: w, height: h, text: elementsOf(item.children).map(textOf).filter(Boolean) };
  });
  // A root attribute that is missing or empty leaves its key out altogether.
  return {
    ...(lang && { lang }),
    ...(type && { type }),
    ...(hash && { hash }),
    ...(height && { height }),
    ...(width && { width }),
    items,
  };
}
