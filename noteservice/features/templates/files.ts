/** Keeps the files of a user's templates, even if the notes that they came from are deleted. */
import type { UserRecord } from '../../accounts';
import { Level } from '../../desk';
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
  const { entities, journal } = service;
  if (entities.levelOf(user, noteID) < Level.READ) return;
  const library = service.library(entities.libraryOf(noteID)!);
  for (const guid of library.note(noteID).resources)
    if (guids.has(guid)) {
      const { hash, mime } = library.resource(guid);
      journal.set(tableOf(user), guid, { hash, mime } satisfies KeptFile);
    }
}
