/*
 * Checks searching from the first letter to suggestions, results and saving. Most tests mount a
 * whole screen in a browser over testDataLayer, which maps query names to functions that compute
 * the answers; a variable those functions read is changed to imitate a change elsewhere, and push
 * then delivers it. What a screen does to navigation is read from the log that show returns.
 * Rendering and the delayed suggestions take time, so the screen tests poll for an outcome instead
 * of checking at once. Some tests call plain functions directly.
 */
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { applyTelemetryDestination } from '../../../core/telemetry';
import type { SearchExResultType } from '../../data/schemaEnums.generated';
import { testDataLayer } from '../../data/testDataLayer';
import { listen, show, wait } from '../../kit/testScreen';
import { Framed } from '../testFramed';
import { recordSearchEvent, SearchEventEnum } from './events';
import { withoutApplied } from './filters';
import { NoSearchResultsView } from './results/NoSearchResultsView';
import { SaveSearchCreation } from './saved/SaveSearchCreation';
import { SearchScreen } from './screen/SearchScreen';
import { selectSuggestion } from './suggestions/selectSuggestion';

/**
 * The exact match keeps "garden" from also finding "Clear garden".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const saved = { id: 's', label: 'Octopus', query: 'octopus' };

test('the name of a saved search that another device deletes leaves its results', async () => {
  // The fake reads this variable on each call, so assigning it later changes the next answer.
  let list = [saved];
  const results = [{ id: 'n', type: 'NOTE', label: 'Arms', score: 1 }];
  const { push } = testDataLayer({
    SavedSearchList: () => ({ list }),
    SavedSearch: () => saved,
    Note: () => null,
    SearchEx: () => ({ results: [{ type: 'NOTE', totalResultCount: 1, results }], meta: null, custom: null }),
  });
  // The parameters carry the saved search too, so its name can be shown before the list arrives.
  const params = { searchRequest: 'octopus', performSearch: true, savedSearch: saved };
  await show(<Framed Content={SearchScreen} />, { params });
  const name = page.getByRole('heading', { name: 'Octopus' });
  await expect.element(name).toBeVisible();
  // Only the name may go. The words come from searchRequest, so the one result has to stay.
  list = [];
  await push();
  await expect.element(name).not.toBeInTheDocument();
  await expect.element(page.getByText('1 RESULT')).toBeVisible();
});

test('a search begins with letters, is narrowed down by what they find, and shows notes', async () => {
  const asked: unknown[] = [];
  testDataLayer({
    SavedSearchList: () => ({ list: [saved] }),
    SavedSearch: () => saved,
    Note: () => null,
    SearchEx: ({ text, sort }) => {
      asked.push(text);
      // One fake answers two queries: a request with a sort is taken for the results and gets
      // notes, one without for the suggestions and gets tags.
      const type = sort ? 'NOTE' : 'TAG';
      // Only the exact text "gar" finds the tag. Once it is picked and the field cleared, nothing
      // more is suggested.
      const results = text === 'gar' ? [{ id: 'g', type, label: 'garden', score: 1 }] : [];
      return { results: [{ type, totalResultCount: results.length, results }], meta: null, custom: null };
    },
  });
  const { log } = await show(<Framed Content={SearchScreen} />, { params: { searchRequest: 'gar' } });
  await button('garden').click();
  await expect.element(button('Clear garden')).toBeVisible();
  expect(page.getByText('SAVED SEARCHES').query()).toBeNull();
  // Shows that the tag was written to the parameters as a filter, not searched for as a word.
  expect(log.some((line) => line.includes('"query":"tagGuid:g"'))).toBe(true);

  // Starts where the first half ended, now with results. The word "lantern" and the filter
  // "tagGuid:g" have to arrive as one text, with an asterisk after the word and none after the
  // filter.
  await show(<Framed Content={SearchScreen} />, {
    params: {
      searchRequest: 'lantern',
      performSearch: true,
      passedFilters: [{ label: 'garden', icon: 'tag', query: 'tagGuid:g' }],
    },
  });
  // The first screen is still there, and may ask for its own suggestions after this.
  await expect.poll(() => asked).toContain('lantern* tagGuid:g');
  await expect.element(page.getByText('No notes found')).toBeVisible();
});

/**
 * The id equals the label, so the tag and the notebook named "kitchen" share an id and differ only
 * in type and searchFilter.
 */
