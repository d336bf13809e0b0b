import {
  DEFAULT_NOTE_CONTENT,
  decodeEntities,
  escapeAttribute,
  escapeText,
  getAttribute,
  parseQdml,
  type QdmlNode,
  serializeQdml,
} from '../../../../qdml';
import { textsOf } from '../../../i18n';
import { attachChosen } from '../../attachments/chosenFiles';
import type { ResourceUploadInfo } from '../../attachments/NoteEditorResourceManager';
import type { NewNote } from '../../documents';
import type { NoteEditorManager } from '../../session/NoteEditorManager';
import type { NewNoteSteps } from './NewNoteSteps';

const text = textsOf('NoteEditor');

interface Left {
  manager: NoteEditorManager;
  newNote: NewNote;
  steps: NewNoteSteps | undefined;
  /** The id of the session that the page would have had. */
  session: string;
  /** Adds text that was typed before there was a page. */
  bringText: ((noteID: string) => Promise<void>) | undefined;
  earlyFiles: readonly ResourceUploadInfo[];
  /** Creates the note, or returns its id, if the page had begun with it. */
  make: (() => Promise<string>) | undefined;
}

/** These elements have no text, or only with something that a page keeps elsewhere. */
const mute = new Set('script style head title noscript svg img object embed iframe'.split(' '));
/** The text of a foreign page with its links. */
const wordsIn = (nodes: readonly QdmlNode[]): QdmlNode[] =>
  nodes.flatMap((node) => {
    if (node.kind === 'text') return { ...node, raw: escapeText(decodeEntities(node.raw)) };
    if (node.kind !== 'element') return [];
    if (mute.has(node.name)) return [];
    const children = wordsIn(node.children);
    if (node.name === 'html' || node.name === 'body') return children;
    const href = getAttribute(node.attributes, 'href');
    return { ...node, attributes: href ? ` href="${escapeAttribute(href)}"` : '', children };
  });

export const wordsOf = (html: string): string => serializeQdml(wordsIn(parseQdml(html).children));

const putFirst = (qdml: string, added: string): string =>
  qdml.replace(/<qd-note[^>]*>/, (root) => root + added);

/**
 * Saves a new note that was left before its page was ready, with everything that the user has given it. Returns the note's
 * id, or nothing if it was empty.
 */
export async function makeWithoutPage({
  manager,
  newNote,
  steps,
  session,
  bringText,
  earlyFiles,
  make,
}: Left): Promise<string | undefined> {
  const { html, files: chosen, hasReminder } = steps?.takeWithoutPage() ?? { html: '', files: [] };
  const files = [...chosen, ...earlyFiles];
  const added = wordsOf(html);
  const hasText = added || bringText || (!make && (newNote.noteContent || newNote.label));
  if (!hasText && !files.length && !hasReminder) return undefined;

  const { noteContent = DEFAULT_NOTE_CONTENT } = newNote;
  const create = () =>
    manager.createNote({
      ...newNote,
      noteContent: putFirst(noteContent, added),
      untitledNoteLabel: text('untitledNoteLabel'),
      session,
    });
  const noteID = await (make ?? create)();
  if (make && added) await manager.changeText(noteID, (qdml) => putFirst(qdml, added));
  try {
    await bringText?.(noteID);
  } finally {
    if (hasReminder) void steps?.remind(noteID);
    if (files.length) await attachChosen(manager, noteID, files);
  }
  return noteID;
}
