export { FilterArea, SuggestedContextPill } from './FilterArea';
export {
  type Filter,
  FilterCollection,
  FilterPill,
  FilterPillCollection,
  type FilterPillProps,
  FilterProfileImage,
} from './FilterPill';
export { Pill, PillCollection } from './PillCollection';
export { type PillItem, PillsTextInput } from './PillsTextInput';
export { SelectorPill } from './SelectorPill';
