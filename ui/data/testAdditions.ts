/*
 * Plays the data layer's part for additions in memory, around the answers a test gives. An
 * addition waits in `additions` until `finish` merges it into its note, or `additionEnd` or a
 * successful save naming its id drops it; its id then goes into `done`. What came through
 * `additionKeep` is also in `begun`, which makes `additionsTakeIn` pass over it. Files which that
 * sweep couldn't upload are gathered in `refusals`.
 */
import { type AddedFile, type Addition, type TakenFile, withAddition } from '../../protocol/additions';
import { connector } from './client';

type Answers = Record<string, (variables: Record<string, unknown>) => unknown>;
interface Note {
  content: { content: string | null; hash: string };
}
interface Attachment {
  mime: string;
  data: { hash: string };
}

/** The answers of `testDataLayer` with additions, which come into the notes that the others give. */
export function testAdditions(answers: Answers, additions: Map<string, Addition>): Answers {
  const done = new Set<string>();
  /** Those that are still being worked on. */
  const begun = new Set<string>();
  const refusals: object[] = [];
  const end = (id: string) => {
    additions.delete(id);
    done.add(id);
  };
  const take = async (parentID: string, file: AddedFile) => {
    if (file.path.startsWith('content://')) throw new Error('It went with the app');
    const { uploadedNodeID: id } = await connector.uploadFile({ ...file, parentID, parentType: 'Note' });
    const { mime, data } = (await answers.Attachment!({ id })) as Attachment;
    return { id, mime, hash: data.hash };
  };
  const finish = async (id: string) => {
    const addition = additions.get(id);
    if (!addition) return { note: null, attachments: [], refused: [], limit: null };
    const { note: place, files = [] } = addition;
    const note =
      typeof place === 'string'
        ? place
        : (
            (await answers.noteCreate!({ noteContent: '<qd-note></qd-note>', ...place })) as {
              result: string;
            }
          ).result;
    const taken: (TakenFile | null)[] = [];
    // A failed upload leaves null in its place, so `taken` stays in step with `files`: if the
    // second of three fails, `refused` is just `files[1]`.
    for (const file of files) taken.push(await take(note, file).catch(() => null));
    const { content, hash } = ((await answers.Note!({ id: note })) as Note).content;
    if (content === null) throw new Error('The text isn’t on the device');
    const noteContent = withAddition(content, addition, taken);
    // Both are one step; the state in between is never seen.
    Map.prototype.delete.call(additions, id);
    done.add(id);
    if (noteContent !== content)
      await answers.noteSetContent!({ note, noteID: note, noteContent, prevNoteHash: hash });
    const refused = files.filter((_, i) => !taken[i]);
    return { note, attachments: taken.flatMap((file) => file?.id ?? []), refused, limit: null };
  };
  /** They go with the text that brings them. */
  const ending =
    (root: string) =>
    ({ additions: taken = [], ...variables }: Record<string, unknown>) => {
      const endTaken = (result: unknown) => {
        for (const id of taken as string[]) end(id);
        return result;
      };
      const result = answers[root]?.(variables);
      // Nothing else may happen in between.
      return result instanceof Promise ? result.then(endTaken) : endTaken(result);
    };
  return {
    additionKeep({ id, addition }) {
      begun.add(String(id));
      // An id that is done isn't stored again, so a late keep can't bring its addition back;
      // `isDone` tells the caller.
      if (!done.has(String(id))) additions.set(String(id), addition as Addition);
      return { isDone: done.has(String(id)) };
    },
    additionFinish: ({ id }) => finish(String(id)),
    additionEnd({ id }) {
      end(String(id));
      return { success: true };
    },
    async additionsTakeIn({ note }) {
      for (const [id, { maker, note: place }] of additions) {
        // With `note` given, an addition whose place is an object for a new note is passed over
        // too, since only an equal id matches.
        if (begun.has(id) || (note && note !== place)) continue;
        const result = maker ? null : await finish(id).catch(() => null);
        if (result?.refused.length)
          refusals.push({ id, note: result.note, files: result.refused, limit: null });
      }
      return { waiting: additions.size };
    },
    UnfinishedAdditions: ({ maker }) =>
      [...additions].flatMap(([id, addition]) => (addition.maker === maker ? { id, addition } : [])),
    AdditionIsDone: ({ id }) => done.has(String(id)),
    RefusedFiles: () => [...refusals],
    ...answers,
    noteKeepDraft: ending('noteKeepDraft'),
    noteSetContent: ending('noteSetContent'),
    noteSetLabel: ending('noteSetLabel'),
  };
}
