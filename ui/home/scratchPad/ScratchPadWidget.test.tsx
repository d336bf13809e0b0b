/*
 * Tests the widget in a browser against a data layer with made-up answers, from typing in the
 * field to the notes that result. The main concern is text beyond the limit of 300 characters: it
 * must end up in a note exactly once per paste, whatever happens to the visible part. `open`
 * returns the stored text and the notes, so that tests can look at both sides.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { md5 } from '../../../core/md5';
import { FormDraftsProvider } from '../../data/formDrafts';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { ScratchPadWidget } from './ScratchPadWidget';

/**
 * 20 times 16 characters and 26 more make 346, so 300 fit in the pad and 46 are left over.
 */
const long = `${'Flour and salt. '.repeat(20)}And last of all the yeast.`;
const field = page.getByRole('textbox', { name: 'Scratch pad' });
const convert = page.getByRole('button', { name: 'Convert to note' });

/** The pad is empty, and its store takes as long for a new note as the test wants. */
async function open() {
  const notes: string[] = [];
  const stored = { content: '', hash: md5('') };
  const state = { makeNote: async () => {} };
  const { push } = testDataLayer({
    FormDrafts: () => [],
    formDraftKeep: () => ({ success: true }),
    Widget: () => ({ content: { ...stored, size: stored.content.length } }),
    widgetScratchPadSetContent({ scratchPadContent, content = scratchPadContent }) {
      Object.assign(stored, { content, hash: md5(String(content)) });
      return { success: true };
    },
    async noteCreate({ noteContent }) {
      await state.makeNote();
      // Tags are stripped so that the tests can compare plain words.
      notes.push(String(noteContent).replace(/<[^>]*>/g, ''));
      return { result: 'n' };
    },
  });
  await show(
    <FormDraftsProvider userID="">
      <ScratchPadWidget
        widgetData={{ id: 'w', widgetType: 'ScratchPad' } as never}
        title="Scratch pad"
        widgetIndex={1}
        hideDivider
      />
    </FormDraftsProvider>,
  );
  return { notes, stored, state, push };
}

test('what was pasted beyond the limit stays until it is in a note, also when the pad is emptied', async () => {
  const { notes, stored, push } = await open();
  await field.fill(long);
  await expect.element(field).toHaveValue(long.slice(0, 300));
  // Emptying the field by hand leaves the 46 characters beyond the limit, so the note made next
  // holds just those.
  await field.fill('');
  await convert.click();
  await expect.poll(() => notes).toEqual([long.slice(300)]);
  await expect.element(convert).not.toBeInTheDocument();

  await field.fill(long);
  // The pad ignores text from elsewhere while its own is unsaved, so the change by the other
  // device has to come after the save.
  await expect.poll(() => stored.content).toBe(long.slice(0, 300));
  await push();
  // Another device does it.
  Object.assign(stored, { content: '', hash: md5('') });
  await push();
  await expect.element(field).toHaveValue('');
  await convert.click();
  await expect.poll(() => notes).toEqual([long.slice(300), long.slice(300)]);
});

test('what is pasted while a note is made of the pad takes its place there', async () => {
  const { notes, state } = await open();
  await field.fill(long);
  let end = () => {};
  state.makeNote = () =>
    new Promise((done) => {
      end = done;
    });
  await convert.click();
  // The first 300 characters are unchanged, so the new words are added behind the 46 already
  // waiting. Once the note is made, those 46 are dropped and 'And candles' moves into the pad.
  await field.fill(`${long.slice(0, 300)}And candles`);
  end();
  await expect.element(field).toHaveValue('And candles');
  expect(notes).toEqual([long]);
});
