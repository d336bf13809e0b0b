/*
 * Holds what the filter screens share: filters arrive as a navigation param, are edited in local
 * state and leave only through Done. useOneFilter and useFilters each keep a state and pass the
 * outcome to useHandBack, which sets up the bar. The given filters are never changed in place, so
 * cancelling has nothing to undo.
 */
import { useState } from 'react';
import { useBar } from '../../../app/shell/useBar';
import { DoneButton, useNavigation } from '../../../kit';
import type { SearchFilter } from '../grammar';
import { areSameFilters, type FilterMainRowType } from './kinds';

export const useGivenFilters = (): readonly SearchFilter[] =>
  useNavigation<'FilterSelectTags'>().getParam('rowSpecificFilters', []);

/** Done hands the chosen filters back, once there is something to hand back. */
export function useHandBack(
  kind: FilterMainRowType,
  chosen: readonly SearchFilter[],
  isChanged: boolean,
): void {
  const navigation = useNavigation<'FilterSelectTags'>();
  const finish = () => {
    // The kind goes along because an empty choice wouldn't tell which filters to replace.
    navigation.getParam('setRowSpecificFilters')?.(chosen, kind);
    navigation.pop();
  };
  useBar({
    title: navigation.getParam('title'),
    leading: 'cancel',
    buttons: <DoneButton disabled={!isChanged} onPress={finish} />,
    isList: true,
  });
}

/** At most one filter of its kind. */
export function useOneFilter(kind: FilterMainRowType) {
  const [given] = useGivenFilters();
  const [filter, choose] = useState(given);
  useHandBack(kind, filter ? [filter] : [], filter?.query !== given?.query);
  return [filter, choose] as const;
}

/** Any number of them, the given ones first. */
export function useFilters(kind: FilterMainRowType) {
  const given = useGivenFilters();
  const [filters, setFilters] = useState(given);
  // With `work` given, removing it, adding `home` and adding `work` again still yields `work`,
  // `home`: toggling back and forth doesn't move a given filter.
  const chosen = [
    ...given.filter(({ query }) => filters.some((filter) => filter.query === query)),
    ...filters.filter(({ query }) => !given.some((filter) => filter.query === query)),
  ];
  useHandBack(kind, chosen, !areSameFilters(chosen, given));
  return {
    filters: chosen,
    add: (filter: SearchFilter) => setFilters((old) => [...old, filter]),
    remove: (isMeant: (filter: SearchFilter) => boolean) =>
      setFilters((old) => old.filter((filter) => !isMeant(filter))),
  };
}
