import { escapeText } from '../../../../qdml';
import { type NodeWriter, wrap } from '../../core/markup';
import { visibleSpaces } from '../text/write';

const codeLooks =
  'font-family:monospace;font-size:14px;background-color:rgb(245, 246, 247);border-radius:6px;padding:8px;';

export const writeCode: NodeWriter = (_, node) => {
  const { form, style, rest } = node.attrs;
  if (form === 'pre') return wrap('pre', style, rest, escapeText(node.textContent));
  const lines = node.textContent
    .split('\n')
    .map((line) => `<div>${escapeText(visibleSpaces(line)) || '<br/>'}</div>`);
  return wrap('div', style || `--qd-codeblock:true;${codeLooks}`, rest, lines.join(''));
};
