/** What the demo accounts share with others: the business that Robin works for, and what Sam offers. */
import {
  TBusinessUserRole,
  TContactType,
  TMessageAttachmentType,
  TPinnedEntityType,
  TSharedNotebookPrivilegeLevel,
  TSharedNotePrivilegeLevel,
  TWorkspacePrivilegeLevel,
  TWorkspaceType,
} from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { businessIdentity, joinBusiness } from '../accounts/business';
import { Desk } from '../desk';
import type { NotebookRecord, NoteRecord } from '../library';
import type { Service } from '../service';
import { changePins, createSpace, manageSpace } from '../sharing/spaces';
import type { DemoBusiness, DemoTime } from './account';
import { harbourLibrary } from './harbourLibrary';
import { robin } from './robin';
import { sam } from './sam';
import { past, writing } from './writing';

/**
 * Needs both demo accounts, with their notes, so seedDemo calls it right after Sam's has been
 * filled and within the same commit. Sam's offer is made before Robin's invitation, and the order
 * of the messages in a sync follows from that.
 */
export function seedNeighbours(service: Service): void {
  // A Robin who already belongs to a business keeps it, and then nothing of what follows is
  // created.
  if (service.accounts.find(robin.email)!.business) return;
  seedBusiness(service, harbourLibrary);
  offerFromSam(service);
  shareWithSam(service);
}

/**
 * People are addressed in messages by their email, not by the id of their account.
 */
const contactOf = ({ email }: UserRecord) => ({ type: TContactType.EMAIL, id: email });
/** None of them is new, so the app doesn't introduce itself. */
const AT_WORK_SINCE: DemoTime = [1000, '09:00'];
/**
 * A space that names no entry isn't found here: it becomes INVITE_ONLY where it is created.
 */
const ENTRIES = { open: TWorkspaceType.OPEN, onRequest: TWorkspaceType.DISCOVERABLE };
const message = (text: string) => `<msg>${text}</msg>`;

/**
 * Builds the business in the order in which things need each other: people, tags, spaces,
 * notebooks, notes, pins, chats. Each step records the guids of what it made under their names,
 * and later steps look them up there. Most things are made at the desk of the person who is named
 * as their author, so that they belong to the right one.
 */
