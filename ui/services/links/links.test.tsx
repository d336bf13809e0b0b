import { expect, test } from 'vitest';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { host } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { routeLink } from './routeLink';

test.each([
  ['quilldex:///view/1/s1/mine', ['note mine']],
  ['quilldex:///view/1/s1/gone', ['alert']],
  ['https://www.quilldex.example/shard/s1/sh/mine/key?displayMode=template', ['note mine key template']],
  ['https://www.quilldex.example/shard/s1/sh/mine/key?requestSave=true', []],
  ['quilldex:///space/1/s1/mine', ['space mine']],
  ['quilldex:///space/1/s1/gone', []],
  ['https://example.org/l/abc', ['outside https://example.org/l/abc']],
])('%s: %j', async (address, expected) => {
  const done: string[] = [];
  destroyWatcherCache();
  const find = ({ id }: { id?: unknown }) => (id === 'mine' ? { CommandPolicy: { canShare: true } } : null);
  testDataLayer({ Note: find, Workspace: find });
  const { getByText } = await show(null);
  Object.assign(host(), { openURL: async (url: string) => void done.push(`outside ${url}`) });
  await routeLink(address, {
    async showNoteEditor(id, { shareKey, isSharedTemplate } = {}) {
      done.push(['note', id, shareKey, isSharedTemplate && 'template'].filter(Boolean).join(' '));
    },
    showSpace: (id) => void done.push(`space ${id}`),
  });
  await wait(50);
  if (getByText('Can’t open note').query()) {
    done.push('alert');
    await getByText('OK').click();
  }
  expect(done).toEqual(expected);
});
