/**
 * Earlier versions of the app kept what was on its way into a note in folders of their own. What is left there becomes
 * additions.
 */
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import type { Contact } from '../../../pages/editor/protocol';
import { linesOf } from '../../../qdml';
import { host } from '../../base/host';
import { type Addition, keepAddition } from '../../data/additions';
import { type NoteBeginning, noteHeadQuery } from '../documents';
import { RECORDER } from './audio/recordings';
import { addedFile, addedNote } from './chosenFiles';
import type { ResourceUploadInfo } from './NoteEditorResourceManager';

const logger = createLogger('editor');

interface Chosen {
  noteID: string;
  files: readonly ResourceUploadInfo[];
  words?: string;
  heldBefore?: number | null;
}
interface UnfinishedContact {
  note: string | NoteBeginning;
  contact: Contact;
  before?: Contact;
  photo?: ResourceUploadInfo;
}
interface Pictures {
  pictures: readonly { url: string; mime: string }[];
}
/**
 * Throws if nothing usable comes out, which lets `takeOver` leave the file in place. The shape
 * isn't checked against `T`.
 */
const parse = <T>(text: string): T => {
  const record = safeParse<T>(text);
  if (!record) throw new Error('It can’t be read');
  return record;
};

/** What each folder held, by the names of its files. */
const folders: Record<string, (text: string, name: string) => Addition> = {
  chosen(text) {
    // A missing `heldBefore` becomes 0, but a stored null leaves the field out of the addition, so
    // the two aren't the same.
    const { noteID, files, words = '', heldBefore = 0 } = parse<Chosen>(text);
    // Gives `linesOf` a single kind of line end: `a\r\nb\rc` becomes three lines separated by
    // `\n`. Blank words produce no `markup` field.
    const markup = linesOf(words.trim().replace(/\r\n?/g, '\n'));
    return {
      note: noteID,
      files: files.map(addedFile),
      ...(markup && { markup }),
      ...(heldBefore !== null && { heldBefore }),
    };
  },
  'contacts/USER'(text) {
    const { note, contact: card, before, photo } = parse<UnfinishedContact>(text);
    // `photo: 0` goes with a `files` list whose only entry, at position 0, is the photo. Both are
    // left out together.
    return {
      note: typeof note === 'string' ? note : addedNote(note),
      contact: { card, ...(before && { before }), ...(photo && { photo: 0 }) },
      ...(photo && { files: [addedFile(photo)] }),
    };
  },
  // These files hold the bare id of the note rather than JSON. The result has the same form as
  // what `rememberNote` keeps.
  notesOfRecordings: (note) => ({ note, maker: RECORDER }),
  'drawings/USER': (text, name) => ({ note: '', maker: `drawing ${name}`, work: parse(text) }),
};

/**
 * Goes through the folders one after the other, with `USER` replaced by the id of the account. A
 * folder that can't be listed counts as empty, and a file that fails doesn't stop the rest.
 */
export async function takeOverEarlier(userID: number | undefined): Promise<void> {
  const { files } = host();
  const takeOver = async (path: string, id: string, read: (text: string) => Addition) => {
    try {
      const addition = read(await files.readText(path));
      // Only a note given by its id is looked up. An empty id or a note yet to be created passes.
      // A failed lookup counts as not found, so the file simply waits for a later run.
      const { note } = addition;
      // It may be in another account, whose turn comes.
      if (note && typeof note === 'string' && !(await noteHeadQuery.execute({ id: note }).catch(() => null)))
        return;
      // The addition must be stored before the old file is deleted. If the app ends in between,
      // the next run stores it again under the same id, and nothing is lost.
      await keepAddition(id, addition);
      await files.unlink(path);
    } catch (error) {
      logger.error(`${path} stays where it is`, error);
    }
  };
  for (const [name, read] of Object.entries(folders)) {
    const folder = `${files.documentsDir}/${name.replace('USER', String(userID))}`;
    for (const file of (await files.list(folder).catch(() => [])).sort())
      await takeOver(`${folder}/${file}`, file, (text) => read(text, file));
  }
  // This is a single file, not a folder, so its addition gets an id made from the account instead
  // of a file name.
  const camera = `${files.documentsDir}/camera/${userID}`;
  if (await files.exists(camera))
    await takeOver(camera, `camera of ${userID}`, (text) => {
      const { pictures } = parse<Pictures>(text);
      // The pictures are passed on twice: here as files, and unchanged in `work`.
      const pages = pictures.map(({ url, mime }) => ({ path: url, mime, filename: '' }));
      return { note: '', maker: 'camera', files: pages, work: { pictures } };
    });
}
