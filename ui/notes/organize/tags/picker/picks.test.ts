/*
 * Replays presses on a note's tags and checks the pills, the additions and the removals that come
 * of them.
 */
import { expect, test } from 'vitest';
import { checkTagsWithRemote, type Picks, selectTag, tagsToAdd, tagsToRemove, unselectTag } from './picks';

const tag = (id: string) => ({ id, label: id.toUpperCase() });
const labels = (ids: string) => new Map([...ids].map((id) => [id, id.toUpperCase()]));

// In the fifth row somebody else has added x: it gets a pill but isn't added again. In the last
// row b has gone meanwhile, so it loses its pill and needs no removal.
test.each([
  // carried at first, presses, carried now: pills, to add, to remove
  ['ab', '', 'ab', 'ab', '', ''],
  ['ab', 'cb', 'ab', 'ac', 'c', 'b'],
  ['ab', 'bb', 'ab', 'ab', '', ''],
  ['', 'cc', '', '', '', ''],
  ['a', 'c', 'ax', 'acx', 'c', ''],
  ['ab', 'c', 'a', 'ac', 'c', ''],
])(
  'a note with "%s", after presses of "%s" and with "%s" by now',
  (first, presses, now, pills, add, remove) => {
    const remoteTags = labels(first);
    let picks: Picks = { remoteTags, selectedTags: remoteTags };
    for (const id of presses)
      picks = picks.selectedTags.has(id) ? unselectTag(picks, id) : selectTag(picks, id, id.toUpperCase());
    // Sorted, so the order of the pills isn't checked here.
    const shown = [...checkTagsWithRemote(picks, [...now].map(tag)).keys()].sort().join('');
    expect([shown, tagsToAdd(picks).join(''), tagsToRemove(picks).join('')]).toEqual([pills, add, remove]);
  },
);
