/*
 * Turns what is on the screen, a section and a row each into a plain string, so that the current
 * one can be found by comparing. Lists of notes are told apart by type and container, and other
 * places by the name of their route.
 */
import { useNavigationState } from '../../app/navigation/controller';
import { getNavigationData, paramsOf } from '../../app/shell/appTree';
import type { Level } from '../../base/tree';
import { type NoteListQuery, NoteListQueryType } from '../../data';
import type { CollectionListSection } from './sections';

const placeOfList = ({ type, filter }: Pick<NoteListQuery, 'type' | 'filter'>): string =>
  `NoteList ${type} ${filter?.containerId ?? ''}`;

/** The section or container that is on the screen, or that the note on it was opened from. */
function placeOn(tree: Level, routes: ReadonlySet<string>): string | undefined {
  // The last match wins, so a note opened on top of a list is passed over and the list beneath
  // still counts as the place.
  const route = getNavigationData(tree).mainStackRoutes.findLast(({ name }) => routes.has(name));
  if (route?.name !== 'NoteList') return route?.name;
  const query = paramsOf(route).query as NoteListQuery | undefined;
  return placeOfList(query ?? { type: NoteListQueryType.AllNotes });
}
export const placeOfSection = ({ route, query }: Pick<CollectionListSection, 'route' | 'query'>): string =>
  query ? placeOfList(query) : route;

const kinds: Readonly<Record<string, NoteListQueryType>> = {
  Notebook: NoteListQueryType.Notebook,
  Stack: NoteListQueryType.Stack,
  Tag: NoteListQueryType.Tag,
};
/**
 * Undefined for types without a list of notes here, such as `Note` or `Workspace`.
 */
export const placeOfRow = (type: string, id: string): string | undefined =>
  kinds[type] && placeOfList({ type: kinds[type], filter: { containerId: id } });

export function usePlace(sections: readonly CollectionListSection[]): string | undefined {
  const routes = new Set<string>(sections.map(({ route }) => route));
  return useNavigationState((tree) => placeOn(tree, routes));
}
