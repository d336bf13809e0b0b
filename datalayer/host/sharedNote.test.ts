/*
 * Lets several people and devices write in one singly shared note while they come and go, and
 * checks where their words end up. The first test draws its steps from a seed and then looks for
 * each word in the shared note and in the notes of whoever wrote it. The second plays one fixed
 * conflict between two devices of a guest, and checks whether later words go into the copy that
 * came of it or into the original. Writers pass the hash of the text that they started from, so
 * that a conflict can be recognized.
 */
import { expect, onTestFinished, test } from 'vitest';
import { chanceOf } from '../../core/chance';
import { md5 } from '../../core/md5';
import type { NoteRecord } from '../../noteservice/library';
import { testService } from '../../noteservice/testClient';
import { TContactType } from '../../protocol/service';
import { person, signedInClient, text, until } from './testClient';

const STEPS = 40;
/** Set these variables to try other seeds. */
const first = Number(process.env.FIRST ?? 6);
/**
 * By default the seeds are 6 and 7. One is even and one is odd, so the run with the note limit
 * below and the run without it both take place.
 */
const count = Number(process.env.SEEDS ?? 2);

/** People on the move write in the same singly shared note, each going on from what their device shows. */
test.each(Array.from({ length: count }, (_, i) => first + i))(
  'three people write in one note, online and offline, and each finds all their words (%i)',
  async (seed) => {
    // The seed fixes who does what in which step. It doesn't fix how the calls of the devices
    // interleave, so a failing seed may need several runs.
    const chance = chanceOf(seed);
    const running = await testService();
    onTestFinished(() => running.end());
    const { accounts } = running.service;
    const names = ['Ann', 'Ben', 'Cora'];
    const ids = names.map(
      (name) => accounts.create({ email: `${name}@example.com`, password: 'secret1', name }).id,
    );
    const library = running.service.library(ids[0]!);
    const start = '<qd-note><div>Packing</div></qd-note>';
    const { guid } = library.createNote({ seed: 'x', title: 'List', content: start });
    const ann = await running.signIn('Ann@example.com');
    const recipientContacts = names
      .slice(1)
      .map((name) => ({ type: TContactType.EMAIL, id: `${name}@example.com` }));
    // The share gives the right to write, and the message below carries the note to the guests,
    // whose devices then wait for the invitation.
    await ann.note('createOrUpdateSharedNotes', {
      request: { noteGuid: guid, recipientContacts, privilege: 1 },
    });
    const attachments = [{ type: 1, title: 'List', guid }];
    await ann.message('createMessageThread', {
      spec: { message: { body: '<msg/>', attachments }, participants: recipientContacts },
    });
    const devices = await Promise.all(
      names.map((name) => signedInClient(running.url, `${name}@example.com`)),
    );
    onTestFinished(async () => {
      for (const { assembled } of devices) await assembled.close();
    });
    // Failures are swallowed because the callers either try again until something is there or go
    // on with what the device has.
    const sync = (device: (typeof devices)[number]) => device.refresh().catch(() => {});
    const read = async (device: (typeof devices)[number]) => {
      const { content } = await device.read<{ content: { content: string | null } }>(
        `Note(id: "${guid}") { content { content } }`,
      );
      return content.content;
    };
    for (const device of devices.slice(1)) {
      const invitation = await until('there is an invitation', async () => {
        await sync(device);
        return (await device.read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }')).list[0];
      });
      await device.run(`invitationAccept(invitation: "${invitation.id}")`);
      await until('the note is there', async () => {
        await sync(device);
        return read(device).catch(() => null);
      });
    }

    // In half of the seeds nobody has room for another note.
    const limits = { ...accounts.byID(ids[0]!)!.limits, userNoteCountMax: 1 };
    // The limit of 1 is set after the note has been shared and accepted, so it bears on the copies
    // that conflicts bring about and not on the preparations.
    if (seed % 2) for (const id of ids) accounts.update(id, { limits });

    const written = names.map(() => [] as string[]);
    for (let step = 0; step < STEPS; step++) {
      const who = chance.below(names.length);
      const device = devices[who]!;
      // One number chooses the step: below 0.15 the device goes offline, from there to 0.5 it
      // comes online and synchronizes, and from 0.5 on it writes.
      const what = chance.next();
      if (what < 0.15) device.host.setOnline(false);
      else if (what < 0.5) {
        device.host.setOnline(true);
        await device.assembled.accounts.current!.work.flush(1000);
        await sync(device);
      } else {
        const before = await read(device);
        // The device has heard of a newer text, and went offline before it had it.
        if (before === null) continue;
        // Name and step make the word unique, as in 'Ann7'. The search at the end includes the
        // brackets around it, so 'Ann1' isn't found within 'Ann12'.
        const word = `${names[who]}${step}`;
        written[who]!.push(word);
        const text = before.replace('</qd-note>', `<div>${word}</div></qd-note>`);
        const given = `noteContent: ${JSON.stringify(text)}, prevNoteHash: "${md5(before)}"`;
        await device.run(`noteSetContent(note: "${guid}", ${given})`);
      }
    }
    for (const device of devices) device.host.setOnline(true);
    for (let round = 0; round < 3; round++) for (const device of devices) await device.sent();
    // A word counts as kept if it is in the shared note or in a note of its writer that isn't
    // deleted. Finding it only in the library of somebody else doesn't help the writer and counts
    // as lost.
    const lost = written.flatMap((words, who) => {
      const notes = running.service.library(ids[who]!).table<NoteRecord>('note').values();
      const texts = [library.note(guid), ...notes]
        .filter(({ deleted }) => !deleted)
        .map(({ content }) => content);
      return words.filter((word) => !texts.some((text) => text.includes(`>${word}<`)));
    });
    expect(lost).toEqual([]);
  },
  60_000,
);

