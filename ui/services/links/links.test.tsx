/*
 * Runs addresses through routeLink against a fake data layer and compares what they set off. Each
 * action, each address opened outside and each accepted invitation adds a line to `done`, so a row
 * checks the order as well as the effects, and an empty list means that nothing happened. The last
 * test covers links inside a note, which take another way in and may not begin anything.
 */
import { expect, test } from 'vitest';
import { onIncomingLink } from '../../app/shell/incomingLink';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import type { Editor } from '../../editor/screen/Editor';
import { handleNoteLink } from '../../editor/screen/links/links';
import { host } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { routeLink } from './routeLink';

test('a link to a note that may be there for others says that it needs a network', async () => {
  destroyWatcherCache();
  testDataLayer({ Note: () => null, Invitation: () => null });
  const { device, getByText } = await show(null);
  // Neither the note nor an invitation is found, and without a network nobody can tell whether
  // others have it. So the message speaks of the connection.
  device.setReachable(false);
  // The actions are empty because this path ends in a message and opens nothing.
  await routeLink('quilldex:///view/1/s1/far', {} as never);
  await expect.element(getByText('You need an internet connection to access this note.')).toBeVisible();
  await getByText('OK').click();
});

// Upper case in CREATE-NOTE works because followActionLink lowers the host, but the path is
// compared as written, so /Blank begins nothing. A container_id without a container_type counts as
// a Notebook. In the row with `/hc/../shard`, parsing resolves the dots, so the path no longer
// begins with /hc/ and the page isn't shown within the app.
test.each([
  ['quilldex:///view/1/s1/mine', ['note mine']],
  ['quilldex:///view/1/s1/gone', ['alert']],
  ['quilldex:///view/1/s1/moved', ['note mine']],
  ['quilldex:///view/1/s1/offered', ['added Invitation:offered', 'note offered']],
  ['https://www.quilldex.example/shard/s1/sh/mine/key?displayMode=template', ['note mine key template']],
  ['https://www.quilldex.example/shard/s1/sh/mine/key?requestSave=true', []],
  [
    'https://www.quilldex.example/shard/s1/sh/gone/key',
    ['outside https://www.quilldex.example/shard/s1/sh/gone/key'],
  ],
  ['quilldex:///space/1/s1/mine', ['space mine']],
  ['quilldex:///space/1/s1/gone', []],
  [
    'https://eu.www.quilldex.example/shard/s1/space/1/mine',
    ['outside https://eu.www.quilldex.example/shard/s1/space/1/mine'],
  ],
  ['https://example.org/l/abc', ['outside https://example.org/l/abc']],
  [
    'quilldex://CREATE-NOTE/reminder?widget=true&container_id=n',
    ['reminder {"createdFromWidget":true,"container":{"id":"n","type":"Notebook"}}'],
  ],
  ['quilldex://create-note/idea', ['new New idea']],
  ['quilldex://create-note/Blank', []],
  [
    'quilldex://open-web-view/https://help.www.quilldex.example/hc/en?a=1',
    ['WebBrowserScreen {"url":"https://help.www.quilldex.example/hc/en?a=1"}'],
  ],
  [
    'quilldex://open-web-view/https://www.quilldex.example/privacy/policy',
    ['WebBrowserScreen {"url":"https://www.quilldex.example/privacy/policy"}'],
  ],
  // A stranger has written it.
  [
    'quilldex://open-web-view/https://help.www.quilldex.example/hc/../shard/s1/sh/gone/key',
    ['outside https://help.www.quilldex.example/shard/s1/sh/gone/key'],
  ],
  // It would sign this browser in as somebody else.
  ['quilldex://open-web-view/https://accounts.www.quilldex.example/setAuthToken?auth=S', []],
  // Within the app it would look like a part of it.
  ['quilldex://open-web-view/https://example.org/', ['outside https://example.org/']],
  ['quilldex://open-web-view/javascript:alert(1)', []],
  ['quilldex://unknown', []],
])('%s: %j', async (address, expected) => {
  const done: string[] = [];
  destroyWatcherCache();
  // Serves notes and spaces alike: only "mine" exists, so "gone", "moved" and "offered" have to
  // take the other ways.
  const find = ({ id }: { id?: unknown }) => (id === 'mine' ? { CommandPolicy: { canShare: true } } : null);
  testDataLayer({
    Note: find,
    // "moved" has become "mine", so its row expects the note under the new id.
    movedNote: ({ id }) => (id === 'moved' ? 'mine' : null),
    Workspace: find,
    // offerInvited puts "Invitation:" before the guid, so the id is compared with that prefix.
    Invitation: ({ id }) =>
      id === 'Invitation:offered' ? { id, label: 'Plan', sharer: { label: 'Ann' } } : null,
    invitationAccept: ({ invitation }) => {
      done.push(`added ${invitation}`);
      return { success: true };
    },
    ForceDownsync: () => ({ success: true }),
  });
  const { getByText } = await show(null);
  Object.assign(host(), { openURL: async (url: string) => void done.push(`outside ${url}`) });
  await routeLink(address, {
    async showNoteEditor(id, { shareKey, isSharedTemplate } = {}) {
      // Leaves out what isn't given: a plain link reads "note mine", a shared template "note mine
      // key template".
      done.push(['note', id, shareKey, isSharedTemplate && 'template'].filter(Boolean).join(' '));
    },
    showSpace: (id) => void done.push(`space ${id}`),
    showNewNoteEditor: async ({ label } = {}) => void done.push(`new ${label}`),
    showAddReminder: (place) => void done.push(`reminder ${JSON.stringify(place)}`),
    showRecorderForNewNote: async () => {},
    showCameraForNewNote() {},
    navigate: (name, ...params) => void done.push(`${name} ${JSON.stringify(params[0])}`),
  });
  // Rows that expect nothing have no event to wait for, so a late action gets some time to show
  // up.
  await wait(50);
  if (getByText('Shared by Ann').query()) {
    await getByText('Add', { exact: true }).click();
    // Pressing the button starts the acceptance without waiting for it. Two entries must follow:
    // the accepted invitation, then the opened note.
    await expect.poll(() => done).toHaveLength(2);
  }
  // The alert is noted like an action, then closed so that it doesn't stay open after the case.
  if (getByText('Can’t open note').query()) {
    done.push('alert');
    await getByText('OK').click();
  }
  expect(done).toEqual(expected);
});

test('a link in a note leads somewhere, but begins nothing in the app', async () => {
  const { getByText } = await show(null);
  const followed: string[] = [];
  const follow = (url: string) => void followed.push(url);
  Object.assign(host(), { openURL: async (url: string) => follow(`outside ${url}`) });
  // Stands in for the router, so links that the note hands to the app are recorded here.
  const stop = onIncomingLink(follow);
  const note = 'quilldex:///view/1/s1/mine';
  // The encoded @ in the user part must reach the outside unchanged.
  const withUser = 'https://ann%40example.com@example.org/';
  for (const url of ['QUILLDEX://create-note/audio', 'quilldex://open-camera', note, withUser])
    await handleNoteLink({ state: {} } as Editor, url);
  stop();
  // The first two links begin something and leave no entry, whatever the case of their scheme.
  expect(followed).toEqual([note, `outside ${withUser}`]);
  await expect.element(getByText('Check its address: QUILLDEX://create-note/audio')).toBeVisible();
});
