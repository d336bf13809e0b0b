/*
 * Shows the spaces that aren't invite-only in a list that can be searched, sorted and reloaded.
 * The service's answer passes through useDirectory, which drops overtaken answers, and then
 * through useWithOwnStatus, which corrects each status from the memberships on the device; the
 * result is searched and handed to TitledList. A row calls reload after joining or asking for
 * access, so the list is fetched anew instead of being edited in place. At most one row is open,
 * and its height is kept in the screen because the list asks for row heights from outside the
 * rows.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { sleep } from '../../../../core/promises';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { usePullToRefresh } from '../../../base/pullToRefresh';
import {
  type Answered,
  collectionListSpacesQuery,
  IndexOrderType,
  isMemberOf,
  UserPreferenceKeys,
  useIsInternetReachable,
  useOrderPreference,
  useSubscription,
  useWorkspaceDirectorySortPreference,
  WorkspacesDirectoryQuery,
} from '../../../data';
import { WorkspaceSortField } from '../../../data/schemaEnums.generated';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { CtaButtonSecondary, EmptyStateContent, space, useTheme, useWork } from '../../../kit';
import { TitledList } from '../../../notes/TitledList';
import { SpaceListButtons } from '../SpaceListButtons';
import { findSpaces, SpaceSearchHeader } from '../SpaceSearchHeader';
import { SpaceDirectoryRow, useDirectoryRowHeight } from './SpaceDirectoryRow';

const logger = createLogger('ui');
const text = textsOf('SpaceDirectory');

/**
 * The least time the retry button stays busy, not a limit: a reload that fails after 5 ms keeps it
 * disabled for 500 ms, one that takes 2 seconds for 2 seconds.
 */
const LEAST_REFRESH_MS = 500;

type Entries = Answered<typeof WorkspacesDirectoryQuery>;

/** Fetched when the screen opens, in another order, and when the user asks for it. */
function useDirectory() {
  const sortField = useWorkspaceDirectorySortPreference();
  const sortOrder = useOrderPreference(UserPreferenceKeys.WorkspaceDirectoryIsAscendingSortOrder);
  // Undefined means that no answer has come yet, an empty list that there are no spaces. The
  // screen needs the difference for the count in its header and to tell whether a failure leaves
  // it with nothing to show.
  const [entries, setEntries] = useState<Entries>();
  const [hasFailed, setHasFailed] = useState(false);
  // Counts the requests across all versions of reload, so a change of order can't bring back an
  // older answer. If request 1 answers after request 2 has started, 1 differs from 2 and is
  // dropped. It is a ref because counting must not render the screen again.
  const latest = useRef(0);
  const reload = useCallback(async () => {
    const turn = ++latest.current;
    try {
      const found = await WorkspacesDirectoryQuery.execute({ sortField, sortOrder });
      // Ignores the answer to an earlier question, which may be in another order.
      if (turn !== latest.current) return;
      setEntries(found ?? []);
      setHasFailed(false);
    } catch (error) {
      logger.error('Error fetching space directory list :', error);
      // The failure of an overtaken request is logged but doesn't count. Since nothing is thrown
      // on, callers may drop the promise or wait for it without catching.
      if (turn === latest.current) setHasFailed(true);
    }
  }, [sortField, sortOrder]);
  // A new sort preference makes a new reload, which runs this effect again. The void keeps the
  // promise from being returned to React, which expects a cleanup function or nothing.
  useEffect(() => void reload(), [reload]);
  const listed = entries?.filter((one) => one.workspaceType !== 'INVITE_ONLY');
  return { entries: useWithOwnStatus(listed), hasFailed, reload };
}

