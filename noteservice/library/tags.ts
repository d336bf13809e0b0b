/*
 * Creates, changes and deletes tags, which form a tree through their parent guids. Each public
 * method is one commit, and whatever stores a tag goes through putTag, which moves the name in the
 * index, takes a new change number and writes the record. Deleting also rewrites the notes and
 * child tags that point to the tag.
 */
import type { TTag } from '../../protocol/service';
import { badData } from '../failures';
import { Notebooks } from './notebooks';
import type { NoteRecord } from './types';

export class Tags extends Notebooks {
  private putTag(tag: TTag): TTag {
    const { seed: _, ...rest } = tag;
    this.rename('tag', tag.guid!, this.table<TTag>('tag').get(tag.guid!)?.name, tag.name ?? null);
    const saved = { ...rest, updateSequenceNum: this.next('tag', tag.guid!) };
    this.put('tag', tag.guid!, saved);
    return saved;
  }
  createTag(given: TTag, owner = this.owner, isHidden?: (tag: string) => boolean): TTag {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Tag', 'tag', owner);
      const name = this.checkName('tag', 'Tag', given.name, undefined, isHidden);
      this.checkLimit('tag', 'Tag', this.limits.userTagCountMax);
      if (given.parentGuid) this.tag(given.parentGuid);
      return this.putTag({ guid, name, ...(given.parentGuid && { parentGuid: given.parentGuid }) });
    });
  }
  updateTag(given: TTag, isHidden?: (tag: string) => boolean): number {
    return this.commit(() => {
      const old = this.tag(given.guid);
      if (given.name && given.name !== old.name)
        this.checkName('tag', 'Tag', given.name, old.guid!, isHidden);
      let above = given.parentGuid || undefined;
      // Walks from the new parent up to the root and fails on meeting the tag itself. With A above
      // B above C, moving A under C visits C, B, A and throws.
      for (let at = above; at; at = this.tag(at).parentGuid || undefined)
        if (at === old.guid) throw badData('Tag.parentGuid');
      // Leaving the parent out keeps the old one; null or an empty string makes this a root tag.
      if (given.parentGuid === undefined) above = old.parentGuid || undefined;
      const { parentGuid: _, ...rest } = old;
      return this.putTag({ ...rest, name: given.name ?? old.name, ...(above && { parentGuid: above }) })
        .updateSequenceNum!;
    });
  }
  expungeTag(guid: string): number {
    return this.commit(() => {
      const { parentGuid, name } = this.tag(guid);
      for (const note of [...this.table<NoteRecord>('note').values()])
        if (note.tagGuids.includes(guid))
          this.putNote({ ...note, tagGuids: note.tagGuids.filter((t) => t !== guid) });
      // Children move up to the deleted tag's own parent, or become root tags if it had none.
      for (const tag of [...this.table<TTag>('tag').values()])
        if (tag.parentGuid === guid) {
          const { parentGuid: _, ...rest } = tag;
          this.putTag({ ...rest, ...(parentGuid && { parentGuid }) });
        }
      this.rename('tag', guid, name, null);
      this.put('tag', guid, null);
      return this.next('tag', guid, true);
    });
  }
}
