/** Keeps the files of a user's templates, even if the notes that they came from are deleted. */
import type { UserRecord } from '../../accounts/accounts';
import type { Service } from '../../service';

interface KeptFile {
  hash: string;
  mime: string;
}
const tableOf = (user: UserRecord) => `templateFiles:${user.id}`;

export const templateFile = (service: Service, user: UserRecord, guid: string): KeptFile | undefined =>
  service.journal.table<KeptFile>(tableOf(user)).get(guid);

/** Only files that the user may read in the note. */
export function keepFiles(
  service: Service,
  user: UserRecord,
  noteID: string,
  guids: ReadonlySet<string>,
): void {
  const desk = service.entities.deskWith(user, noteID);
  if (!desk) return;
  const note = desk.library.note(noteID);
  for (const guid of note.resources) {
    const file = desk.library.resource(guid);
    if (!guids.has(guid) || !desk.seesFile(file, note)) continue;
    const { hash, mime } = file;
    service.journal.set(tableOf(user), guid, { hash, mime } satisfies KeptFile);
  }
}
