/**
 * Turns the plain notation in which the demo notes are written into note markup: "## " headings, "- ", "1. " and "[ ] "
 * lists (two spaces deeper for an inner one), "| a | b |" tables with their heads in the first row, "```" code, "---",
 * "![file]" for an attachment, "( ) " and "(x) " for tasks, which may end in "@3 17:00" if they are due; within a line **bold**, *italic*, ==highlighted== and [text](address).
 */
import { escapeAttribute, escapeText, taskGroupBlock } from '../../qdml';
import type { DemoTime } from './account';

export interface Attached {
  hash: string;
  mime: string;
}

const inline = (text: string): string =>
  escapeText(text)
    .replace(
      /\[([^\]]+)\]\(([^)\s]+)\)/g,
      (_, label, address) => `<a href="${escapeAttribute(address)}">${label}</a>`,
    )
    .replace(/\*\*(.+?)\*\*/g, '<b>$1</b>')
    .replace(/(?<![\w*])\*(?!\s)(.+?)\*(?!\w)/g, '<i>$1</i>')
    .replace(/==(.+?)==/g, '<span style="--qd-highlight:yellow;background-color:#ffe98a;">$1</span>');

const ITEM = /^( *)(- |\d+\. |\[[ x]\] )(.*)$/;

/** Converts the lines of a list, including deeper ones. Returns the markup and how many lines it took. */
function list(lines: readonly string[], from: number, depth: number): [markup: string, next: number] {
  const kind = /^\d/.test(ITEM.exec(lines[from]!)![2]!) ? 'ol' : 'ul';
  let markup = `<${kind}>`;
  let at = from;
  while (at < lines.length) {
    const item = ITEM.exec(lines[at]!);
    if (!item || item[1]!.length < depth) break;
    const mark = item[2]!;
    const todo = mark.startsWith('[') ? `<qd-todo checked="${mark[1] === 'x'}"/>` : '';
    markup += `<li>${todo}<div>${inline(item[3]!)}</div>`;
    at++;
    const inner = ITEM.exec(lines[at] ?? '');
    if (inner && inner[1]!.length > depth) {
      const [below, next] = list(lines, at, inner[1]!.length);
      markup += below;
      at = next;
    }
    markup += '</li>';
  }
  return [`${markup}</${kind}>`, at];
}

const TASK = /^\(([ x])\) (.+?)(?: @(\d+) (\d\d:\d\d))?$/;
interface DemoTask {
  label: string;
  isDone: boolean;
  due?: DemoTime;
}
/** Replaces tasks by check boxes, for an app without tasks. */
export const withToDosForTasks = (text: string): string =>
  text.replace(new RegExp(TASK, 'gm'), (_, mark, label) => `[${mark}] ${label}`);
/** Reads the tasks of a text, which aren't part of its markup. */
export const tasksIn = (text: string): DemoTask[] =>
  text.split('\n').flatMap((line) => {
    const [, mark, label, days, time] = TASK.exec(line) ?? [];
    return label
      ? [{ label, isDone: mark === 'x', ...(time && { due: [Number(days), time] as const }) }]
      : [];
  });

export function toQdml(
  text: string,
  files: Readonly<Record<string, Attached>> = {},
  taskGroupID = '',
): string {
  const lines = text.trim().split('\n');
  let markup = '';
  for (let at = 0; at < lines.length; ) {
    const line = lines[at]!;
    if (ITEM.test(line)) {
      const [items, next] = list(lines, at, ITEM.exec(line)![1]!.length);
      markup += items;
      at = next;
    } else if (TASK.test(line)) {
      markup += taskGroupBlock(taskGroupID);
      while (TASK.test(lines[at] ?? '')) at++;
    } else if (line.startsWith('|')) {
      markup += '<table><tbody>';
      for (let row = 0; lines[at]?.startsWith('|'); row++, at++) {
        const cells = lines[at]!.slice(1, -1).split('|');
        const tag = row === 0 ? 'th' : 'td';
        markup += `<tr>${cells.map((cell) => `<${tag}><div>${inline(cell.trim()) || '<br/>'}</div></${tag}>`).join('')}</tr>`;
      }
      markup += '</tbody></table>';
    } else if (line === '```') {
      const end = lines.indexOf('```', at + 1);
      const code = lines.slice(at + 1, end).map((one) => {
        const shown = escapeText(one.replace(/^ +/, (blanks) => '\u00a0'.repeat(blanks.length)));
        return `<div>${shown || '<br/>'}</div>`;
      });
      const looks =
        'font-family:monospace;font-size:14px;background-color:rgb(245, 246, 247);border-radius:6px;padding:8px;';
      markup += `<div style="--qd-codeblock:true;${looks}">${code.join('')}</div>`;
      at = end + 1;
    } else {
      const heading = /^(#{1,3}) (.*)$/.exec(line);
      const file = /^!\[(.+)\]$/.exec(line);
      if (heading) markup += `<h${heading[1]!.length}>${inline(heading[2]!)}</h${heading[1]!.length}>`;
      else if (line === '---') markup += '<hr/>';
      else if (file) {
        const { hash, mime } = files[file[1]!]!;
        markup += `<div><qd-media hash="${hash}" type="${mime}"/></div>`;
      } else markup += `<div>${inline(line) || '<br/>'}</div>`;
      at++;
    }
  }
  return `<qd-note>${markup}</qd-note>`;
}
