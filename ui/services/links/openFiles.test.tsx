/*
 * Checks what the user gets to see after opening files, and that work cut off by the end of the
 * app is finished at the next start. The first test calls openFiles with a fake disk and fake
 * imports and records the opened notes and alerts. The second mounts the router with an addition
 * left over and waits until it is gone.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { StorageError } from '../../../core/errors';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { isFirstScreenShown } from '../../base/firstScreen';
import { noContact } from '../../capture/contact/ContactForm';
import { testDataLayer } from '../../data/testDataLayer';
import { host } from '../../kit';
import { show } from '../../kit/testScreen';
import { AuthenticatedAppRouter } from './AuthenticatedAppRouter';
import { openFiles } from './openFiles';

/**
 * Without titles it gives an export that holds no notes, which openFiles reports as a failure.
 */
const exported = (...titles: string[]) =>
  `<qd-export>${titles.map((title) => `<note><title>${title}</title></note>`).join('')}</qd-export>`;
/**
 * A lone % is not valid base64, so the attachment is lost while the note itself is still made.
 */
const withLostFile = exported('One').replace(
  '</note>',
  '<resource><data encoding="base64">%</data><mime>image/png</mime></resource></note>',
);

// Of several imported notes only the first is opened. If other files came along, the new note for
// them is shown instead, and a broken export doesn't stop the rest.
test.each([
  [{ 'plans.qdex': exported('One', 'Two') }, ['note One']],
  [{ 'plans.qdex': exported('One'), 'map.pdf': '' }, ['new note map.pdf with map.pdf']],
  [{ 'map.pdf': '', 'b.png': '' }, ['new note map.pdf with map.pdf, b.png']],
  [{ 'empty.qdex': exported() }, ['alert']],
  [{ 'lost.qdex': withLostFile }, ['note One', 'alert']],
  [{ 'broken.qdex': '<qd-export><note>' }, ['alert']],
  [{ 'plans.qdex': exported('One'), 'broken.qdex': '' }, ['note One', 'alert']],
  [{ 'broken.qdex': '', 'map.pdf': '' }, ['new note map.pdf with map.pdf', 'alert']],
  [{ 'full.qdex': exported('Too much') }, ['alert that says why']],
  [{ 'long.qdex': exported('Long') }, []],
])('opening %o with the app while a note is written leads to %o', async (texts, expected) => {
  const { getByText } = await show(null);
  // Only the long import takes long, however busy the machine is.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  testDataLayer({
    me: () => ({ defaultNotebook: { __typename: 'Notebook', id: 'b' } }),
    async noteImport({ label }) {
      if (label === 'Too much') throw new StorageError('full', 'SQLITE_FULL');
      // Moves the clock 1100 ms on, past the limit of 1000 ms. As isWriting answers true, the
      // imported note is then not opened.
      if (label === 'Long') vi.setSystemTime(Date.now() + 1100);
      return { noteID: label, attachmentHashes: [] };
    },
  });
  const { files: disk, resourceCache } = host();
  // Only exports are copied this way. The uri equals the file name, so it finds the text of the
  // row.
  resourceCache.moveFileToDirectory = async (uri) => {
    await disk.write(uri, (texts as Record<string, string>)[uri]!);
    return uri;
  };
  const done: string[] = [];
  const files = Object.keys(texts).map((name) => ({ name, uri: name, fileCopyUri: name, type: '', size: 1 }));
  await openFiles(files, {
    owner: 1,
    showNoteEditor: async (id) => void done.push(`note ${id}`),
    showNewNoteEditor: async ({ label, initialAttachment } = {}) => {
      const names = (initialAttachment!.attachment as typeof files).map(({ name }) => name);
      done.push(`new note ${label} with ${names.join(', ')}`);
    },
    isWriting: () => true,
  });
  const ok = getByText('OK', { exact: true });
  if (ok.query()) {
    // A full disk is the one failure here whose alert must also give the reason.
    done.push(getByText('Free up some space').query() ? 'alert that says why' : 'alert');
    await ok.click();
  }
  expect(done).toEqual(expected);
});

test('what was written about a business card when the app ended is a note after the next start', async () => {
  const url = 'cache/card';
  const written = {
    contact: { ...noContact, notes: 'knows a plumber' },
    image: { path: url, mime: 'image/jpeg' },
  };
  const pictures = [{ url, mime: 'image/jpeg', type: 3, originalUrl: url, dateTaken: 1, written }];
  // What the earlier run left behind. The entry has to disappear once its note is made.
  const left = new Map([['a', { note: '', maker: 'camera', work: { pictures } }]]);
  // push returns the new length, so the first note gets the id "1".
  const made: object[] = [];
  testDataLayer({ noteImport: (vars) => ({ noteID: String(made.push(vars)), attachmentHashes: [] }) }, left);
  const { redraw } = await show(null);
  await host().files.write(url, 'a card');
  // Set before the router is mounted, because it resumes nothing until the first screen is shown.
  isFirstScreenShown.set(true);
  await redraw(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <AuthenticatedAppRouter>{null}</AuthenticatedAppRouter>
    </NavigatorContext>,
  );
  await expect.poll(() => left.size).toBe(0);
  // The lengths must match too, so this also proves that the card became one note, not two.
  expect(made).toMatchObject([{ noteContent: expect.stringContaining('knows a plumber') }]);
});
