import { useEffect } from 'react';
import { View } from 'react-native';
import { next } from '../../../../base/onboardingFlow';
import {
  allTagsWithHierarchyQuery,
  useIsBusinessUser,
  useSubscription,
  useTransitionSafePush,
} from '../../../../data';
import { I18NTable, translate } from '../../../../i18n';
import {
  DoneButton,
  HeaderButtonsContainer,
  HeaderImageButton,
  OrbletAnchor,
  OrbletLocation,
  OverflowButton,
  PlusIcon,
  useLatest,
} from '../../../../kit';

interface Props {
  isEditMode: boolean;
  /** Opens what can be done with the list. */
  onPress(): void;
  onPressDone(): void;
  stopEditMode?: () => void;
  dismissHeader: boolean;
}
export function TagListNavigationButtons({
  isEditMode,
  onPress,
  onPressDone,
  stopEditMode,
  dismissHeader,
}: Props) {
  const push = useTransitionSafePush();
  const isBusiness = useIsBusinessUser();
  const { data: tags } = useSubscription(allTagsWithHierarchyQuery);
  const isEmpty = !!tags && !tags.some(({ refsCount }) => !isBusiness || refsCount > 0);
  const latestStop = useLatest(stopEditMode);
  useEffect(() => {
    // Nothing is left to edit.
    if (isEmpty) latestStop.current?.();
  }, [isEmpty, latestStop]);

  const options = translate(I18NTable.MainNavigation, 'tagOptionsAccessibilityLabel');
  if (dismissHeader) return <View style={{ height: 44 }} />;
  return (
    <HeaderButtonsContainer>
      {isEditMode ? (
        <DoneButton accessibilityLabel={options} onPress={onPressDone} />
      ) : (
        <>
          <OrbletAnchor
            orbletLocation={OrbletLocation.TagsListCreateTag}
            onPressOutside={next}
            style={{ justifyContent: 'center' }}
          >
            <HeaderImageButton
              image={PlusIcon}
              accessibilityLabel={translate(I18NTable.Actions, 'newTagActionTitle')}
              disabled={isBusiness}
              onPress={() => push('TagEditingStack')}
            />
          </OrbletAnchor>
          <OverflowButton accessibilityLabel={options} onPress={onPress} />
        </>
      )}
    </HeaderButtonsContainer>
  );
}