// The last column says where the later words belong: true means the guest's copy, false means the
// shared original.
test.each([
  ['doesn’t follow their copy into another notebook', 'moved', false],
  ['doesn’t go to those who can read the notebook of their copy since', 'shared late', false],
  ['goes on in their copy, though they share their default notebook', 'shared early', true],
])('what a guest writes on %s', async (_, how, isInCopy) => {
  const running = await testService();
  onTestFinished(() => running.end());
  const [ann, ben] = [person(running), person(running)];
  const { guid } = ann.library.createNote({ seed: 'x', title: 'List', content: text('one') });
  const { note, message } = await running.signIn(ann.email);
  const participants = [{ type: TContactType.EMAIL, id: ben.email }];
  await note('createOrUpdateSharedNotes', {
    request: { noteGuid: guid, recipientContacts: participants, privilege: 1 },
  });
  const attachments = [{ type: 1, title: 'List', guid }];
  await message('createMessageThread', {
    spec: { message: { body: '<msg/>', attachments }, participants },
  });
  const { guid: notebookGuid } = ben.library.createNotebook({ seed: 'other', name: 'Other' });
  const [phone, tablet] = [await ben.device(), await ben.device()];
  const share = async () => {
    const to = 'emails: ["cora@example.com"], privilege: READ';
    await phone.run(`notebookInvite(notebook: "${ben.library.defaultNotebook.guid}", ${to})`);
    for (const device of [phone, tablet]) await device.refresh();
  };
  if (how === 'shared early') await share();
  const invitation = await until('there is an invitation', async () => {
    await phone.refresh();
    return (await phone.read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }')).list[0];
  });
  await phone.run(`invitationAccept(invitation: "${invitation.id}")`);
  const devices = [phone, tablet];
  for (const device of devices)
    await until('the note is there', async () => {
      await device.refresh();
      return device.read(`Note(id: "${guid}") { content { content } }`).catch(() => null);
    });
  // Going offline first keeps the text on its device until `send`. Phone and tablet both start
  // from 'one', so whichever is sent second meets a text that it doesn't know.
  const write = (device: typeof phone, before: string, noteContent: string) => {
    device.host.setOnline(false);
    return device.run('noteSetContent', { note: guid, noteContent, prevNoteHash: md5(before) });
  };
  const send = async (device: typeof phone) => {
    device.host.setOnline(true);
    await device.sync();
    await device.sent();
  };
  await write(phone, text('one'), text('phone'));
  await write(tablet, text('one'), text('tablet'));
  for (const device of devices) await send(device);
  // The tablet was sent last, so the original holds 'tablet' by now, and 'phone' lies in a copy,
  // the first note in the guest's library.
  const [copy] = [...ben.library.table<NoteRecord>('note').values()];
  if (how === 'moved') ben.library.updateNote({ guid: copy!.guid, notebookGuid });
  if (how === 'shared late') await share();
  await write(phone, text('phone'), text('phone', 'private'));
  await send(phone);
  const texts = [ann.library.note(guid).content, ben.library.note(copy!.guid).content];
  const added = text('phone', 'private');
  // If those who can read the copy are the same as when it was made, 'private' goes there and the
  // original stays at 'tablet'. Otherwise it goes over the original, and the copy stays at
  // 'phone'.
  expect(texts).toEqual(isInCopy ? [text('tablet'), added] : [added, text('phone')]);
});
