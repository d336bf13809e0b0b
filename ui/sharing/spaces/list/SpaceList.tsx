/*
 * Lists the spaces the user is a member of, each with its number of members, and leads on to the
 * directory and to making a new space. The spaces come from a sorted subscription, are reduced to
 * the user's own and then searched by name. Someone without spaces gets an introduction with two
 * buttons in place of the search field and the rows at the end, unless the screen was opened for
 * searching.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useShowSpace } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import {
  gql,
  isMemberOf,
  UserPreferenceKeys,
  useOrderPreference,
  useSpaceListSortPreference,
  useSubscription,
  useTransitionSafeNavigate,
  useTransitionSafePush,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  BusinessIcon,
  CtaButtonSecondary,
  EmptyStateContent,
  HalcyonText,
  PeopleIcon,
  PlaceRow,
  PlusIcon,
  SpaceIcon,
  space,
  useNavigation,
  usePlaceRowHeight,
  useTheme,
} from '../../../kit';
import { TitledList } from '../../../notes/TitledList';
import { useKeptData } from '../../../notes/useKeptData';
import { SpaceListButtons } from '../SpaceListButtons';
import { findSpaces, SpaceSearchHeader } from '../SpaceSearchHeader';

const logger = createLogger('ui');
const text = textsOf('SpaceList');
const actions = textsOf('Actions');
const buttonWidth = 280;

/**
 * The memberships are asked for only to be counted, so their ids are enough. The query doesn't
 * filter by membership; the screen does that with isMemberOf.
 */
const spacesWithMembersQuery = gql(`query ($sortField: WorkspaceSortField!, $sortOrder: IndexOrderType!) {
  WorkspaceList(sorts: { field: $sortField, order: $sortOrder }) {
    list { id label accessStatus memberships { ... on Membership { id } } }
  }
}`);

function useSpaces() {
  const sortField = useSpaceListSortPreference();
  const sortOrder = useOrderPreference(UserPreferenceKeys.SpaceListIsAscendingSortOrder);
  const { data, error } = useKeptData(useSubscription(spacesWithMembersQuery, { sortField, sortOrder }));
  // In an effect so that an error is logged once and not again with each render, for example while
  // the user types a search.
  useEffect(() => {
    if (error) logger.error('Error loading spaces: ', error);
  }, [error]);
  // An error counts as a failure only when there is nothing to show; with data at hand the list
  // stays and the error is just logged.
  return { spaces: data, hasFailed: !!error && !data };
}

interface SpaceRowProps {
  label: string;
  memberCount: number;
  onPress(): void;
}
/**
 * On the screen the count is a bare number beside an icon, so the accessibility label says it in
 * words after the name.
 */
function SpaceRow({ label, memberCount, onPress }: SpaceRowProps) {
  const { list } = useTheme();
  return (
    <PlaceRow
      Icon={SpaceIcon}
      label={label}
      accessibilityLabel={`${label}, ${text('spaceMembersText', { N: memberCount })}`}
      onPress={onPress}
    >
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.sm, marginStart: 'auto' }}>
        <PeopleIcon size={18} color={list.creationTitleColor} />
        <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
          {memberCount}
        </HalcyonText>
      </View>
    </PlaceRow>
  );
}

export const SpaceList: Screen = () => {
  const navigation = useNavigation<'SpaceList'>();
  const title = translate(I18NTable.Collections, 'spaces');
  useBar({ title, hasLargeTitle: true, buttons: <SpaceListButtons screenName="spaceList" /> });
  const { list, emptyStateAssets } = useTheme();
  // Given to the list and also to the two rows in the footer, which are wrapped in views of this
  // height to match the spaces above them.
  const height = usePlaceRowHeight();
  const [search, setSearch] = useState('');
  const { spaces: known, hasFailed } = useSpaces();
  // Stays undefined until the spaces are known, which keeps loading apart from having none.
  const spaces = known?.filter(isMemberOf);
  const push = useTransitionSafePush();
  const navigate = useTransitionSafeNavigate();
  const showSpace = useShowSpace();
  const createSpace = () => push('SpaceEditingStack');
  const showDirectory = () =>
    navigate({ routeName: 'SpaceDirectory', params: { isBackButtonVisible: true } });

  const shown = findSpaces(spaces ?? [], search);
  // Judged by all of the user's spaces and not by the search result. With 5 spaces and a search
  // that finds none, the header stays and the search can be changed. With no spaces, the header
  // and footer appear only if the screen was opened with isSearchBarFocus.
  const isBare = !spaces?.length && !navigation.getParam('isSearchBarFocus', false);
  // The introduction also requires that the spaces are known. While they load the screen counts as
  // bare, so it has neither header nor footer, but it doesn't yet claim that there are no spaces.
  return (
    <TitledList
      title={title}
      header={isBare ? null : <SpaceSearchHeader search={search} onSearch={setSearch} count={shown.length} />}
      data={shown}
      keyOf={({ id }) => id}
      rowHeight={height}
      renderItem={({ id, label, memberships }) => (
        <SpaceRow label={label ?? ''} memberCount={memberships.length} onPress={() => showSpace(id)} />
      )}
      footer={
        isBare ? null : (
          <>
            <View style={{ height }}>
              <PlaceRow
                Icon={BusinessIcon}
                label={actions('spaceDirectoryNavigationTitle')}
                onPress={showDirectory}
              />
            </View>
            <View style={{ height }}>
              <PlaceRow
                Icon={PlusIcon}
                label={actions('newSpaceActionTitle')}
                tint={list.creationTitleColor}
                divider="none"
                onPress={createSpace}
              />
            </View>
          </>
        )
      }
      empty={
        isBare && spaces ? (
          <EmptyStateContent
            image={emptyStateAssets.emptySpacesSrc()}
            imageAccessibilityLabel={text('emptyStateImageAccessibilityLabel')}
            mainText={text('emptyStateDescriptionMain')}
            secondaryText={text('emptyStateDescriptionSub')}
            buttonView={
              <View style={{ width: buttonWidth, marginTop: space.lg, gap: space.lg }}>
                <CtaButtonSecondary text={actions('createSpaceActionTitle')} onPress={createSpace} />
                <CtaButtonSecondary text={actions('spaceDirectoryNavigationTitle')} onPress={showDirectory} />
              </View>
            }
          />
        ) : null
      }
      hasFailed={hasFailed}
    />
  );
};
