/*
 * Builds the opening and closing tags of lists and their items; an item's check box follows right
 * after its opening tag.
 */
import { tags } from '../../core/markup';
import type { TagWriter, Writer } from '../../core/writer';

/** Other programs get a check box of an HTML form. */
export const writeTodo = ({ isHtml }: Writer, checked: boolean, rest = ''): string =>
  isHtml
    ? `<input type="checkbox"${checked ? ' checked=""' : ''}>`
    : `<qd-todo checked="${checked}"${rest}/>`;

export const listTags: TagWriter = (_, { attrs }) => tags(attrs.kind, attrs.style, attrs.rest);

export const itemTags: TagWriter = (writer, { attrs }) => {
  const [open, close] = tags('li', attrs.style, attrs.rest);
  // Null means no check box, while false writes an unchecked one.
  return [open + (attrs.checked === null ? '' : writeTodo(writer, attrs.checked, attrs.box)), close];
};
