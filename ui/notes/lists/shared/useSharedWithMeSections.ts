/*
 * Subscribes to what is shared with the user and turns it into sections by the chosen option and
 * direction. Memberships and invitations are joined into one array, which the function picked from
 * `arrange` sorts and groups. Data that has already arrived takes precedence over loading and
 * failure, so the list stays in view during both.
 */
import { useMemo } from 'react';
import { createLogger } from '../../../../core/logger';
import {
  MetricName,
  SharedWithMeListSortOption as Option,
  sharedWithMeQuery,
  UserPreferenceKeys,
  UserServiceLevel,
  useLoadStartedMeasurement,
  useOrderPreference,
  userServiceLevelQuery,
  useSharedWithMeListSortPreference,
  useSubscription,
  useSubscriptionWithMeasurement,
} from '../../../data';
import {
  type SharedItem,
  type SharedSection,
  sectionsByDate,
  sectionsBySharer,
  sectionsByTitle,
} from './sections';

/**
 * All are called with the same arguments. The arrangements by person and by title take just the
 * first two and ignore whether the account is a business one.
 */
const arrange: Record<Option, typeof sectionsByDate> = {
  [Option.Date]: sectionsByDate,
  [Option.SharedBy]: sectionsBySharer,
  [Option.Title]: sectionsByTitle,
};
const logger = createLogger('ui');

interface Shared {
  sectionData: readonly SharedSection[];
  loading: boolean;
  hasFailed: boolean;
  isSelectedSharedBy: boolean;
}
/** What others share with the user, arranged as he has chosen. */
export function useSharedWithMeSections(): Shared {
  const isBusiness = useSubscription(userServiceLevelQuery).data === UserServiceLevel.Business;
  const parentMeasurement = useLoadStartedMeasurement(MetricName.SharedWithMeListLoadStart);
  const {
    result: { data, loading, error },
  } = useSubscriptionWithMeasurement(
    {
      parentMeasurement,
      // A missing list is measured as 0.
      params: ({ invitations, memberships }) => ({
        inviteCount: invitations?.length ?? 0,
        membershipsCount: memberships?.length ?? 0,
      }),
    },
    sharedWithMeQuery,
  );
  const order = useOrderPreference(UserPreferenceKeys.SharedWithMeListIsAscendingSortOrder);
  const option = useSharedWithMeListSortPreference();
  // Kept until data or a preference changes, because the list resets its lines and checks its
  // remembered offers whenever this array is a new one.
  const sectionData = useMemo(() => {
    if (!data) return [];
    const { memberships, invitations } = data;
    // With one list missing, the other isn't shown alone: the result is empty, the same as when
    // nothing is shared.
    if (!memberships || !invitations) {
      logger.debug('A list is missing in what is shared:', data);
      return [];
    }
    const items = [...memberships, ...invitations] as SharedItem[];
    // Needed for sorting by title, which would otherwise return a section that counts 0 notebooks
    // and 0 notes and so keep the empty state away.
    if (items.length === 0) return [];
    // An option without an entry falls back to sorting by date.
    return (arrange[option] ?? sectionsByDate)(items, order, isBusiness);
  }, [data, option, order, isBusiness]);
  // An error counts as failure only without data. `isSelectedSharedBy` waits for data as well.
  return {
    sectionData,
    loading: loading && !data,
    hasFailed: error !== undefined && !data,
    isSelectedSharedBy: data !== undefined && option === Option.SharedBy,
  };
}
