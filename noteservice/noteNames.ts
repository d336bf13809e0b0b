import { QDRS_NOTE_TITLE_QUALITY_UNTITLED } from '../protocol/service';
import { nameByText } from '../qdml';
import type { NoteRecord } from './library';

/** What apps show in place of the title of a note that has none. */
export const nameOfNote = ({ title, content, attributes }: NoteRecord): string =>
  nameByText(title, attributes.noteTitleQuality === QDRS_NOTE_TITLE_QUALITY_UNTITLED, content);
