/**
 * Who gets which first run. Undefined means not known yet; nothing starts until it is. Each
 * accessor subscribes to the data layer, so use them only once the first screen is there.
 */
import { useContext } from 'react';
import { isRecord } from '../../../core/immutable';
import { JexContext } from '../../account/split/JexContext';
import { AppConfigContext } from '../../app/shell/AppConfig';
import {
  CadenzoContext,
  CadenzoPropState,
  getClientGeneralAvailabilityDate,
  PromotionID,
  type PropertyRecord,
  useHasSeenOnboardingOnDevice,
  useHasSeenPromotionWithVerification,
  userCreatedTimeQuery,
  useSubscription,
} from '../../data';
import { host } from '../../kit';

/** The first runs by the number that the service gives. */
const FirstRun = {
  Base: 0,
  OneQuestionPersonalization: 1,
  TwoQuestionsPersonalization: 2,
  Gamification: 3,
} as const;

/** When new users were first asked how they use the app. */
const QUESTIONS_BEGAN = new Date(2020, 6, 8).getTime();

/** When the account was created. The service gives 0 if it doesn't know. */
export const useUserCreatedTime = (): number | undefined =>
  useSubscription(userCreatedTimeQuery).data || undefined;
export function useIsCreatedAfterJuly8th(): boolean | undefined {
  const created = useUserCreatedTime();
  return created === undefined ? undefined : created > QUESTIONS_BEGAN;
}

/**
 * Remembers the answer for each account, by its creation time: a first run that began within the first day must not break
 * off at the end of that day.
 */
const newAccounts = new Map<number, boolean>();
export function isWithinADay(created: number, now = Date.now()): boolean {
  const known = newAccounts.get(created);
  if (known !== undefined) return known;
  const nextDay = new Date(created);
  nextDay.setDate(nextDay.getDate() + 1);
  const isNew = now < nextDay.getTime();
  newAccounts.set(created, isNew);
  return isNew;
}
export function useIsWithinADayOfCreation(): boolean | undefined {
  const created = useUserCreatedTime();
  return created === undefined ? undefined : isWithinADay(created);
}
export function useUserCreatedAfterGeneralAvailability(): boolean | undefined {
  const { data, loading } = useSubscription(userCreatedTimeQuery);
  return loading ? undefined : (data ?? 0) > getClientGeneralAvailabilityDate();
}

/** Counts as seen until it is known. */
export function useHasAccountSeenAnyOBE(): { value: boolean; loading: boolean } {
  const [isOldSeen, isOldKnown] = useHasSeenPromotionWithVerification(PromotionID.OBEExistingUsers);
  const [isNewSeen, isNewKnown] = useHasSeenPromotionWithVerification(
    PromotionID.OnboardingExperienceForNewUsers,
  );
  const loading = !isOldKnown || !isNewKnown;
  return { value: loading || isOldSeen || isNewSeen, loading };
}

const GROUPS = [
  'template_pill',
  'common_props',
  'test_props',
  'microtemplate_toolbar',
  'unsupported_versions',
  'legacy_mobile_usage',
  'onboarding_experience_flags',
  'webview_timeout',
  'new_user_obe',
  'personalized_onboarding',
  'personalized_onboarding_props',
  'create_button_default',
];
/** Null stands for a group that the service couldn't work out. A missing group is fine: the service doesn't know it. */
export const hasCompleteHalcyonPropKeys = (properties: PropertyRecord | null | undefined): boolean =>
  properties != null && GROUPS.every((name) => properties[name] !== null);

/**
 * Which first run the service has chosen. Undefined until it has answered, since everybody would otherwise get the plain
 * one.
 */
function useFirstRun(): number | undefined {
  const { cadenzoProps, cadenzoPropState } = useContext(CadenzoContext);
  const { new_user_obe_v10_6: group } = cadenzoProps;
  const isKnown =
    cadenzoPropState === CadenzoPropState.ValidFetched && hasCompleteHalcyonPropKeys(cadenzoProps);
  if (!isKnown || !isRecord(group)) return undefined;
  // The other first runs are laid out for phones.
  return host().device.isTablet ? FirstRun.Base : (group.new_user_flow as number | undefined);
}
const useIsTested = (): boolean => Boolean(useContext(AppConfigContext).testEnvironment);

export function useIsRadicalOBEEligible(): boolean {
  const isTested = useIsTested();
  const isLate = useUserCreatedAfterGeneralAvailability();
  return useFirstRun() === FirstRun.Base && isLate === true && !isTested;
}
export function useIsPersonalizationOBEEligible(): boolean | undefined {
  const isTested = useIsTested();
  const flow = useFirstRun();
  const isLate = useUserCreatedAfterGeneralAvailability();
  const isAfterQuestions = useIsCreatedAfterJuly8th();
  if (isLate === undefined || isAfterQuestions === undefined) return undefined;
  const isAsked = flow === FirstRun.TwoQuestionsPersonalization;
  return isAsked && isLate && isAfterQuestions && !isTested;
}
export function useIsGamificationOBEEligible(): boolean {
  const isTested = useIsTested();
  return useFirstRun() === FirstRun.Gamification && !isTested;
}

/** The account is new and has had no introduction yet. */
export function useIsFirstRunDue(): boolean {
  const { jexVisible } = useContext(JexContext);
  const { value: hasSeenAny } = useHasAccountSeenAnyOBE();
  return useIsWithinADayOfCreation() === true && !hasSeenAny && !jexVisible;
}
/** The plain first run isn’t over. */
export function useNewUserOnboardingExperience(): boolean {
  const isDue = useIsFirstRunDue();
  const isEligible = useIsRadicalOBEEligible();
  const isAfterQuestions = useIsCreatedAfterJuly8th() === true;
  const hasDeviceSeen = useHasSeenOnboardingOnDevice();
  return isDue && isEligible && isAfterQuestions && !hasDeviceSeen;
}
