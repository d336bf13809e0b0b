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

async function lastContainer(prefs: UserPreferences): Promise<Container | null> {
  const last = prefs.valueFor(ShareExtensionSelectedNotebook) as Container | undefined;
  if (last?.id)
    try {
      const { id, isWorkspace = false } = last;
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
  const all = await tagsQuery.execute({ order: IndexOrderType.Asc }).catch(() => []);
  return last
    .flatMap(({ id }) => all.find((tag) => tag.id === id) ?? [])
    .map(({ id, label }) => ({ id, label }));
}
/** Where the last shared things went, as far as that is still there. */
export async function lastChoice(prefs: UserPreferences) {
  const [container, tags] = await Promise.all([lastContainer(prefs), lastTags(prefs)]);
  return { container, tags };
}
export function keepChoice(prefs: UserPreferences, container: Container | null, tags: readonly Tag[]): void {
  if (container) prefs.setValue({ ...container, canWrite: true }, ShareExtensionSelectedNotebook);
  prefs.setValue(JSON.stringify(tags), ShareExtensionSelectedTags);
}
