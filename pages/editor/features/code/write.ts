/*
 * Writes a code block as one `pre` element if its form is `pre`, and otherwise as a `div` with an
 * inner `div` for each line.
 */
import { escapeText, visibleSpaces } from '../../../../qdml';
import { wrap } from '../../core/markup';
import type { NodeWriter } from '../../core/writer';

const codeLooks =
  'font-family:monospace;font-size:14px;background-color:rgb(245, 246, 247);border-radius:6px;padding:8px;';

export const writeCode: NodeWriter = ({ isHtml }, node) => {
  const { form, style, rest } = node.attrs;
  // HTML readers drop a line break at the start.
  const first = isHtml && node.textContent.startsWith('\n') ? '\n' : '';
  if (form === 'pre') return wrap('pre', style, rest, first + escapeText(node.textContent));
  // An empty line needs the `<br/>` to have a height: "a\n\nb" gives three inner elements.
  const lines = node.textContent
    .split('\n')
    .map((line) => `<div>${escapeText(visibleSpaces(line)) || '<br/>'}</div>`);
  return wrap('div', style || `--qd-codeblock:true;${codeLooks}`, rest, lines.join(''));
};