const suggestion = (type: SearchExResultType, label: string, searchFilter: string) => ({
  type,
  label,
  searchFilter,
  id: label,
  score: 1,
});

// The same tag is written once by id and once by name. Neither text equals the suggestion's own
// tagGuid:k, so comparing the strings as they are wouldn't be enough. The notebook of the same
// name has to survive both.
test.each(['tagGuid:"k"', 'tag:"kitchen"'])('what %s finds is suggested no more', (query) => {
  const results = [
    suggestion('TAG', 'kitchen', 'tagGuid:k'),
    suggestion('TAG', 'garden', 'tagGuid:g'),
    suggestion('NOTEBOOK', 'kitchen', 'nbGuid:k'),
  ];
  const data = { results: [{ type: 'TAG' as const, results }], meta: null };
  const left = withoutApplied(data, [{ label: 'kitchen', icon: 'tag', query }]);
  expect(left?.results[0]?.results.map(({ searchFilter }) => searchFilter)).toEqual([
    'tagGuid:g',
    'nbGuid:k',
  ]);
});

test('every note that was found can be reached', async () => {
  const found = Array.from({ length: 1040 }, (_, i) => ({ id: `${i}`, type: 'NOTE', label: `Note ${i}` }));
  testDataLayer({
    SavedSearchList: () => ({ list: [] }),
    Note: () => null,
    // Returns no more than was asked for but always reports 1040, so the last note appears only if
    // the list goes on to ask for more.
    SearchEx: ({ most }) => ({
      results: [{ type: 'NOTE', totalResultCount: found.length, results: found.slice(0, Number(most)) }],
      meta: null,
      custom: null,
    }),
  });
  await show(<Framed Content={SearchScreen} />, { params: { searchRequest: 'note', performSearch: true } });
  await expect.element(page.getByText('Note 1', { exact: true })).toBeVisible();
  const list = page.getByTestId('note-list').element();
  // Counting starts at 0, so this is the last of the 1040. The exact match above likewise keeps
  // "Note 1" from finding "Note 10".
  const last = page.getByText('Note 1039', { exact: true });
  await expect
    .poll(() => {
      // Scrolls on every poll, because the end moves further down as more notes are loaded.
      list.scrollTop = list.scrollHeight;
      return last.query();
    })
    .not.toBeNull();
});

test('a note without a title is offered by its first line', async () => {
  const results = [{ id: 'n', type: 'NOTE', label: 'Untitled', score: 1 }];
  testDataLayer({
    SavedSearchList: () => ({ list: [] }),
    // Of the snippet "Lemon cake · 4 eggs", only the part before the dot becomes the name.
    Note: () => ({ label: 'Untitled', isUntitled: true, snippet: 'Lemon cake · 4 eggs' }),
    SearchEx: () => ({ results: [{ type: 'NOTE', results }], meta: null, custom: null }),
  });
  await show(<Framed Content={SearchScreen} />);
  await expect.element(button('Lemon cake')).toBeVisible();
});

test('a note without a title is found under its first line, above the passage that has the words', async () => {
  const note = { label: 'Untitled', isUntitled: true, created: 1, updated: 1, shareCount: 1, tags: [] };
  testDataLayer({
    SavedSearchList: () => ({ list: [] }),
    // The note is asked for in two ways: with the searched words it answers with the matching
    // passage, without them with its beginning. The title has to come from the second and the line
    // below it from the first.
    Note: ({ searched }) => ({
      ...note,
      Attributes: { Reminder: {}, Share: {} },
      snippet: searched ? 'with 4 eggs' : 'Lemon cake · with 4 eggs',
    }),
    SearchEx: () => ({
      results: [
        { type: 'NOTE', totalResultCount: 1, results: [{ id: 'n', type: 'NOTE', label: 'Untitled' }] },
      ],
      meta: null,
      custom: null,
    }),
  });
  await show(<Framed Content={SearchScreen} />, { params: { searchRequest: 'eggs', performSearch: true } });
  await expect.element(page.getByText('Lemon cake', { exact: true })).toBeVisible();
  await expect.element(page.getByText('with 4 eggs')).toBeVisible();
});

