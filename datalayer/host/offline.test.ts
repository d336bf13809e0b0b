/*
 * Checks which texts and files a device holds as notebooks are kept on it or taken off, and as
 * notes are written, moved or renamed. The tests share Ann's setup: her library on a test service,
 * and phone(), which signs in a device with helpers for choosing notebooks and looking at notes.
 * Usually a test changes the library or a second device, synchronizes, and polls with until, since
 * downloads go on in the background. Failing or altered answers of the service bring about the
 * moments that are hard to hit. The last two tests follow the pictures shown in lists.
 */
import { expect, onTestFinished, test } from 'vitest';
import { cachePath } from '../../host/browser/resourceCache';
import { joinBusiness } from '../../noteservice/accounts/business';
import { testService } from '../../noteservice/testClient';
import { fetchFile } from './fetchFile';
import { person, text, until } from './testClient';

/** Ann, who has two notebooks with a note each, and her phone. */
async function ann() {
  const running = await testService();
  onTestFinished(running.end);
  const { id, library, device: signIn } = person(running, { name: 'Ann' });
  joinBusiness(running.service.accounts, id, { id: 7, name: 'Harbour Works' });
  // The cast tells the compiler that there are exactly two guids, which the array from map doesn't
  // show.
  const [house, garden] = ['House', 'Garden'].map(
    (name) => library.createNotebook({ seed: name, name }).guid!,
  ) as [string, string];
  const write = (title: string, notebookGuid: string) =>
    library.createNote({ seed: title, title, notebookGuid, content: text(title) }).guid;
  const notes = { roof: write('Roof', house), rose: write('Rose', garden) };
  // Each call signs in another device for the same user, so two calls give two devices that meet
  // through the service.
  const phone = async () => {
    const device = await signIn();
    return {
      ...device,
      // Taking a notebook off also clears its data: keep(house, false) sends setOffline: false
      // with clearData: true.
      keep: (notebook: string, setOffline: boolean) =>
        device.run(
          `notebookToggleAvailableOffline(id: "${notebook}", setOffline: ${setOffline}, clearData: ${!setOffline}) { success }`,
        ),
      // Answers at once from the cached field. Only null counts as missing, so an empty text would
      // count as there.
      hasText: (note: string) =>
        device.assembled.accounts.current!.store.combined.readCached(
          null,
          { id: note, type: 'Note' },
          'content.content',
        ) !== null,
      // Asks through a query and takes files into account as well: a note whose photo is missing
      // has its text but isn't whole. The query rejects for a note that the device doesn't know
      // yet, and some tests rely on that.
      isWhole: async (note: string) =>
        (await device.read<{ contentDownloaded: boolean }>(`Note(id: "${note}") { contentDownloaded }`))
          .contentDownloaded,
    };
  };
  return { running, library, house, garden, write, notes, phone };
}

test('a notebook that is taken off the device leaves no texts there, and gets none after a restart', async () => {
  const { house, garden, notes, write, phone } = await ann();
  const device = await phone();
  const { roof, rose } = notes;
  await until('all texts are there', () => device.hasText(roof) && device.hasText(rose));

  // The garden is chosen before the house is taken off, so that at no time nothing is chosen.
  await device.keep(garden, true);
  await device.keep(house, false);
  expect([device.hasText(roof), device.hasText(rose)]).toEqual([false, true]);
  await device.restart();
  // One new note for each notebook, written after the restart, so the choice must have been stored
  // to have an effect.
  const [door, bed] = [write('Door', house), write('Bed', garden)];
  // Door was written before Bed. Once the text of Bed is there, Door has had its chance to come
  // too, and its absence below means something.
  await until('the new text has come', async () => {
    await device.sync();
    return device.hasText(bed);
  });
  expect([device.hasText(roof), device.hasText(door)]).toEqual([false, false]);
});

test('what isn’t chosen isn’t downloaded, though it was waiting already', async () => {
  const { running, garden, notes, phone } = await ann();
  let isSlow = true;
  // The function reads isSlow at every call, so setting the flag to false later is enough to let
  // the texts through. Until then the downloads that began at sign-in stay waiting.
  running.service.switches.chance = (method) =>
    isSlow && method === 'getNoteWithResultSpec' ? { status: 503 } : undefined;
  const device = await phone();
  await device.keep(garden, true);
  await device.run('notebooksKeepAllOffline(keepAll: false) { success }');
  isSlow = false;
  // Waiting for 100 percent matters for the note that must not come: checked earlier, its text
  // might merely be late.
  await until('nothing waits any more', async () => {
    const syncState = await device.read<{ contentFetchSyncProgressPercent: number }>(
      'SyncState { contentFetchSyncProgressPercent }',
    );
    return syncState.contentFetchSyncProgressPercent === 100;
  });
  expect([notes.roof, notes.rose].map(device.hasText)).toEqual([false, true]);
});

