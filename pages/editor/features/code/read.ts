import type { Node as PMNode } from 'prosemirror-model';
import { limitAccents } from '../../../../core/words';
import { decodeEntities, type QdmlElement, type QdmlNode } from '../../../../qdml';
import { attributesOf } from '../../core/markup';
import type { BlockReader, Reader } from '../../core/reader';
import { N, schema } from '../../schema';

/** Reads lines of plain text as code. Anything richer isn't read as code, since its markup would be lost. */
function readCode(reader: Reader, element: QdmlElement, marked: boolean): PMNode | null {
  if (element.name !== 'pre' && !marked) return null;
  const lines: string[] = [];
  let plain = true;
  const read = (nodes: readonly QdmlNode[], depth: number) => {
    const holdsBlocks = reader.foreign && nodes.some((node) => reader.isBlock(node));
    for (const node of nodes) {
      if (node.kind === 'text') {
        if (holdsBlocks && !node.raw.trim()) continue;
        const raw = element.name === 'pre' ? node.raw : node.raw.replace(/[ \t\r\n]+/g, ' ');
        const text = decodeEntities(raw).replaceAll('\xa0', ' ');
        if (raw.trim() || depth || element.name === 'pre') lines[lines.length - 1] += text;
      } else if (node.kind !== 'element') plain = false;
      else if (node.name === 'br') lines.push('');
      else if (node.name === 'div' && marked && depth === 0) {
        if (lines.length > 1 || lines[0]) lines.push('');
        else if (lines.length === 1 && node !== nodes.find((n) => n.kind === 'element')) lines.push('');
        const before = lines.length;
        read(node.children, 1);
        // Drop the line break that only keeps an empty line open.
        if (lines.length > before) lines.pop();
      } else if (/^(code|span)$/.test(node.name) && (reader.foreign || !node.attributes))
        read(node.children, depth);
      else if (reader.foreign && node.name !== 'qd-media') {
        // Other programs mark words, and number lines by a list or table.
        const isBlock = reader.isBlock(node);
        if (isBlock && lines.at(-1)) lines.push('');
        read(node.children, depth);
        if (isBlock && lines.at(-1)) lines.push('');
      } else plain = false;
    }
  };
  lines.push('');
  read(element.children, 0);
  if (!plain) return null;
  if (reader.foreign && lines.length > 1 && !lines.at(-1)) lines.pop();
  const all = lines.join('\n').replace(/\r\n?/g, '\n');
  // Other programs also end the last line with a line break, but no page shows an empty line there.
  const text = reader.foreign ? all.replace(/\n$/, '') : all;
  const attributes = { form: element.name === 'pre' ? 'pre' : 'qd', ...reader.keep(attributesOf(element)) };
  return N.code.create(attributes, text ? schema.text(limitAccents(text)) : undefined);
}

export const readCodeBlock: BlockReader = (reader, element, { style }) => {
  const code = readCode(
    reader,
    element,
    style.some(([key]) => key === '--qd-codeblock'),
  );
  return code && [code];
};