test('a search that opens has the focus, and says so once', async () => {
  const events: object[] = [];
  // Set before the screen is mounted, since the focus event is recorded as soon as the field takes
  // the focus.
  applyTelemetryDestination({ recordEvent: (event) => events.push(event), recordMetric() {} });
  testDataLayer({
    SavedSearchList: () => ({ list: [] }),
    SearchEx: () => ({ results: [], meta: null, custom: null }),
  });
  await show(<Framed Content={SearchScreen} />);
  await expect.element(page.getByRole('searchbox').or(page.getByRole('textbox'))).toHaveFocus();
  await userEvent.keyboard('oc');
  // Two letters are typed but one typing event is expected, because only the edit of an empty
  // field records it. Comparing the whole list also catches a second focus event.
  await expect
    .poll(() => events.map((event) => (event as { action: string }).action))
    .toEqual(['focus-search-bar', 'type-search-query']);
});

test.each([
  ['plan', 'plane', true],
  ['plan', 'plan', false],
])('for "%s" the text "%s" is offered: %s', async (searchRequest, suggestion, isOffered) => {
  const pressed: string[] = [];
  await show(
    <NoSearchResultsView
      searchRequest={searchRequest}
      suggestion={suggestion}
      onPressSuggestion={(text) => pressed.push(text)}
    />,
  );
  await expect.element(page.getByText('No notes found')).toBeVisible();
  // The click waits for the offer, so the first case fails if it doesn't appear.
  if (isOffered) await page.getByText(/Did you mean/).click();
  expect(pressed).toEqual(isOffered ? ['plane'] : []);
});

test('what is picked leads there, or becomes a filter', () => {
  const done: unknown[] = [];
  const told: unknown[] = [];
  applyTelemetryDestination({
    recordEvent: (event) => told.push((event as Record<string, unknown>)['note-guid']),
    recordMetric() {},
  });
  // Each pick differs only in type and id; title and searchFilter stay the same. The fakes write
  // to one list, so the order of the outcomes is checked as well.
  const pick = (itemType: string, objectGuid: string) =>
    selectSuggestion(
      { itemType, objectGuid, title: 'T', score: 0, searchFilter: 'contains:table', listIndex: 1 } as never,
      async (id) => void done.push(['note', id]),
      {
        getParam: () => '',
        push: (name: string) => done.push(name),
        setParams: (params: unknown) => done.push(params),
      } as never,
      ({ label, query }) => done.push([label, query]),
      { searchSessionID: '', searchText: 'T' },
    );
  pick('note', 'n');
  pick('notebook', 'b');
  // The id holds words here, not a note. The title "T" is what gets searched.
  pick('recentSearch', 'private words');
  // Only the number at the end of the id goes into the filter: Profile:USR:12 becomes
  // creatorID:12.
  pick('author', 'Profile:USR:12');
  // The same id as the notebook above, but this type narrows the search with nbGuid:b instead of
  // opening the notebook.
  pick('notebookFilter', 'b');
  pick('contains', '');
  pick('none', '');
  // Seven picks leave six entries, as "none" does nothing. No await comes before this, so a pick
  // must have acted by the time it returns.
  expect(done).toEqual([
    ['note', 'n'],
    'NoteList',
    // The chosen filters stay.
    { searchRequest: 'T', performSearch: true, suggestedFilter: null, savedSearch: null },
    ['T', 'creatorID:12'],
    ['T', 'nbGuid:b'],
    ['Tables', 'contains:table'],
  ]);
  // For the recent search an empty string is reported, so the words "private words" don't reach
  // telemetry.
  expect(told.slice(0, 3)).toEqual(['n', 'b', '']);
});

test('a caller adds to an event, but doesn’t change what it is', () => {
  const events: object[] = [];
  applyTelemetryDestination({ recordEvent: (event) => events.push(event), recordMetric() {} });
  // The caller's category replaces the default and more is added, but its action "x" must lose to
  // "execute".
  recordSearchEvent(SearchEventEnum.ExecuteSavedSearch, { action: 'x', category: 'y', more: 'z' });
  // An unknown event has to be dropped: the expected list has one entry, and toMatchObject
  // compares the length of arrays.
  recordSearchEvent(99 as never);
  expect(events).toMatchObject([
    { category: 'y', action: 'execute', label: 'main-nav>shortcuts>saved-search', more: 'z' },
  ]);
});

