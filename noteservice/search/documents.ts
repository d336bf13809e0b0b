/** Prepares notes for searching. Each one is kept until it changes. */
import { contentsOf, foldWords } from '../../protocol/search';
import { TaskStatus } from '../../protocol/tasks';
import { ClientVantleTypes } from '../../protocol/vantle';
import { qdmlToPlainText } from '../../qdml';
import type { Library, NoteRecord } from '../library';
import { nameOfNote } from '../pages/noteNames';
import type { Service } from '../service';

export interface SearchDocument {
  /** What the note is called where it is listed. */
  name: string;
  /** The name in the form that searches compare. */
  title: string;
  /** The title and all visible text of the note. */
  text: string;
  contents: ReadonlySet<string>;
  mimes: readonly string[];
}
const documents = new WeakMap<NoteRecord, SearchDocument>();
const LONGEST_TEXT = 1024 * 1024;

export function documentOf(library: Library, note: NoteRecord): SearchDocument {
  let document = documents.get(note);
  if (!document) {
    const files = note.resources.map((guid) => library.resource(guid)).filter(({ active }) => active);
    const plainText = qdmlToPlainText(note.content, LONGEST_TEXT).slice(0, LONGEST_TEXT);
    const mimes = files.map(({ mime }) => mime);
    const names = files.map(({ attributes }) => attributes.fileName ?? '');
    const name = nameOfNote(note);
    document = {
      name,
      title: foldWords(name),
      text: foldWords([plainText, name, ...names].join('\n')),
      contents: contentsOf({ content: note.content, plainText, mimes, source: note.attributes.source }),
      mimes,
    };
    documents.set(note, document);
  }
  return document;
}

interface Task {
  label: string;
  isCompleted: boolean;
}
/** More than people can type. */
const LONGEST_LABEL = 1000;
/** Tasks are stored separately from their note's text. */
const tasksOf = ({ entities }: Service, { guid }: NoteRecord): Task[] =>
  entities.list({ note: guid }, ClientVantleTypes.EntityType.TASK).map(({ label, status }) => ({
    label: String(label ?? '').slice(0, LONGEST_LABEL),
    isCompleted: status === TaskStatus.completed,
  }));
/** What all tasks of the note say. Words that are searched together don't match across two of them. */
export const taskTextOf = (service: Service, note: NoteRecord): string =>
  tasksOf(service, note)
    .map(({ label }) => foldWords(label))
    .join('\n');
export function taskContentsOf(service: Service, note: NoteRecord): Set<string> {
  const tasks = tasksOf(service, note);
  return new Set(
    tasks.flatMap(({ isCompleted }) => ['task', isCompleted ? 'taskCompleted' : 'taskNotCompleted']),
  );
}
