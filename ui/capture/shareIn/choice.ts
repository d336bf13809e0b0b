/*
 * Remembers the place and tags of the last shared thing and offers them again for the next one.
 * keepChoice writes both to the preferences. lastChoice reads them back and looks them up among
 * the present places and tags, so renamed ones come with their new names and deleted ones drop
 * out.
 */
import { safeParse } from '../../../core/json';
import {
  defaultNotebookQuery,
  IndexOrderType,
  notebookLabelQuery,
  spaceLabelQuery,
  tagsQuery,
  UserPreferenceKeys,
  type UserPreferences,
} from '../../data';
import type { Container } from './places';

export interface Tag {
  id: string;
  label: string;
}
const { ShareExtensionSelectedNotebook, ShareExtensionSelectedTags } = UserPreferenceKeys;

/** The chosen place with its present name, or the default notebook if it is gone. */
export async function placeFor(chosen: Container | null | undefined): Promise<Container | null> {
  if (chosen?.id)
    try {
      const { id, isWorkspace = false } = chosen;
      const label = await (isWorkspace ? spaceLabelQuery : notebookLabelQuery).execute({ id });
      return { id, label, isWorkspace };
    } catch {
      // It is gone.
    }
  const notebook = await defaultNotebookQuery.execute().catch(() => null);
  return notebook && { ...notebook, isWorkspace: false };
}
async function lastTags(prefs: UserPreferences): Promise<Tag[]> {
  const last = safeParse<Tag[]>(String(prefs.valueFor(ShareExtensionSelectedTags) ?? ''));
  if (!Array.isArray(last) || !last.length) return [];
  // If the query fails, the choice comes back without tags instead of failing as a whole.
  const all = await tagsQuery.execute({ order: IndexOrderType.Asc }).catch(() => []);
  // An id that isn't found adds nothing: of a stored a and b, with b deleted, just a is left.
  return last
    .flatMap(({ id }) => all.find((tag) => tag.id === id) ?? [])
    .map(({ id, label }) => ({ id, label }));
}
/** The place and tags of the last shared things, as far as they still exist. */
export async function lastChoice(prefs: UserPreferences) {
  const last = prefs.valueFor(ShareExtensionSelectedNotebook) as Container | undefined;
  const [container, tags] = await Promise.all([placeFor(last), lastTags(prefs)]);
  return { container, tags };
}
export function keepChoice(prefs: UserPreferences, container: Container | null, tags: readonly Tag[]): void {
  // Without a place the one kept before stays, whereas the tags are overwritten either way.
  if (container) prefs.setValue({ ...container, canWrite: true }, ShareExtensionSelectedNotebook);
  prefs.setValue(JSON.stringify(tags), ShareExtensionSelectedTags);
}