// The first save creates the search, but showing it fails, so the screen stays open. Saving again
// has to rename the search with the id "new" instead of creating a second one.
test('a search is kept once, whatever comes after it', async () => {
  const written: string[] = [];
  testDataLayer({
    savedSearchCreate: ({ saveSearchLabel }) => {
      written.push(`create ${saveSearchLabel}`);
      return { result: 'new' };
    },
    savedSearchSetLabel: ({ newLabel }) => {
      written.push(`rename ${newLabel}`);
      return { result: true };
    },
  });
  let isReachable = false;
  const { log } = await show(<Framed Content={SaveSearchCreation} />, {
    params: {
      searchQuery: 'octopus',
      allSavedSearchLabels: new Set(['octopus']),
      addSavedSearchToShortcuts: (id: string) => written.push(`pin ${id}`),
      removeSavedSearchFromShortcuts: (id: string) => written.push(`unpin ${id}`),
      performSavedSearch: async () => {
        if (!isReachable) throw new Error('not now');
      },
    },
  });
  const field = page.getByRole('textbox');
  // Trimmed and in lower case this is "octopus", which is already taken, so saving is disabled.
  await field.fill(' Octopus ');
  await expect.element(page.getByText(/already have a saved search/)).toBeVisible();
  await expect.element(button('Save')).toHaveAttribute('aria-disabled', 'true');
  await field.fill('Arms ');
  await userEvent.keyboard('{Enter}');
  // The name is written without its trailing space. The switch is still off, hence the unpin.
  await expect.poll(() => written).toEqual(['create Arms', 'unpin new']);
  await expect.element(page.getByText('not now')).toBeVisible();
  // Leaving here would hide the error and the chance to try again.
  expect(log).not.toContain('pop');
  isReachable = true;
  await page.getByRole('switch').click();
  await field.fill('Eight arms');
  await button('Save').click();
  await expect.poll(() => log.includes('pop')).toBe(true);
  // The first two entries belong to the first save. The second adds a rename and, with the switch
  // now on, a pin.
  expect(written.slice(2)).toEqual(['rename Eight arms', 'pin new']);
});

// Each composition step replaces the unfinished text before it, and insertText commits the word. A
// field that wrote back an older value in between would disturb the composition and leave stray
// letters, so the final value has to be exactly "日本".
test('a word comes together in the field as Japanese and Chinese keyboards write it', async () => {
  testDataLayer({
    SavedSearchList: () => ({ list: [] }),
    SearchEx: () => ({ results: [], meta: null, custom: null }),
  });
  await show(<Framed Content={SearchScreen} />, { params: {} });
  const field = page.getByRole('textbox', { name: 'Search' });
  await field.click();
  const keyboard = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  for (const text of ['n', 'に', 'にほん']) {
    const end = text.length;
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
    // Gives the screen time to render between two steps, which is when it could interfere.
    await wait(20);
  }
  await keyboard.send('Input.insertText', { text: '日本' });
  await expect.element(field).toHaveValue('日本');
  await button('Clear').click();
  await expect.element(field).toHaveValue('');
});

test('who only hears a search is told once how many notes it has found, and nothing while typing', async () => {
  const { push } = testDataLayer({
    SavedSearchList: () => ({ list: [] }),
    Note: () => null,
    SearchEx: ({ text }) => {
      // Matches the beginning only, because the searched text may carry an asterisk after the
      // word.
      const results = String(text).startsWith('lantern')
        ? [{ id: 'n', type: 'NOTE', label: 'Lanterns' }]
        : [];
      return {
        results: [{ type: 'NOTE', totalResultCount: results.length, results }],
        meta: null,
        custom: null,
      };
    },
  });
  await show(<Framed Content={SearchScreen} />);
  const heard = listen();
  const field = page.getByRole('textbox', { name: 'Search' });
  const found: string[] = [];
  // The last two searches find equally many notes, so an announcement made only when the count
  // changes would miss "yak".
  for (const [words, count] of [
    ['lantern', '1 RESULT'],
    ['zebra', '0 RESULTS'],
    ['yak', '0 RESULTS'],
  ] as const) {
    await field.fill(words);
    await expect.element(button(words)).toBeVisible();
    // Typing has shown its suggestions by now, yet nothing may have been added to what was heard.
    expect(heard).toEqual(found);
    await userEvent.keyboard('{Enter}');
    found.push(count);
    await expect.poll(() => heard).toEqual(found);
    // Delivers the same results again, which must not be announced a second time; the next round
    // or the last check would notice.
    await push();
  }
  expect(heard).toEqual(found);
});