/** The device knows earlier than the directory which spaces the user has joined or left. */
function useWithOwnStatus(entries: Entries | undefined): Entries | undefined {
  const { data: spaces } = useSubscription(collectionListSpacesQuery, {
    sortField: WorkspaceSortField.Label,
    sortOrder: IndexOrderType.Asc,
  });
  // Until the device's own list is there the directory's statuses stand. Taking it for empty would
  // turn each MEMBER entry into one to join.
  if (!spaces) return entries;
  const own = new Set(spaces.filter(isMemberOf).map(({ id }) => id));
  // The device decides about membership alone. A space it knows as joined becomes MEMBER, even
  // from PENDING; other statuses that aren't MEMBER stay. If only the directory says MEMBER, the
  // user has left, and the status follows from the type: OPEN gives OPEN, and the rest
  // DISCOVERABLE, as invite-only spaces are already filtered out.
  return entries?.map((entry) => {
    if (own.has(entry.id)) return { ...entry, accessStatus: 'MEMBER' };
    if (entry.accessStatus !== 'MEMBER') return entry;
    return { ...entry, accessStatus: entry.workspaceType === 'OPEN' ? 'OPEN' : 'DISCOVERABLE' };
  });
}

export const SpaceDirectory: Screen = () => {
  useBar({
    title: translate(I18NTable.Collections, 'spaceDirectory'),
    buttons: <SpaceListButtons screenName="spaceDirectory" />,
    isList: true,
  });
  const { emptyStateAssets } = useTheme();
  const height = useDirectoryRowHeight();
  // The open row and its height, which starts as that of a closed row and is replaced once the row
  // has measured itself. A measured 95 is stored as 96, and the list takes the larger of that and
  // the closed height, so a short description never makes a row shrink.
  const [opened, setOpened] = useState<{ id: string; height: number }>();
  const [search, setSearch] = useState('');
  const { entries, hasFailed, reload } = useDirectory();
  // Without a network this fails at once, so it waits a little to show that something was tried.
  const [reloadVisibly, isReloading] = useWork(() => Promise.all([reload(), sleep(LEAST_REFRESH_MS)]));
  // Only a definite false counts as offline; while reachability is unknown the list is shown as
  // usual.
  const isOffline = useIsInternetReachable() === false;
  const refresh = usePullToRefresh();
  // The effect also runs when refreshing ends, hence the check.
  useEffect(() => {
    if (refresh.refreshing) void reload();
  }, [refresh.refreshing, reload]);
  // Loads the list again when the network is back.
  useEffect(() => {
    if (!isOffline) void reload();
  }, [isOffline, reload]);

  // Being offline hides even a list that was already fetched, while a failed reload hides nothing
  // as long as earlier entries are there to show.
  const isUnavailable = isOffline || (hasFailed && !entries);
  const shown = isUnavailable ? [] : findSpaces(entries ?? [], search);
  return (
    <TitledList
      refresh={refresh}
      header={
        isUnavailable ? null : (
          <SpaceSearchHeader search={search} onSearch={setSearch} count={entries && shown.length} />
        )
      }
      data={shown}
      keyOf={({ id }) => id}
      rowHeight={({ id }) => (id === opened?.id ? Math.max(height, opened.height) : height)}
      renderItem={(entry) => {
        const { id } = entry;
        const isOpen = id === opened?.id;
        return (
          <SpaceDirectoryRow
            entry={entry}
            onChanged={reload}
            isOpen={isOpen}
            onToggle={() => setOpened(isOpen ? undefined : { id, height })}
            onHeight={(needed) => setOpened({ id, height: needed + 1 })}
          />
        );
      }}
      empty={
        isUnavailable ? (
          <EmptyStateContent
            image={emptyStateAssets.offlineSrc()}
            mainText={text('spaceDirectoryDownloadErrorTitle')}
            secondaryText={text('spaceDirectoryDownloadErrorDescription')}
            buttonView={
              <View style={{ marginTop: space.lg }}>
                <CtaButtonSecondary
                  text={text(isReloading ? 'spaceDirectoryRefreshingLabel' : 'spaceDirectoryRefreshButton')}
                  disabled={isReloading}
                  onPress={reloadVisibly}
                />
              </View>
            }
          />
        ) : null
      }
    />
  );
};
