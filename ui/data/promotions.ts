/**
 * Counts how often the user has seen something, such as a tour or a hint. The service keeps these counts for all devices.
 */
import { useEffect, useMemo } from 'react';
import { catchError, EMPTY, filter, map, merge, Subject, takeWhile } from 'rxjs';
import { createLogger } from '../../core/logger';
import { getIsProduction } from './build';
import { type Live, useSubscription } from './client';
import { promotionMarkShownMutation, promotionShownCountQuery } from './documents/account';
import { toVelloraObservableV2, useObservable } from './observables';
import { UserPreferenceKeys, usePromotionOverride, useUserPreferences } from './preferences';
import { PromotionID } from './promotionIDs';

const logger = createLogger('promotions');

export const getNodeID = (id: string): string => `Promotion:${id}`;
const variables = (id: string) => ({ id: getNodeID(id) });

/** What was shown in this run, so that it counts before the data layer has answered. */
const promotionSubject = new Subject<string>();

/** Never fails, so callers needn't wait for it. */
export async function updatePromotionStatus(id: string): Promise<void> {
  promotionSubject.next(id);
  try {
    const isMarked = await promotionMarkShownMutation.execute({ promotion: getNodeID(id) });
    if (!isMarked) logger.warn('Failed marking promotion as shown', id);
  } catch (error) {
    logger.error('Error updating promotion status:', error);
  }
}
export const getPromotionShownCount = (id: string): Promise<number> =>
  promotionShownCountQuery.execute(variables(id));

const orThrow = <D>(result: Live<D>): Live<D> => {
  if (result.error) throw result.error;
  return result;
};
/** Emits false until the moment was shown, and then true at the end. If the query fails, it ends without a value. */
export const hasCompletedPromotionObservable = (id: string) =>
  merge(
    toVelloraObservableV2(promotionShownCountQuery, variables(id)).pipe(map(orThrow)),
    promotionSubject.pipe(
      filter((marked) => marked === id),
      map(() => ({ loading: false, data: 1 })),
    ),
  ).pipe(
    catchError(() => EMPTY),
    filter(({ loading }) => !loading),
    map(({ data = 0 }) => data > 0),
    takeWhile((isShown) => !isShown, true),
  );

type Overrides = Readonly<Record<string, number>>;
/** A count that a developer has set in place of the real one. */
const useOverride = (id: string): number | undefined => {
  const [overrides] = usePromotionOverride();
  return getIsProduction() ? undefined : overrides?.[id];
};

/** Nothing while it isn't known. */
export function usePromotionCount(id: string): number | undefined {
  const { data } = useSubscription(promotionShownCountQuery, variables(id));
  return useOverride(id) ?? data;
}
export const useHasPromotionCount = (id: string, otherwise: boolean): boolean => {
  const count = usePromotionCount(id);
  return count === undefined ? otherwise : count > 0;
};
/** Whether it was shown, and whether that is known. Until then, it counts as shown. */
export function useHasSeenPromotionWithVerification(id: string): readonly [boolean, boolean] {
  const count = usePromotionCount(id);
  return [count !== 0, count !== undefined];
}
/** With `force`, the moment counts as seen, for example because its feature is off. */
export function useHasSeenPromotion(id: string, initial = false, force = false): boolean {
  const override = useOverride(id);
  const isSeen = useMemo(() => (force ? EMPTY : hasCompletedPromotionObservable(id)), [id, force]);
  const { value } = useObservable(isSeen, initial);
  if (force) return true;
  return override === undefined ? value : override > 0;
}
export const useSessionCount = () => usePromotionCount(PromotionID.SessionCount);

/** Outside production, showing something also raises the count that a developer has set. */
export function useUpdatePromotionOverrides(): void {
  const preferences = useUserPreferences();
  useEffect(() => {
    if (getIsProduction()) return;
    const key = UserPreferenceKeys.PromotionOverrideMap;
    const subscription = promotionSubject.subscribe((id) => {
      // Read it each time, since several things may be shown before the caller is drawn again.
      const overrides = preferences.valueFor(key) as Overrides | null | undefined;
      const count = overrides?.[id];
      if (count !== undefined) preferences.setValue({ ...overrides, [id]: count + 1 }, key);
    });
    return () => subscription.unsubscribe();
  }, [preferences]);
}