test('what comes into a notebook that is kept on the device is there, whole', async () => {
  const { library, house, garden, notes, phone } = await ann();
  const device = await phone();
  await until('all is there', () => device.isWhole(notes.roof));
  await device.keep(garden, true);
  await device.keep(house, false);
  // Makes sure that the text is really gone, or the wait after the move could succeed with the old
  // copy.
  expect(await device.isWhole(notes.roof)).toBe(false);
  // Moves the note from the notebook that was taken off into the one that is kept, as another
  // device would.
  library.updateNote({ guid: notes.roof, title: 'Roof', notebookGuid: garden });
  await device.sync();
  await until('the moved note is there', () => device.isWhole(notes.roof));
  expect(device.hasText(notes.roof)).toBe(true);
  // Its notes have no files, and still it is done at some time.
  await device.keep(house, true);
  // Off first, then on again: the first round clears Rose, so the wait below can't be satisfied by
  // the copy from before.
  for (const isKept of [false, true]) await device.keep(garden, isKept);
  await until('the notebook is there again', () => device.isWhole(notes.rose));
});

test('a note that is written here is whole from the beginning, also once it has arrived', async () => {
  const { library, garden, phone } = await ann();
  const device = await phone();
  await device.keep(garden, true);
  // Offline, so the note exists nowhere but here and can't owe its completeness to a download.
  device.host.setOnline(false);
  const note = await device.run(
    `noteCreate(label: "Bed", noteContent: "${text('Bed')}", container: "${garden}")`,
  );
  expect(await device.isWhole(note)).toBe(true);
  device.host.setOnline(true);
  // The first round sets the same words as at creation, the second really changes the text.
  for (const words of ['Bed', 'Bed and path']) {
    const content = text(words);
    await device.run(`noteSetContent(note: "${note}", noteContent: "${content}")`);
    await until('it has arrived', async () => {
      // Checked at every poll, so that a short gap between sending and arrival would be noticed
      // too.
      expect(await device.isWhole(note)).toBe(true);
      // Looks into the service's own table. The note isn't there before its creation has arrived,
      // hence the optional access.
      return library.table<{ content: string }>('note').get(note)?.content === content;
    });
    // Now the service's version comes back to the device, and it must not make the note count as
    // incomplete.
    await device.sync();
    expect(await device.isWhole(note)).toBe(true);
  }
});

test('a note that is written here keeps its text, though another device has renamed it before the answer comes', async () => {
  const { running, library, phone } = await ann();
  const device = await phone();
  // The text can't be downloaded.
  running.service.switches.chance = (method) =>
    method === 'getNoteWithResultSpec' ? { status: 503 } : undefined;
  // Runs when createNote has been answered, and renames the note on the service before the device
  // goes on. The note is found by its title, because the constant with its id isn't set until the
  // mutation below has returned.
  const hasHappened = device.onceAnswered(['createNote'], () => {
    const notes = [...library.table<{ guid: string; title: string }>('note').values()];
    library.updateNote({ guid: notes.find(({ title }) => title === 'Bed')!.guid, title: 'Beds' });
    return device.refresh();
  });
  const note = await device.run(`noteCreate(label: "Bed", noteContent: "${text('Bed')}")`);
  await device.sent();
  // Without this check the test would also pass if the renaming had never taken place.
  expect(hasHappened()).toBe(true);
  // Downloads of the text fail throughout, so what is there can only be the text that was written
  // here.
  expect(device.hasText(note)).toBe(true);
});

