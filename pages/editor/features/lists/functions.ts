/*
 * Connects the page's list functions to commands, which the editor runs under a name of their own.
 */
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { indent, outdent, toggleList } from './commands';

export const listsFunctions = (editor: Editor) =>
  ({
    indent: (from) => void editor.run(indent, 'indent', from),
    outdent: (from) => void editor.run(outdent, 'outdent', from),
    insertOrderedList: (from) => void editor.run(toggleList('ol'), 'insertorderedlist', from),
    insertUnorderedList: (from) => void editor.run(toggleList('ul'), 'insertunorderedlist', from),
    insertTodoList: (from) => void editor.run(toggleList('todolist'), 'inserttodolist', from),
    // With false, lines that have item boxes already stay as they are, while insertTodoList would
    // turn them back into plain lines.
    insertTodo: (from) => void editor.run(toggleList('todolist', false), 'inserttodo', from),
  }) satisfies Partial<PageFunctions>;
