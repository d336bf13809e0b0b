/**
 * The markup that stands for a group of tasks in a note. Clients that know tasks draw them there, others show this notice.
 */
import { escapeAttribute } from './entities';
import { parseQdml, type QdmlNode } from './tree';

const ICON = `data:image/svg+xml;base64,${btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20" fill="none" stroke="#737373" stroke-width="1.5"><circle cx="10" cy="10" r="7"/><path d="M7 10l2 2 4-4"/></svg>',
)}`;
const BLOCK =
  '-webkit-user-modify:read-only; -moz-user-modify:read-only; user-modify:read-only; border:1px solid #e6e6e6; border-radius:3px; background-color:#fafafa; overflow:hidden; color:#737373;';
const HEADER = `background-image:url('${ICON}'); background-repeat:no-repeat; background-position:6px 6px; padding:6px 6px 6px 32px; font-weight:bold;`;
const NOTICE =
  "This block is a placeholder for a beta feature that isn't supported in the version of Quilldex you're using. Deleting or moving this block may cause unexpected behavior in newer versions of Quilldex.";

/** In the style of the block. */
export const TASK_GROUP_SIGN = '--qd-task-group';

export const taskGroupBlock = (taskGroupID: string): string =>
  `<div style="${TASK_GROUP_SIGN}:true; --qd-id:${escapeAttribute(taskGroupID)}; --qd-n:1; ${BLOCK}">` +
  `<div style="${HEADER}">Content not supported</div>` +
  `<div style="padding:2px 6px; margin:1em;">${NOTICE}</div></div>`;

const signs = /(--qd-task-group:\s*true;\s*--qd-id:\s*)([^;"\s]+)/g;
/** The groups that a note's text shows, by their ids. */
export const taskGroupsIn = (qdml: string): string[] => [
  ...new Set([...qdml.matchAll(signs)].map(([, , id]) => id!)),
];
export const renameTaskGroups = (qdml: string, ids: ReadonlyMap<string, string>): string =>
  qdml.replace(signs, (_, sign, id) => sign + (ids.get(id) ?? id));

/** Puts other markup in the place of each group. */
export function replaceTaskGroups(qdml: string, markupFor: (taskGroupID: string) => string): string {
  if (!qdml.includes(TASK_GROUP_SIGN)) return qdml;
  let written = '';
  let at = 0;
  const visit = (nodes: readonly QdmlNode[]) => {
    for (const node of nodes) {
      if (node.kind !== 'element') continue;
      const [id] = taskGroupsIn(node.attributes);
      if (id === undefined) {
        visit(node.children);
        continue;
      }
      written += qdml.slice(at, node.start) + markupFor(id);
      at = node.end;
    }
  };
  visit(parseQdml(qdml).children);
  return written + qdml.slice(at);
}