test('a photo that waits for its download comes, though somebody writes on in its note', async () => {
  const { running, library, garden, notes, phone } = await ann();
  const device = await phone();
  await until('all is there', () => device.isWhole(notes.rose));
  const data = new TextEncoder().encode('a picture');
  running.service.files.write(data);
  const { hash } = library.addResource({ noteGuid: notes.rose, data, mime: 'image/png', attributes: {} });
  const photo = `<qd-media type="image/png" hash="${hash}"/>`;
  // Two versions of the note with the same photo: the second comes while the photo may still be
  // waiting, and adds a line.
  for (const lines of [[photo], [photo, 'more']]) {
    library.updateNote({ guid: notes.rose, title: 'Rose', content: text(...lines) }, { activate: [hash] });
    await device.sync();
  }
  await device.keep(garden, true);
  const isPhoto = (file: Uint8Array) => new TextDecoder().decode(file) === 'a picture';
  // Searches all files of the device by content, so the test doesn't depend on the path under
  // which the photo is stored.
  await until('the photo is there', () => [...device.host.files.all.values()].some(isPhoto));
});

test('a photo comes though a stranger’s network answered in its place first', async () => {
  const { running, library, notes, phone } = await ann();
  const device = await phone();
  await until('all is there', () => device.isWhole(notes.rose));
  // Keeps the real function, which the replacement below still calls for every request.
  const { request } = device.host.http;
  let strangers = 0;
  device.host.http.request = async (asked) => {
    const answer = await request(asked);
    // Other requests return before the counter is touched. For the first photo request strangers++
    // yields 0, so the code goes on to the false page. From the second on it yields 1 or more, and
    // the real answer is returned.
    if (!asked.url.includes('/res/') || strangers++) return answer;
    // Status and headers stay those of the real answer, so nothing but the body gives the stranger
    // away.
    return { ...answer, body: new TextEncoder().encode('<html>Welcome to our hotel</html>') };
  };
  const data = new TextEncoder().encode('a picture');
  running.service.files.write(data);
  const { hash } = library.addResource({ noteGuid: notes.rose, data, mime: 'image/png', attributes: {} });
  const photo = `<qd-media type="image/png" hash="${hash}"/>`;
  library.updateNote({ guid: notes.rose, title: 'Rose', content: text(photo) }, { activate: [hash] });
  await device.sync();
  await until('the stranger has answered', () => strangers);
  // The page must not be taken for the photo, or the note would already count as whole.
  expect(await device.isWhole(notes.rose)).toBe(false);
  const isPhoto = (file: Uint8Array) => new TextDecoder().decode(file) === 'a picture';
  await until('the photo is there', async () => {
    // Going offline and online again at each poll prompts another try.
    for (const isOnline of [false, true]) device.host.setOnline(isOnline);
    await device.sync();
    return [...device.host.files.all.values()].some(isPhoto);
  });
});

test('“all notebooks” is everything again, also what lies beside the notebooks of a space', async () => {
  const { house, garden, phone } = await ann();
  const device = await phone();
  // A second device of the same user creates the space and its contents, so the first one learns
  // of them by synchronizing.
  const tablet = await phone();
  const space = await tablet.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  const boats = await tablet.run(`notebookCreate(label: "Boats", container: "${space}")`);
  const write = async (label: string) => {
    const id = await tablet.run(
      `noteCreate(label: "${label}", noteContent: "${text(label)}", container: "${space}")`,
    );
    await tablet.sync();
    await until('it has come', async () => {
      await device.sync();
      // Any answer, even false, ends the wait, and a rejection becomes null and polls again. So
      // this waits until the device knows the note, not until its text is there, which some
      // callers expect to be missing.
      return device.isWhole(id).then(
        () => id,
        () => null,
      );
    });
    return id;
  };
  await device.keep(garden, true);
  await device.keep(house, false);
  const fog = await write('Fog');
  // The space has no kept notebook yet, so the note beside its notebooks isn't downloaded.
  expect(device.hasText(fog)).toBe(false);
  // Nobody can choose these notes by themselves.
  await device.keep(boats, true);
  await until('it is kept with a notebook beside it', () => device.isWhole(fog));
  await device.keep(boats, false);
  // With the last kept notebook of the space the notes beside it go as well.
  expect(device.hasText(fog)).toBe(false);

  await device.run('notebooksKeepAllOffline { success }');
  await until('everything is kept', () => device.isWhole(fog));
  await device.restart();
  const rain = await write('Rain');
  // Choosing a single notebook while everything is kept must not keep Rain from coming.
  await device.keep(garden, true);
  await until('so is what comes after a restart', () => device.isWhole(rain));
});

