/*
 * Reads the stored answers of the first run and reports them to the provider as one selection. Two
 * observables, one for templates and one for uses, each give at most one choice, and only while
 * the account is eligible. If no use was stored, it is derived from the template. The component
 * draws nothing and calls `onChange` when the combined selection changes.
 */
import { useEffect, useMemo } from 'react';
import { combineLatest, EMPTY, filter, map, type Observable, take } from 'rxjs';
import { hasCompletedPromotionObservable, type PromotionID, useObservable } from '../../data';
import {
  isPersonalPicker,
  isSchoolPicker,
  isWorkPicker,
  TemplatePickers,
  templatePromotionMap,
  UserPickers,
  userPromotionMap,
} from './choices';
import { useIsGamificationOBEEligible, useIsPersonalizationOBEEligible } from './eligibility';
import type { Selection } from './PersonalizationOnboardingProvider';

/**
 * Each choice is stored as a promotion that was shown. This gives the first of them, in the order of the map, and waits
 * until there is one.
 */
function firstChosen<T>(promotions: ReadonlyMap<T, PromotionID>): Observable<T> {
  const choices = [...promotions].map(([choice, id]) =>
    hasCompletedPromotionObservable(id).pipe(map((isChosen) => ({ choice, isChosen }))),
  );
  return combineLatest(choices).pipe(
    map((all) => all.find(({ isChosen }) => isChosen)),
    filter((found) => found !== undefined),
    map(({ choice }) => choice),
    take(1),
  );
}

const impliedUse = (template: TemplatePickers): UserPickers =>
  isWorkPicker(template)
    ? UserPickers.WORK
    : isSchoolPicker(template)
      ? UserPickers.SCHOOL
      : isPersonalPicker(template)
        ? UserPickers.PERSONAL
        : UserPickers.NONE;

/** What people have chosen in their first run, on whatever device. */
export function useGetPersonalizationSelection(): Selection {
  // Called on its own line because `||` would skip the hook whenever the other one is true, and
  // hooks must run on each render.
  const isPersonal = useIsPersonalizationOBEEligible();
  const isEligible = useIsGamificationOBEEligible() || isPersonal;
  // The memo keeps one observable for as long as eligibility stays the same; a new one on each
  // render would mean a new subscription.
  const templates = useMemo(() => (isEligible ? firstChosen(templatePromotionMap) : EMPTY), [isEligible]);
  const users = useMemo(() => (isEligible ? firstChosen(userPromotionMap) : EMPTY), [isEligible]);
  const { value: template } = useObservable<TemplatePickers>(templates, TemplatePickers.NONE);
  const { value: user } = useObservable<UserPickers>(users, UserPickers.NONE);
  // A value received earlier counts only as long as the account is eligible.
  const templateType = isEligible ? template : TemplatePickers.NONE;
  const chosenUse = isEligible ? user : UserPickers.NONE;
  // A stored use wins. Without one, the template `research` gives `school`, and no template at all
  // gives `none`.
  const userType = chosenUse === UserPickers.NONE ? impliedUse(templateType) : chosenUse;
  // Keeps the same object while both values stay the same, so the effect in `SelectionFollower`
  // doesn't set the provider's state on each render.
  return useMemo(() => ({ templateType, userType }), [templateType, userType]);
}

export function SelectionFollower({ onChange }: { onChange(selection: Selection): void }): null {
  const selection = useGetPersonalizationSelection();
  useEffect(() => onChange(selection), [onChange, selection]);
  return null;
}
