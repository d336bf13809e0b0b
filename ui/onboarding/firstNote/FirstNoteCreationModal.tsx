import { useContext, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { InFrontContext } from '../../base/back';
import { tellFirstRun } from '../../base/firstRunAhead';
import { next } from '../../base/onboardingFlow';
import {
  PromotionID,
  recordClientEvent,
  UserPreferenceKeys,
  updatePromotionStatus,
  useDelay,
  usePromotionCount,
  useUserPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import { balanced, HalcyonText, KitModal, space, useLatest, useTheme } from '../../kit';
import { ContinueButton } from '../firstRun/PickerList';
import { MicrotemplateToolbar, MicrotemplateToolbarItem } from '../microtemplates/ItemRow';
import { type MicrotemplateItem, useMicrotemplateItems } from '../microtemplates/items';
import { OnboardingPage } from '../OnboardingPage';
import { FirstNoteCreationAnimation } from './FirstNoteCreationAnimation';
import { useFirstNoteCreationModal } from './lessons';

/**
 * Whether the greeting should be shown (undefined until that is known), and what to call at its end. It counts as shown even
 * if it was cut short.
 */
export function useFirstNoteCreationAnimation(): { active: boolean | undefined; onFinish(): void } {
  const [isFinished, setIsFinished] = useState(false);
  const isFirstNote = useFirstNoteCreationModal();
  const shown = usePromotionCount(PromotionID.OBEFirstNoteModalAnimationShown);
  return {
    active: !isFinished && (shown === undefined ? undefined : isFirstNote && shown === 0),
    onFinish() {
      void updatePromotionStatus(PromotionID.OBEFirstNoteModalAnimationShown);
      setIsFinished(true);
    },
  };
}

/** Names what will be made. */
export const NoteEditorModalCallToAction = ({
  item,
  onPressCta,
}: {
  item?: MicrotemplateItem;
  onPressCta(): void;
}) =>
  item?.callToAction ? (
    <ContinueButton onPress={onPressCta} style={{ minHeight: 44 }}>
      {item.callToAction}
    </ContinueButton>
  ) : null;

/** How long to wait until it is known whether the greeting comes first. Otherwise the offers would flash before it. */
const LONGEST_QUESTION_MS = 1000;
/**
 * How long the new note takes to slide in. Meanwhile this page covers the empty list, but the note can already be written
 * in.
 */
const COMING_IN_MS = 400;

interface Props {
  dismissModal(): void;
}
/** Offers what a first note could be, each with a finished one. */
export function FirstNoteCreationModal({ dismissModal }: Props) {
  const { textColor } = useTheme().personalizedOnboarding;
  const items = useMicrotemplateItems({ isOnToolbar: false });
  const [chosenKey, setChosenKey] = useState(items[0]?.key);
  const chosen = items.find(({ key }) => key === chosenKey);
  const splash = useFirstNoteCreationAnimation();
  useEffect(
    () => recordClientEvent({ category: 'note', action: 'view', label: 'first-note-microtemplate-modal' }),
    [],
  );
  const [isLeaving, setIsLeaving] = useState(false);
  const leave = useLatest(dismissModal);
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => {
      setIsLeaving(false);
      leave.current();
    }, COMING_IN_MS);
    return () => clearTimeout(timer);
  }, [isLeaving, leave]);
  const isInFront = useContext(InFrontContext) && !isLeaving;
  const isLate = useDelay(LONGEST_QUESTION_MS);
  if (splash.active === undefined && !isLate) return null;
  return (
    <InFrontContext.Provider value={isInFront}>
      <KitModal animationType="slide" onShow={tellFirstRun} onRequestClose={dismissModal}>
        {/* The splash covers it, also for keys and screen readers. A second press would pass over the next step. */}
        <View {...({ inert: splash.active || isLeaving } as object)} style={{ flex: 1 }}>
          <OnboardingPage
            title={textsOf('Microtemplates')('modalTitle')}
            foot={
              <NoteEditorModalCallToAction
                item={chosen}
                onPressCta={() => {
                  setIsLeaving(true);
                  next(chosen);
                }}
              />
            }
          >
            <MicrotemplateToolbar
              items={items.map((item) => ({ ...item, focused: item === chosen }))}
              render={(item) => (
                <MicrotemplateToolbarItem
                  item={item}
                  whiteIconOnlyWhenFocus
                  onPress={() => setChosenKey(item.key)}
                />
              )}
            />
            {chosen && (
              <View style={styles.chosen}>
                {chosen.Preview && <chosen.Preview />}
                <HalcyonText look="body" style={[balanced, styles.description, { color: textColor }]}>
                  {chosen.description}
                </HalcyonText>
              </View>
            )}
          </OnboardingPage>
        </View>
        {splash.active && <FirstNoteCreationAnimation onFinish={splash.onFinish} />}
      </KitModal>
    </InFrontContext.Provider>
  );
}

/** On tablets nothing follows the second note: the buttons are shown right after the first. */
export function FirstNoteCreationTabletModal({ dismissModal }: Props) {
  const preferences = useUserPreferences();
  return (
    <FirstNoteCreationModal
      dismissModal={() => {
        preferences.setValue(true, UserPreferenceKeys.PostSecondNoteCreationAnimationShown);
        dismissModal();
      }}
    />
  );
}

const styles = StyleSheet.create({
  chosen: { alignItems: 'center', gap: space.xl, paddingTop: space.sm, paddingHorizontal: space.lg },
  description: { paddingHorizontal: space.lg },
});