function seedBusiness(service: Service, business: DemoBusiness): void {
  const { accounts, people, messages } = service;
  const { id, name } = business;
  // By first name, as the demo data calls people. A second person with the same first name would
  // take the place of the first.
  const desks = new Map<string, Desk>();
  for (const { email, name: fullName, isAdmin } of business.people) {
    const created = past(service, AT_WORK_SINCE);
    // Robin is found, since his account was made earlier. The others are created without a
    // password, and seedDemo gives Hanne hers afterwards because it finds null there.
    const { id: userID } =
      accounts.find(email) ?? accounts.create({ email, password: null, name: fullName, created });
    joinBusiness(accounts, userID, {
      id,
      name,
      role: isAdmin ? TBusinessUserRole.ADMIN : TBusinessUserRole.NORMAL,
    });
    // Read again after joining, so that the desk gets the account as it is with its membership.
    const actor = accounts.byID(userID)!;
    // The desk works in the library of this identity, while the actor remains the person's own
    // account. Invitations, shares and chats below go by the actor.
    const identity = businessIdentity(accounts, actor).id;
    desks.set(fullName.split(' ')[0]!, new Desk(service.library(identity), actor, identity, people, null));
  }
  // A name that isn't among the people gives undefined here, and fails where the desk is first
  // used.
  const deskOf = (firstName: string) => desks.get(firstName)!;
  // Robin's desk stands in for the others' here: tags, publishing and the writing of notes use
  // this one library, whoever the author is. That relies on the desks of a business sharing it.
  const { library } = deskOf('Robin');

  const tags = new Map<string, string>();
  for (const tag of business.tags) tags.set(tag, library.createTag({ seed: tag, name: tag }).guid!);

  /** By name of a space or notebook, the notebook for its notes. */
  const places = new Map<string, string>();
  // The guid of the space itself, which notebooks and pins need. Its notes need the guid of its
  // backing notebook instead, and that goes into places.
  const spaces = new Map<string, string>();
  for (const { name: spaceName, description, by, entry, members } of business.spaces) {
    // In an open space, whoever comes in may edit. For the other kinds no default is given, and
    // the members get their privilege from the invitations that follow.
    const { workspace } = createSpace(deskOf(by), {
      seed: spaceName,
      name: spaceName,
      descriptionText: description,
      workspaceType: entry ? ENTRIES[entry] : TWorkspaceType.INVITE_ONLY,
      ...(entry === 'open' && { defaultPrivilegeLevel: TWorkspacePrivilegeLevel.EDIT }),
    });
    // The person who creates a space also invites the members, and isn't listed among them. The
    // recipient here is the id of the account, unlike in the shares below, which take the id that
    // people.ofUser returns.
    manageSpace(deskOf(by), {
      workspaceGuid: workspace.guid!,
      invitationsToCreate: members.map((member) => ({
        common: { recipientId: deskOf(member).actor.id },
        privilege: TWorkspacePrivilegeLevel.EDIT,
      })),
    });
    spaces.set(spaceName, workspace.guid!);
    places.set(spaceName, workspace.backingNotebookGuid!);
  }
  // Comes after the spaces, because a notebook may lie in one: "Last year’s evening" needs the
  // guid of "Lantern evening". Without a space, workspaceGuid is left out of the call altogether.
  for (const { name: notebook, by, space, sharedWith, published } of business.notebooks) {
    const workspaceGuid = space && spaces.get(space);
    const made = deskOf(by).createNotebook({
      seed: notebook,
      name: notebook,
      ...(workspaceGuid && { workspaceGuid }),
    });
    const guid = made.guid!;
    for (const reader of sharedWith ?? [])
      deskOf(by).share(
        guid,
        people.ofUser(deskOf(reader).actor).id,
        TSharedNotebookPrivilegeLevel.READ_NOTEBOOK_PLUS_ACTIVITY,
      );
    // Publishing is an update of the finished notebook, and the published text of the demo data
    // serves as its description.
    if (published)
      library.updateNotebook({
        guid,
        published: true,
        businessNotebook: {
          notebookDescription: published,
          privilege: TSharedNotebookPrivilegeLevel.READ_NOTEBOOK_PLUS_ACTIVITY,
        },
      });
    // Spaces and notebooks share this map, so a notebook with the name of a space would draw that
    // space's notes to itself.
    places.set(notebook, guid);
  }

  const notes = new Map<string, string>();
  const { write, inOrder } = writing(service, business.files, tags);
  for (const note of inOrder(business.notes)) {
    const desk = deskOf(note.by);
    // Stays undefined for a note without a place, such as "Ask the electrician", and the field is
    // then left out of createNote.
    const notebookGuid = note.place && places.get(note.place);
    // write prepares the content and calls back to have the note made, which is where the author's
    // desk comes in.
    const guid = write(library, note, (text) =>
      desk.createNote({ ...text, ...(notebookGuid && { notebookGuid }) }),
    );
    // Single notes are shared for editing, since "Applications, in pairs" has a table that its
    // readers fill in, whereas the notebooks above are shared for reading.
    for (const reader of note.sharedWith ?? [])
      desk.shareNote(guid, people.ofUser(deskOf(reader).actor).id, TSharedNotePrivilegeLevel.MODIFY_NOTE);
    notes.set(note.title, guid);
  }
  // A second round over the spaces, because pins need the guids of notes, and those notes could
  // only be written once the spaces had their notebooks.
  for (const { name: spaceName, by, pinned } of business.spaces) {
    const pins = pinned.map((title) => ({
      entityType: TPinnedEntityType.NOTE,
      entityGuid: notes.get(title)!,
    }));
    changePins(deskOf(by), spaces.get(spaceName)!, pins, []);
  }

  for (const chat of business.chats) {
    // Undefined until the first message has created the thread. The messages after it are sent to
    // that thread, so they have to be listed in the order in which they were written.
    let messageThreadId: number | undefined;
    for (const [by, when, text] of chat.messages) {
      const { actor } = deskOf(by);
      const [written, time] = [{ body: message(text) }, past(service, when)];
      if (messageThreadId !== undefined) {
        messages.send(actor, { ...written, messageThreadId }, time);
        continue;
      }
      const others = chat.with.map((other) => contactOf(deskOf(other).actor));
      // More than one other person makes it a group: the chat that Hanne starts with Priya, Tomasz
      // and Robin is one, her chat with Robin alone isn't. The assignment sets the variable
      // outside the loop, for the next message.
      ({ messageThreadId } = messages.create(actor, others, written, others.length > 1, time));
    }
  }
}

