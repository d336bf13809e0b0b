/*
 * Joins what the features offer into what an editor and its host need. `createEditor` gives the
 * `Editor` three functions, for its plugins, its node views and the context of a selection, and
 * `pageFunctions` builds the host's functions around an editor that already exists. The features
 * are merged by spreading their objects, so if two of them use the same name, the later one
 * silently replaces the earlier one. A new feature takes effect only once its parts are entered in
 * the lists here.
 */
import type { NodeViewConstructor } from 'prosemirror-view';
import type { Query } from './core/queries';
import type { Notify } from './core/reports';
import { scrollWhileSelecting } from './core/scrollWhileSelecting';
import type { Selected } from './core/selected';
import { undoSteps } from './core/undoSteps';
import { Editor, type Features } from './editor';
import { attachmentContext } from './features/attachments/context';
import { attachmentsFunctions } from './features/attachments/functions';
import { attachmentQueries } from './features/attachments/queries';
import { Drawing, type MediaAttributes } from './features/attachments/Resources';
import { clipboardFunctions } from './features/clipboard/functions';
import { clipboardQueries } from './features/clipboard/queries';
import { codeContext } from './features/code/context';
import { codeFunctions } from './features/code/functions';
import { contactsFunctions } from './features/contacts/functions';
import { findFunctions } from './features/find/functions';
import { findPlugin } from './features/find/matches';
import { formatContext } from './features/format/context';
import { formatFunctions } from './features/format/functions';
import { formatQueries } from './features/format/queries';
import { headFunctions } from './features/head/functions';
import { linkContext } from './features/links/context';
import { linksFunctions } from './features/links/functions';
import { keepLinks } from './features/links/keepLinks';
import { richLinkView } from './features/links/richLinkView';
import { listContext } from './features/lists/context';
import { listsFunctions } from './features/lists/functions';
import { todoView } from './features/lists/todoView';
import { joinTouchingLists } from './features/lists/touching';
import { objectContext } from './features/objects/context';
import { objectsFunctions } from './features/objects/functions';
import { objectsInSelection } from './features/objects/inSelection';
import { LockedView } from './features/objects/lockedView';
import { questionFunctions } from './features/questions/functions';
import { captionView, tableView } from './features/tables/captionView';
import { tableContext } from './features/tables/context';
import { currentCell, tables } from './features/tables/editing';
import { tablesFunctions } from './features/tables/functions';
import { tableQueries } from './features/tables/queries';
import { taskContext } from './features/tasks/context';
import { tasksFunctions } from './features/tasks/functions';
import { orderOfTasks } from './features/tasks/order';
import { TaskView } from './features/tasks/TaskView';
import { templatesFunctions } from './features/templates/functions';
import { textFunctions } from './features/text/functions';
import { lineView } from './features/text/lineView';
import { textQueries } from './features/text/queries';
import { answerWithoutKeys, keys } from './features/typing/keys';
import { typeBehind } from './features/typing/typeBehind';
import { spareLine, writeBesideObjects } from './features/typing/writing';
import { coreFunctions } from './functions';
import type { ContextRecord, PageFunctions, QueryName } from './protocol';

/** All functions that the host can call. Each feature adds its own. */
export function pageFunctions(editor: Editor): PageFunctions {
  // Made once and used twice: the clipboard's queries are built on the same object whose functions
  // the host calls, so both work with whatever that object keeps.
  const clipboard = clipboardFunctions(editor);
  // The queries are built here once, not at each call. The record type makes the compiler complain
  // if a `QueryName` has no query.
  const queries: Record<QueryName, Query> = {
    ...formatQueries(editor),
    ...tableQueries(editor),
    ...textQueries(editor),
    ...attachmentQueries(editor),
    ...clipboardQueries(clipboard),
  };
  // The return type demands each function of `PageFunctions`, so a feature that is left out shows
  // up as a type error if no other entry supplies its functions. A name that occurs twice is not
  // reported.
  return {
    ...coreFunctions(editor),
    ...headFunctions(editor),
    ...textFunctions(editor),
    ...formatFunctions(editor),
    ...listsFunctions(editor),
    ...tablesFunctions(editor),
    ...codeFunctions(editor),
    ...attachmentsFunctions(editor),
    ...linksFunctions(editor),
    ...objectsFunctions(editor),
    ...contactsFunctions(editor),
    ...clipboard,
    ...findFunctions(editor),
    ...templatesFunctions(editor),
    ...tasksFunctions(editor),
    ...questionFunctions(editor),
    // The only way from the host to the queries above. A query always gets an object, even if the
    // host passes no argument, so it can read optional fields without a check.
    queryCommandValue: (name, argument = {}) => queries[name](argument),
  };
}

/** The first plugin that handles a key or a change wins. */
const pluginsOf: Features['pluginsOf'] = (isOn, told) => [
  answerWithoutKeys,
  writeBesideObjects,
  typeBehind(isOn),
  ...keys(isOn, told),
  undoSteps,
  tables(),
  currentCell,
  scrollWhileSelecting(),
  joinTouchingLists,
  keepLinks,
  spareLine,
  findPlugin,
  objectsInSelection,
  orderOfTasks,
];

/**
 * The keys are the names of node types in the schema. ProseMirror calls the constructor for each
 * node of that type that it draws; types without an entry are drawn as the schema says. A renamed
 * node type must therefore be renamed here, too.
 */
function nodeViewsOf(editor: Editor): Record<string, NodeViewConstructor> {
  // Read as soon as this function is called, so the editor must have its resources before it asks
  // for the node views.
  const { resources } = editor;
  // One constructor serves both the block and the inline form of a locked node.
  const locked: NodeViewConstructor = (node) => new LockedView(node, resources);
  return {
    media: (node) => new Drawing(resources, node.attrs as MediaAttributes),
    locked,
    locked_inline: locked,
    richlink: richLinkView(editor),
    paragraph: lineView,
    section: captionView,
    table: tableView,
    todo: todoView,
    // Like media and locked nodes, a task gets only its node and the resources. The view and the
    // position that ProseMirror also offers are not passed on.
    task: (node) => new TaskView(node, resources),
  };
}

/** What the bars show for the selection. */
function contextOf(selected: Selected): ContextRecord {
  // All parts are worked out from the same `selected`, so they describe one and the same state of
  // the note.
  const format = formatContext(selected);
  // Lists add only to `enabled` below, while code, objects and tasks add only to `context`. If one
  // of them is to tell more, the other half must be spread in there as well, or the bars never get
  // it.
  const list = listContext(selected);
  const table = tableContext(selected);
  const code = codeContext(selected);
  const attachment = attachmentContext(selected);
  const link = linkContext(selected);
  const object = objectContext(selected);
  const task = taskContext(selected);
  return {
    context: {
      ...format.context,
      ...table.context,
      ...code.context,
      ...attachment.context,
      ...link.context,
      ...object.context,
      ...task.context,
    },
    enabled: { ...format.enabled, ...list.enabled, ...table.enabled, ...attachment.enabled, ...link.enabled },
  };
}

/**
 * The three are passed as functions, not as results: `nodeViewsOf`, for example, needs the editor
 * itself, which doesn't exist until the constructor runs.
 */
export const createEditor = (root: HTMLElement, notify: Notify): Editor =>
  new Editor(root, notify, { pluginsOf, nodeViewsOf, contextOf });
