/*
 * Offers the sources as single choices and writes the chosen one as a `source:` filter. The state
 * holds the name of the source, and the filter is built from it on each render. A given query in
 * another wording is therefore rewritten as soon as the screen opens.
 */
import { useState } from 'react';
import type { Screen } from '../../../app/navigation/routes';
import { type TextKey, textsOf } from '../../../i18n';
import { BlankIcon, CheckIcon } from '../../../kit';
import type { SearchFilter } from '../grammar';
import { AnimatedFilterArea } from './AnimatedFilterArea';
import { ChoiceList } from './ChoiceList';
import { FilterMainRowType } from './kinds';
import { useGivenFilters, useHandBack } from './selecting';

const text = textsOf('FilterNotes');

/** Where a note came from: what stands after "source:" in a search. */
const sources = {
  Email: 'mail.smtp',
  Desktop: 'desktop.*',
  Mobile: 'mobile.*',
  Web: 'web.*',
  Scanner: 'scanner.*',
  Pintle: 'pintle.*',
  Snarfer: 'web.clip',
} as const;
type NoteSource = keyof typeof sources;
const labelOf = (source: NoteSource) => text(`source${source}` satisfies TextKey<'FilterNotes'>);

/**
 * Expects the prefix to be there and cuts it off by length. The rest has to match a table value
 * exactly, apart from the second word for Email; something unknown, such as `mobile.ios`, becomes
 * Mobile.
 */
function sourceOfQuery(query: string): NoteSource {
  const value = query.slice('source:'.length);
  if (value === 'mail.clip') return 'Email';
  const known = (Object.keys(sources) as NoteSource[]).find((source) => sources[source] === value);
  return known ?? 'Mobile';
}
const filterOf = (source: NoteSource): SearchFilter => ({
  label: labelOf(source),
  icon: 'source',
  query: `source:${sources[source]}`,
});

/** One way by which notes are made. */
export const FilterSelectSource: Screen = () => {
  const [given] = useGivenFilters();
  const [selected, select] = useState(given && sourceOfQuery(given.query));
  const filter = selected && filterOf(selected);
  // Compares the texts of the queries: `source:mobile.ios` turns into `source:mobile.*`, so Done
  // is enabled before a press.
  useHandBack(FilterMainRowType.Source, filter ? [filter] : [], filter?.query !== given?.query);
  return (
    <AnimatedFilterArea filters={filter && [filter]} onPressDeleteFilter={() => select(undefined)}>
      <ChoiceList
        choices={(Object.keys(sources) as NoteSource[]).map((source) => ({
          key: source,
          label: labelOf(source),
          isSelected: source === selected,
        }))}
        SelectedIcon={CheckIcon}
        OtherIcon={BlankIcon}
        onPress={(source) => select(source === selected ? undefined : (source as NoteSource))}
      />
    </AnimatedFilterArea>
  );
};