/** Finds a user's things by their names, to share them. */
function ownThings(service: Service, owner: UserRecord) {
  const library = service.library(owner.id);
  // Takes the first entry with that name. If the demo notes of Robin or Sam are renamed, the names
  // looked up below have to change too, or the result is undefined.
  const named = <T extends object>(table: string, field: keyof T, name: string): T =>
    [...library.table<T>(table).values()].find((one) => one[field] === name)!;
  // Here the owner is both actor and identity, as these things lie in a personal library and not
  // in that of the business.
  return {
    desk: new Desk(library, owner, owner.id, service.people, null),
    note: (title: string) => named<NoteRecord>('note', 'title', title),
    notebook: (name: string) => named<NotebookRecord>('notebook', 'name', name),
  };
}

/** Invitations that wait for Sam: a whole notebook, and two notes. */
function shareWithSam(service: Service): void {
  const { accounts, people, messages } = service;
  const [from, to] = [accounts.find(robin.email)!, accounts.find(sam.email)!];
  const { desk, note, notebook } = ownThings(service, from);
  const islands = notebook('Islands');
  const notes = [note('Map of quiet places in town'), note('Who may collect him')];
  const person = people.ofUser(to).id;
  // The shares are made first, and the message then carries the same guids as attachments, with
  // the titles taken from the records so that they can't differ.
  desk.share(islands.guid!, person, TSharedNotebookPrivilegeLevel.MODIFY_NOTEBOOK_PLUS_ACTIVITY);
  for (const { guid } of notes) desk.shareNote(guid, person, TSharedNotePrivilegeLevel.MODIFY_NOTE);
  const { NOTE, NOTEBOOK } = TMessageAttachmentType;
  messages.create(
    from,
    [contactOf(to)],
    {
      body: message('The islands, our map of quiet places, and who may collect Theo.'),
      attachments: [
        { guid: islands.guid!, type: NOTEBOOK, title: islands.name! },
        ...notes.map(({ guid, title }) => ({ guid, type: NOTE, title })),
      ],
    },
    false,
    past(service, [2, '20:05'] satisfies DemoTime),
  );
}

/** Invitations that wait for Robin: a note, and a whole notebook. */
function offerFromSam(service: Service): void {
  const { accounts, people, messages } = service;
  const [from, to] = [accounts.find(sam.email)!, accounts.find(robin.email)!];
  const { desk, note, notebook } = ownThings(service, from);
  const lesson = note('Tuesday beginners');
  const maps = notebook('Maps');
  const person = people.ofUser(to).id;
  // Robin may only read the lesson, while the notebook in the next line is shared for editing.
  desk.shareNote(lesson.guid, person, TSharedNotePrivilegeLevel.READ_NOTE);
  desk.share(maps.guid!, person, TSharedNotebookPrivilegeLevel.MODIFY_NOTEBOOK_PLUS_ACTIVITY);

  // Creates the thread with the lesson. Its id is kept because the maps follow in the same thread
  // the next morning, which makes one conversation with two things to accept.
  const { messageThreadId } = messages.create(
    from,
    [contactOf(to)],
    {
      body: message('Theo floats! On his back, talking. Here is what comes next.'),
      attachments: [{ guid: lesson.guid, type: TMessageAttachmentType.NOTE, title: lesson.title }],
    },
    false,
    past(service, [1, '18:40'] satisfies DemoTime),
  );
  // Sam has the last word here, which makes this one of the three threads that are unread for
  // Robin.
  messages.send(
    from,
    {
      messageThreadId,
      body: message('And the maps, for the corner with the sea stories. You may look, not fold.'),
      attachments: [{ guid: maps.guid!, type: TMessageAttachmentType.NOTEBOOK, title: maps.name! }],
    },
    past(service, [0, '07:15'] satisfies DemoTime),
  );
}
