/**
 * The notes, notebooks, tags and searches of one account or of a business. One counter numbers all creations, changes
 * and removals. Rights are checked before, by `Desk`.
 *
 * Each file here has one subject and builds on the one before: records, notes with their files, notebooks, tags, and
 * what only the owner has.
 */
import { fromHex } from '../../core/hex';
import { serviceGuid } from '../../protocol/ids';
import type { TNote, TResource } from '../../protocol/service';
import { firstNotebookName } from './firstNotebook';
import { OwnThings } from './ownThings';
import type { LibraryParts, NoteRecord, ResourceRecord } from './types';

export type { LibraryParts, NotebookRecord, NoteRecord, ResourceRecord } from './types';

export class Library extends OwnThings {
  constructor(parts: LibraryParts) {
    super(parts);
    if (this.meta.defaultNotebook || parts.isShared) return;
    this.commit(() => {
      const guid = serviceGuid('first', this.owner, 'Notebook');
      this.putNotebook({
        guid,
        name: parts.firstNotebook ?? firstNotebookName(),
        defaultNotebook: true,
        serviceCreated: this.now(),
      });
      this.setMeta({ defaultNotebook: guid });
    });
  }

  /** Everything except the body and the shares. */
  toService(note: NoteRecord, withContent = false): TNote {
    const { limits } = this;
    return {
      guid: note.guid,
      title: note.title,
      ...(withContent && { content: note.content }),
      contentHash: fromHex(note.hash),
      contentLength: note.content.length,
      created: note.created,
      updated: note.updated,
      ...(note.deleted && { deleted: note.deleted }),
      active: !note.deleted,
      updateSequenceNum: note.usn,
      notebookGuid: note.notebookGuid,
      tagGuids: note.tagGuids,
      resources: note.resources.map((guid) => this.resourceToService(this.resource(guid))),
      attributes: {
        ...note.attributes,
        shareDate: note.publicKey ? (note.published ?? note.updated) : null,
        ...(Object.keys(note.appData).length && { applicationData: { fullMap: note.appData } }),
      },
      limits: {
        noteResourceCountMax: limits.noteResourceCountMax,
        uploadLimit: limits.uploadLimit,
        resourceSizeMax: limits.resourceSizeMax,
        noteSizeMax: limits.noteSizeMax,
        uploaded: this.uploads.of(this.owner),
      },
    };
  }
  resourceToService(resource: ResourceRecord): TResource {
    const keys = Object.keys(resource.appData);
    return {
      guid: resource.guid,
      noteGuid: resource.noteGuid,
      data: { bodyHash: fromHex(resource.hash), size: resource.size },
      mime: resource.mime,
      width: resource.width,
      height: resource.height,
      active: resource.active,
      attributes: { ...resource.attributes, ...(keys.length && { applicationData: { keysOnly: keys } }) },
      updateSequenceNum: resource.usn,
    };
  }
}