test('a kept notebook that comes into a space brings the notes beside it to the device', async () => {
  const { house, phone } = await ann();
  const device = await phone();
  const tablet = await phone();
  // With one notebook taken off, the device no longer keeps everything, which the checks of Fog
  // depend on.
  await device.keep(house, false);
  const space = await tablet.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  const fog = await tablet.run(
    `noteCreate(label: "Fog", noteContent: "${text('Fog')}", container: "${space}")`,
  );
  // The tablet synchronizes first, so that its changes are on the service when the device asks. A
  // rejection counts as not done yet, because the device may not know the item at that time.
  const both = async (isDone: () => Promise<boolean>) =>
    until('it has come', async () => {
      for (const { sync } of [tablet, device]) await sync();
      return isDone().catch(() => false);
    });
  // Passes once the device knows the note and lacks its text. While the note is unknown, the query
  // rejects and the polling goes on.
  await both(async () => !(await device.isWhole(fog)));
  const own = await tablet.run('notebookCreate(label: "Boats")');
  // Choosing the notebook is itself repeated until it succeeds, since it has to reach the device
  // first.
  await both(async () => device.keep(own, true).then(() => true));
  // The kept notebook is still outside the space, so it has no effect on Fog.
  expect(device.hasText(fog)).toBe(false);
  await tablet.run(`notebookMoveToWorkspace(notebook: "${own}", workspace: "${space}")`);
  await both(() => device.isWhole(fog));
  expect(device.hasText(fog)).toBe(true);
});

test('a notebook stays marked when somebody changes it elsewhere', async () => {
  const { library, garden, phone } = await ann();
  const device = await phone();
  await device.keep(garden, true);
  library.updateNotebook({ guid: garden, name: 'Orchard' });
  await device.sync();
  // The new label proves that the change has arrived, so the mark has survived it and not just
  // preceded it.
  expect(await device.ask(`{ Notebook(id: "${garden}") { label markedForOffline } }`)).toEqual({
    Notebook: { label: 'Orchard', markedForOffline: true },
  });
});

test('lists show another picture once a note begins with another', async () => {
  const { running, library, notes, phone } = await ann();
  const { read, host, assembled, sync } = await phone();
  const showPicture = async (words: string) => {
    const data = new TextEncoder().encode(words);
    running.service.files.write(data);
    const { hash } = library.addResource({ noteGuid: notes.rose, data, mime: 'image/png', attributes: {} });
    // All former pictures of the note are switched off in the same update. The new hash is
    // filtered out below, so that it isn't activated and deactivated at once.
    const deactivate = library.note(notes.rose).resources.map((guid) => library.resource(guid).hash);
    const photo = `<qd-media type="image/png" hash="${hash}"/>`;
    library.updateNote(
      { guid: notes.rose, content: text(photo) },
      { activate: [hash], deactivate: deactivate.filter((old) => old !== hash) },
    );
    await sync();
    // Asked anew after each synchronization, because the address may differ from the one before.
    const { thumbnailUrl } = await read<{ thumbnailUrl: string }>(
      `Note(id: "${notes.rose}") { thumbnailUrl }`,
    );
    await fetchFile(host, assembled.engine, thumbnailUrl);
    // Reads the file from where the address is cached, so bytes left over from the first picture
    // would make the second check fail.
    return new TextDecoder().decode(host.files.all.get(cachePath(thumbnailUrl)));
  };
  expect(await showPicture('a rose')).toBe('a rose');
  expect(await showPicture('a rose with an arrow')).toBe('a rose with an arrow');
});

test('lists have the picture of a note without a network, if it is on the device', async () => {
  const { running, library, notes, phone } = await ann();
  // The photo is in the note before the phone signs in, so it comes with the first download.
  const data = new TextEncoder().encode('a picture');
  running.service.files.write(data);
  const { hash } = library.addResource({ noteGuid: notes.rose, data, mime: 'image/png', attributes: {} });
  const photo = `<qd-media type="image/png" hash="${hash}"/>`;
  library.updateNote({ guid: notes.rose, title: 'Rose', content: text(photo) }, { activate: [hash] });
  const { read, host, assembled, isWhole } = await phone();
  await until('all is there', () => isWhole(notes.rose));
  // From here on the picture has to come from what the device already holds.
  host.setOnline(false);
  const { thumbnailUrl } = await read<{ thumbnailUrl: string }>(`Note(id: "${notes.rose}") { thumbnailUrl }`);
  await fetchFile(host, assembled.engine, thumbnailUrl);
  expect(host.files.all.get(cachePath(thumbnailUrl))).toEqual(data);
});
