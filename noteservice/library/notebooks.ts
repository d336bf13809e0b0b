import type { TNotebook } from '../../protocol/service';
import { denied, overLimit } from '../failures';
import { firstNotebookName } from './firstNotebook';
import { Notes } from './notes';
import type { NotebookRecord } from './types';

export class Notebooks extends Notes {
  putNotebook(notebook: NotebookRecord): NotebookRecord {
    const { seed: _, ...rest } = notebook;
    const guid = notebook.guid!;
    if (!notebook.backs)
      this.rename('notebook', guid, this.table<TNotebook>('notebook').get(guid)?.name, notebook.name ?? null);
    const saved = {
      ...rest,
      serviceUpdated: this.now(),
      updateSequenceNum: this.next('notebook', guid),
    };
    this.put('notebook', guid, saved);
    return saved;
  }
  /** The home of an own library, see `noteservice/library/defaultNotebook.ts`. */
  get defaultNotebook(): NotebookRecord {
    return this.notebook(this.meta.defaultNotebook);
  }
  createNotebook(
    given: TNotebook,
    owner = this.owner,
    more: Partial<NotebookRecord> = {},
    isHidden?: (notebook: string) => boolean,
  ): NotebookRecord {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'Notebook', 'notebook', owner);
      const name = this.checkName('notebook', 'Notebook', given.name, undefined, isHidden);
      // Each member of a business must get in, so the notebooks that are made for that don't count.
      const others = [...this.table<NotebookRecord>('notebook').values()].filter(({ isHome }) => !isHome);
      if (!more.isHome && others.length >= this.limits.userNotebookCountMax) throw overLimit('Notebook');
      return this.putNotebook({
        guid,
        name,
        ...(given.stack && { stack: given.stack }),
        defaultNotebook: false,
        serviceCreated: this.now(),
        ...more,
      });
    });
  }
  /** Without a stack, the notebook is taken out of its present one. */
  updateNotebook(given: TNotebook, isHidden?: (notebook: string) => boolean): NotebookRecord {
    return this.commit(() => {
      const { stack: _, ...old } = this.notebook(given.guid);
      if (given.name && given.name !== old.name)
        this.checkName('notebook', 'Notebook', given.name, old.guid!, isHidden);
      if (given.defaultNotebook && this.meta.defaultNotebook !== old.guid) {
        this.putNotebook({ ...this.defaultNotebook, defaultNotebook: false });
        this.setMeta({ defaultNotebook: old.guid! });
      }
      return this.putNotebook({
        ...old,
        ...(given.name && { name: given.name }),
        ...(given.stack && { stack: given.stack }),
        ...(given.workspaceGuid !== undefined && { workspaceGuid: given.workspaceGuid }),
        ...(typeof given.published === 'boolean' && { published: given.published }),
        ...(given.businessNotebook && { businessNotebook: given.businessNotebook }),
        ...(given.defaultNotebook && { defaultNotebook: true }),
      });
    });
  }
  /** Moves its notes to the trash, and to the notebook `heir`; without one, to the most private one. */
  expungeNotebook(guid: string, heir?: string): number {
    return this.commit(() => {
      const { name, backs, defaultNotebook } = this.notebook(guid);
      if (defaultNotebook) throw denied('Notebook.defaultNotebook');
      if (!backs) this.rename('notebook', guid, name, null);
      if (guid === this.meta.defaultNotebook) this.settleHome(guid);
      const notebookGuid = heir ?? this.mostPrivate(guid)!.guid!;
      for (const note of this.notesIn(guid))
        this.putNote({ ...note, notebookGuid, deleted: note.deleted ?? this.now(), isFromGone: true });
      this.put('notebook', guid, null);
      return this.next('notebook', guid, true);
    });
  }
  /** Settles which notebook is the home, now that another one goes. After the last one, a new one is made. */
  settleHome(gone?: string): NotebookRecord {
    const home = this.mostPrivate(gone) ?? this.createNotebook({ name: this.freeName(firstNotebookName()) });
    this.setMeta({ defaultNotebook: home.guid! });
    return home;
  }
}
