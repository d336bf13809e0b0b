/** An account with as many notes as a devoted user gathers in years. */
import type { Service } from '../noteservice';
import { gardenBeds, lighthouse, riverCity } from '../noteservice/demo/pictures';
import { QDMLUtil } from '../qdml';

/**
 * `words` draws from these by index, so adding, removing or moving a word changes the generated
 * texts.
 */
const WORDS =
  'plan budget garden letter recipe travel meeting train invoice school kitchen report idea summer window paper river music doctor photo'.split(
    ' ',
  );
const YEAR = 365 * 86_400_000;

/** The same numbers in every run. */
function dice(seed: number): (below: number) => number {
  // Kept as a 32-bit integer between calls. Dividing by 2 ** 32 gives a fraction below 1, so
  // `dice(7)(10)` yields 0 to 9 and never 10.
  let state = seed;
  return (below) => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return Math.floor((((t ^ (t >>> 14)) >>> 0) / 4294967296) * below);
  };
}

/**
 * The first notebook is the big one, with about a tenth of the notes; the benchmarks rely on that
 * position.
 */
export interface BenchData {
  notebooks: string[];
  tags: string[];
  /** The newest first, as a first download brings them. */
  notes: {
    id: string;
    label: string;
    created: number;
    updated: number;
    notebook: string;
    tags: string[];
    snippet: string;
  }[];
}

export const benchUser = {
  email: 'bench@quilldex.example',
  password: 'many-notes-42',
  name: 'Bench',
  // An older account, since new people are shown tours, which would cover the lists.
  created: Date.UTC(2026, 0),
};

/** `isLively` adds what a list draws beside texts: pictures and reminders. */
export function fillAccount(service: Service, count: number, isLively = false): BenchData {
  const pictures = (isLively ? [gardenBeds, lighthouse, riverCity] : []).map((make) => {
    const data = make();
    return { data, mime: 'image/png', hash: service.files.write(data) };
  });
  // All draws share this one sequence. An extra call anywhere shifts every later one, and figures
  // from before and after no longer describe the same account.
  const roll = dice(7);
  const words = (n: number) => Array.from({ length: n }, () => WORDS[roll(WORDS.length)]!).join(' ');
  const library = service.library(service.accounts.create(benchUser).id);
  const data: BenchData = { notebooks: [], tags: [], notes: [] };
  library.commit(() => {
    // The count belongs to the draw for each note below, which picks 0 or 1 + `roll(198)`, so 198
    // at most.
    for (let i = 0; i < 199; i++) {
      // Every fourth notebook gets a stack, which makes five stacks (0, 4, 8, 12 and 16) of ten.
      const stack = i % 4 === 0 ? { stack: `Stack ${i % 20}` } : {};
      data.notebooks.push(library.createNotebook({ name: `${words(2)} ${i}`, ...stack }).guid!);
    }
    for (let i = 0; i < 500; i++) {
      // Parents come from the first 50 tags, which exist by then and have no parent themselves, so
      // the tree is two levels deep.
      const above = i > 50 && roll(2) ? { parentGuid: data.tags[roll(50)]! } : {};
      data.tags.push(library.createTag({ name: `${words(1)} ${i}`, ...above }).guid!);
    }
  });
  const first = Date.now() - 8 * YEAR;
  // With 50,000 notes a step is about 84 minutes. The `+ 1` keeps the last note's update in the
  // past.
  const step = Math.floor((8 * YEAR) / (count + 1));
  for (let from = 0; from < count; from += 1000)
    library.commit(() => {
      for (let i = from; i < Math.min(count, from + 1000); i++) {
        // A tenth of the notes lies in one notebook.
        const notebook = data.notebooks[roll(10) ? 1 + roll(198) : 0]!;
        const snippet = words(14);
        const time = first + i * step;
        // Without pictures the array is empty, and this is undefined for each note.
        const picture = i % 5 === 0 ? pictures[i % 3] : undefined;
        const media = picture ? QDMLUtil.qdmlMediaTag(picture.hash, picture.mime) : '';
        const reminder = isLively && i % 7 === 0 && { reminderOrder: time, reminderTime: time + YEAR };
        const note = library.createNote({
          seed: `note ${i}`,
          title: words(3 + roll(4)),
          content: `<qd-note><div>${snippet}</div><div>${words(30)}</div>${media}</qd-note>`,
          created: time,
          updated: time + roll(step),
          notebookGuid: notebook,
          tagGuids: [data.tags[roll(500)]!, data.tags[roll(500)]!],
          attributes: { source: 'mobile.android', author: 'Bench', ...reminder },
        });
        if (picture) library.addResource({ noteGuid: note.guid, attributes: {}, ...picture });
        data.notes.push({
          id: note.guid,
          label: note.title,
          created: note.created,
          updated: note.updated,
          notebook,
          tags: note.tagGuids,
          snippet,
        });
      }
    });
  // An update falls less than a step after its creation, so the notes were made in order of both
  // times, and reversing them puts the newest first by either.
  data.notes.reverse();
  return data;
}
