import { QDRS_NOTE_TITLE_QUALITY_UNTITLED } from '../../protocol/service';
import { nameByText, qdmlToSnippet, SNIPPET_LENGTH } from '../../qdml';
import type { NoteRecord } from '../library';

/** What apps show in place of the title of a note that has none. */
export const nameOfNote = ({ title, content, attributes }: NoteRecord): string =>
  nameByText(title, attributes.noteTitleQuality === QDRS_NOTE_TITLE_QUALITY_UNTITLED, content);

/** Reading a long text to its end for its first words would hold everybody up. */
export const snippetOf = ({ content }: NoteRecord, length = SNIPPET_LENGTH): string =>
  qdmlToSnippet(content.slice(0, 20_000), Math.min(SNIPPET_LENGTH, length));
