/** Somebody who works in a shared notebook with a device of their own, until its owner deletes it. */
import { pause } from './clock';
import { Device, type DeviceOptions } from './device';
import { notesOf, type ServiceNote, type StormLibrary, type StormService } from './service';

export interface Guest {
  userID: number;
  device: Device;
  library: StormLibrary;
  /** The notes that they see, wherever these lie. */
  notes(): ServiceNote[];
}

/** Shares the notebook on a device of its owner, and accepts that on one of the guest. */
export async function inviteGuest(
  { service }: StormService,
  owner: number,
  notebookGuid: string,
  email: string,
  options: DeviceOptions,
): Promise<Guest> {
  const person = { email, password: 'secret1' };
  const { id: userID } = service.accounts.create(person);
  const host = new Device(options);
  await host.start();
  for (let tries = 0; !(await host.ids('Notebook')).includes(notebookGuid); tries++) {
    if (tries > 100) throw new Error('The owner’s device doesn’t get the notebook');
    // On a busy machine it may take longer, and goes on.
    await host.sync(5000).catch(() => {});
  }
  await host.client.ask(
    `mutation { notebookInvite(notebook: "${notebookGuid}", emails: ["${email}"], privilege: MANAGE) { result } }`,
  );
  await host.close();
  const device = new Device({ ...options, person });
  await device.start();
  for (let tries = 0; !(await device.joinAll()); tries++) {
    if (tries > 100) throw new Error('The guest gets no invitation');
    await pause(20);
  }
  const [library, shared] = [service.library(userID), service.library(owner)];
  const notes = () => [
    ...notesOf(library),
    ...notesOf(shared).filter((note) => note.notebookGuid === notebookGuid && !note.deleted),
  ];
  return { userID, device, library, notes };
}
