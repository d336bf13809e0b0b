/** Picks a random change to an account. */
import type { Dice } from './dice';
import type { Account, Change } from './model';

/**
 * So few names that things often get the same one, which brings clashes into the run.
 */
const LABELS = ['Work', 'Home', 'Plans', 'Ideas'];

/**
 * Only reads the account. `serial` goes into labels, texts, hashes and blob ids, so the caller
 * should pass a different one each time to keep them apart.
 */
export function drawChange(dice: Dice, account: Account, serial: number): Change {
  const from = (record: Record<string, unknown>) => {
    // Now and then something that doesn't exist.
    if (dice.chance(0.03)) return 'gone';
    // An empty record has nothing to pick, so this yields 'gone' as well. A change may thus be
    // drawn that can't succeed, such as renaming a tag when there are none.
    return dice.pick(Object.keys(record)) ?? 'gone';
  };
  const label = () => (dice.chance(0.5) ? dice.pick(LABELS)! : `Label ${serial}`);
  // The serial at the end keeps two texts different even if they have the same number of letters.
  const text = () => 'x'.repeat(1 + dice.below(9)) + serial;
  const stack = () => {
    // Notebooks without a stack add nothing. A stack is listed once for each of its notebooks, so
    // one with three of them has three entries to be picked by.
    const names = Object.values(account.notebooks).flatMap((each) => each.stack ?? []);
    return `Stack:${dice.pick(names) ?? 'gone'}`;
  };
  const note = () => from(account.notes);
  const notebook = () => from(account.notebooks);
  const tag = () => from(account.tags);
  // The weights are relative and needn't add up to a round number. The first row falls from 8 to 1
  // once there are six notes, which keeps the account small. Params are functions so that the dice
  // are rolled only for the row that is drawn.
  const draws: [weight: number, name: string, params: () => Record<string, unknown>][] = [
    [
      account.notes && Object.keys(account.notes).length < 6 ? 8 : 1,
      'noteCreate',
      () => ({
        noteContent: text(),
        label: label(),
        ...(dice.chance(0.7) && { container: notebook() }),
        ...(dice.chance(0.4) && { tags: [...new Set([tag(), tag()])].filter((id) => id !== 'gone') }),
      }),
    ],
    [4, 'noteSetLabel', () => ({ note: note(), label: label() })],
    [
      5,
      'noteSetContent',
      () => {
        // Drawn once and kept, because the hashes must be those of the same note. A second call of
        // `note()` could give another one.
        const id = note();
        const hashes = Object.values(account.attachments).flatMap((a) => (a.note === id ? [a.hash] : []));
        return {
          note: id,
          noteContent: text(),
          nextActiveAttachments: hashes.filter(() => dice.chance(0.6)),
        };
      },
    ],
    [3, 'noteDelete', () => ({ note: note() })],
    [3, 'noteRestore', () => ({ note: note() })],
    [1, 'noteExpunge', () => ({ note: note() })],
    [0.5, 'notesExpunge', () => ({ notes: [...new Set([note(), note()])] })],
    [3, 'noteMoveInternal', () => ({ note: note(), targetContainer: notebook() })],
    [1, 'noteSetReminder', () => ({ note: note(), reminderTime: 1000 + serial })],
    [1, 'noteClearReminder', () => ({ note: note() })],
    [
      2,
      'attachmentCreateInternal',
      () => ({
        noteID: note(),
        filename: 'a.png',
        mime: 'image/png',
        hash: `hash${serial}`,
        size: 1 + dice.below(50),
        stagedBlobID: `blob${serial}`,
      }),
    ],
    [2, 'notebookCreate', () => ({ label: label() })],
    [1, 'notebookRename', () => ({ notebook: notebook(), label: label() })],
    [1.5, 'notebookDelete', () => ({ notebook: notebook() })],
    [1, 'notebookSetAsDefault', () => ({ notebook: notebook() })],
    [2, 'stackCreate', () => ({ name: dice.pick(LABELS), notebook: notebook() })],
    [1, 'stackAddNotebook', () => ({ stack: stack(), notebook: notebook() })],
    [1, 'stackRemoveNotebook', () => ({ notebook: notebook() })],
    [0.7, 'stackDelete', () => ({ stack: stack() })],
    [1.5, 'stackRename', () => ({ stack: stack(), name: dice.pick(LABELS) })],
    [3, 'tagCreate', () => ({ name: dice.pick(LABELS), ...(dice.chance(0.5) && { note: note() }) })],
    [1, 'tagSetName', () => ({ tag: tag(), name: dice.pick(LABELS) })],
    [1.5, 'tagDelete', () => ({ tag: tag(), removeChildren: dice.chance(0.4) })],
    [3, 'tagAddNote', () => ({ tag: tag(), note: note() })],
    [1.5, 'tagRemoveNote', () => ({ tag: tag(), note: note() })],
    [2, 'tagAddChildTag', () => ({ parent: tag(), child: tag() })],
    [1, 'tagRemoveParent', () => ({ tag: tag() })],
    [0.5, 'savedSearchCreate', () => ({ label: label(), query: 'x' })],
    [0.5, 'savedSearchSetLabel', () => ({ search: from(account.searches), label: label() })],
    [0.4, 'savedSearchDelete', () => ({ search: from(account.searches) })],
    [
      2,
      'shortcutCreate',
      () => ({
        source: dice.pick([note, notebook, tag, stack, () => from(account.searches)])!(),
        weight: `5${serial}`,
      }),
    ],
    [0.7, 'shortcutRemove', () => ({ id: `Shortcut:${from(account.shortcuts)}` })],
  ];
  // A point on the line of all weights, from which each row takes its own until it falls below
  // zero. If it is 9, `noteCreate` with 8 leaves 1, and `noteSetLabel` with 4 brings it to -3 and
  // is drawn.
  let left = dice.next() * draws.reduce((sum, [weight]) => sum + weight, 0);
  for (const [weight, name, params] of draws) {
    left -= weight;
    if (left < 0) return { name, params: params() };
  }
  // Reached only if no row brought `left` below zero, as rounding may cause for a point at the
  // very end of the line.
  return { name: 'notebookCreate', params: { label: label() } };
}
