/*
 * Leads through four pages in a modal and remembers that they were shown. The modal owns the page
 * index: swipes and buttons change it through one debounced setter, and it flows back to the
 * carousel, the dots and the buttons. A view is recorded on mount. The system's close request and
 * the check mark both run `finish`, which records the dismissal, closes the modal, opens the list
 * of all notes and marks the series as done.
 */
import { useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useShowNoteList } from '../../app/shell/accessors';
import { sendNoteEditorEvent } from '../../app/shell/noteEditorEvent';
import { NoteListQuery, recordClientEvent } from '../../data';
import { type TextKey, textsOf } from '../../i18n';
import {
  BackIcon,
  balanced,
  Carousel,
  CheckIcon,
  fonts,
  GoIcon,
  HalcyonText,
  heldOpacity,
  host,
  type IconComponent,
  KitModal,
  space,
  useDebounced,
  useFontScale,
  useKeyboardHeight,
  useLockToPortrait,
  useResponsiveStylesheet,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { Drawing, type DrawingName } from '../drawings/Drawing';
import { PageDots } from '../PageDots';
import { useModalSeries } from './existingUser';

const text = textsOf('ExistingUserOnboardingExperience');
type Key = TextKey<'ExistingUserOnboardingExperience'>;
interface Step {
  key: string;
  title: Key;
  description?: Key;
  drawing: DrawingName;
}
/**
 * The order is that of the pages. The title of the first one also names the whole modal for screen
 * readers, so putting another step first changes that name too.
 */
const steps: readonly Step[] = [
  {
    key: 'Welcome',
    title: 'modalWelcomeTitle',
    description: 'modalWelcomeSubtitle',
    drawing: 'backWelcome',
  },
  { key: 'NoteCreation', title: 'modalContentCreationTitle', drawing: 'backCreate' },
  { key: 'Navigation', title: 'modalEasierNavigationTitle', drawing: 'backNavigate' },
  { key: 'Search', title: 'modalSmartSearchTitle', drawing: 'backSearch' },
];
const record = (action: 'view' | 'dismiss') =>
  recordClientEvent({ category: 'help', action, label: 'existing-user-welcome-modal' });

/** What is new for people who come from the older apps. The step back ends it as the check mark does. */
export function ExistingUserOnboardingExperienceModal({ dismissModal }: { dismissModal(): void }) {
  const { bgPrimaryColor } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { onDone } = useModalSeries();
  const showNoteList = useShowNoteList();
  const [current, setCurrent] = useState(0);
  // Swipes and buttons share this setter, so they are debounced together; `leading` asks for the
  // first call to act at once.
  const turnTo = useDebounced(setCurrent, 250, { leading: true });
  const { isTablet } = host().device;
  // Hooks have to run on every render, so the condition goes in as an argument instead of around
  // the call.
  useLockToPortrait(!isTablet);
  // Reduced to a boolean, so the effect below runs when the keyboard comes or goes and not at each
  // change of its height.
  const isKeyboardUp = useKeyboardHeight() > 0;
  useEffect(() => record('view'), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the note behind takes the keyboard again
  useEffect(() => {
    if (isTablet && host().os === 'ios') sendNoteEditorEvent('blur');
  }, [isTablet, isKeyboardUp]);

  // `onDone` sets the stored marks for the user and the device, after which `useModalSeries` no
  // longer calls for this modal. Leaving on the first page therefore counts as much as reaching
  // the last.
  const finish = () => {
    record('dismiss');
    dismissModal();
    showNoteList(NoteListQuery.allNotesQuery());
    onDone();
  };
  // Both steps are clamped, so a press too many can't leave the range: on the last page, index 3,
  // next gives min(4, 3) = 3.
  return (
    <KitModal animationType="fade" accessibilityLabel={text(steps[0]!.title)} onRequestClose={finish}>
      <View
        style={[styles.modal, { paddingTop: top, paddingBottom: bottom, backgroundColor: bgPrimaryColor }]}
      >
        <Carousel selectedIndex={current} onPageChanged={turnTo}>
          {steps.map((step) => (
            <ModalPage key={step.key} step={step} />
          ))}
        </Carousel>
        <NavigationSteps
          count={steps.length}
          current={current}
          onNext={() => turnTo(Math.min(current + 1, steps.length - 1))}
          onPrevious={() => turnTo(Math.max(current - 1, 0))}
          onDone={finish}
        />
      </View>
    </KitModal>
  );
}

const sheet = {
  words: {
    fontSize: { regularXRegularY: 24, compactAny: 16 },
    lineHeight: { regularXRegularY: 36, compactAny: 20 },
  },
} as const;
/**
 * One page, which scrolls if its content is too tall. It measures its own title after layout and
 * may render once more with a smaller one.
 */
function ModalPage({ step: { title, description, drawing } }: { step: Step }) {
  const { onboarding } = useTheme();
  const { width, height } = useWindowDimensions();
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  // Both directions have to be roomy: a window that is wide but low still gets the smaller title
  // and the narrower margins.
  const isLarge = !isHorizontalSizeCompact && !isVerticalSizeCompact;
  const usual = isLarge ? 32 : 24;
  // The factor on the title's size. It leaves 1 at most once per page, because `shrink` acts only
  // while it is 1; without that, each new layout could shrink the title again.
  const [share, setShare] = useState(1);
  const size = usual * share;
  // Large letters also make the drawing smaller. In a window 800 high and wide enough, it is 400 *
  // 390 / 400 = 390 wide at a scale of 1 and 260 at 1.5; below 1 the scale has no effect on it.
  const scale = useFontScale();
  /** A title of more than two lines gets smaller, unless the user has chosen large letters. */
  const shrink = (measured: number) => {
    // A line is 1.25 times the size of its letters, and rounding down absorbs the extra for short
    // titles. At 24, two lines measure 60 and give 2, so nothing happens; three measure 90 and
    // give 3, so the share becomes 2 / 3 and the size 16.
    const lines = Math.floor(measured / usual);
    if (scale <= 1 && share === 1 && lines > 2) setShare(2 / lines);
  };
  const { words } = useResponsiveStylesheet(sheet);
  const color = onboarding.textColor;
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingTop: height * 0.05 }]}>
      {/* It gives way to large letters, so that what they say is seen without scrolling. */}
      <Drawing name={drawing} width={Math.min(width, (height / (2 * Math.max(1, scale))) * (390 / 400))} />
      <HalcyonText
        role="heading"
        onLayout={({ nativeEvent }) => shrink(nativeEvent.layout.height)}
        style={[
          fonts.main.semiBold,
          balanced,
          styles.title,
          { color, fontSize: size, lineHeight: size * 1.25 },
        ]}
      >
        {text(title)}
      </HalcyonText>
      {description ? (
        <HalcyonText style={[balanced, words, { color, paddingHorizontal: width * (isLarge ? 0.25 : 0.15) }]}>
          {text(description)}
        </HalcyonText>
      ) : null}
    </ScrollView>
  );
}

interface StepsProps {
  count: number;
  current: number;
  onNext(): void;
  onPrevious(): void;
  onDone(): void;
}
/**
 * Keeps three children in the row on every page. On the first, an empty view of the same size
 * stands in for the back button; without it the dots would move to the left edge.
 */
function NavigationSteps({ count, current, onNext, onPrevious, onDone }: StepsProps) {
  const { primaryColor, iconTintColor } = useTheme();
  // The index counts from 0, so the last of four pages is 3. The spoken label adds 1 for people.
  const isLast = current === count - 1;
  return (
    <View style={styles.steps}>
      {current > 0 ? (
        <StepButton
          name={text('modalPreviousAccessibilityLabel')}
          Icon={BackIcon}
          color={iconTintColor}
          onPress={onPrevious}
        />
      ) : (
        <View style={styles.button} />
      )}
      <PageDots
        count={count}
        current={current}
        label={text('modalPagesAccessibilityLabel', { PAGE: current + 1, COUNT: count })}
      />
      {isLast ? (
        <StepButton name={text('modalDoneButton')} Icon={CheckIcon} color={primaryColor} onPress={onDone} />
      ) : (
        <StepButton
          name={text('seriesTooltipDefaultButtonNext')}
          Icon={GoIcon}
          color={primaryColor}
          onPress={onNext}
        />
      )}
    </View>
  );
}
/**
 * Shows an icon without words, so `name` is the only thing a screen reader can say about it.
 */
const StepButton = ({
  name,
  Icon,
  color,
  onPress,
}: {
  name: string;
  Icon: IconComponent;
  color: string;
  onPress(): void;
}) => (
  <Pressable
    role="button"
    accessibilityLabel={name}
    onPress={onPress}
    style={({ pressed }) => [styles.button, pressed && { opacity: heldOpacity }]}
  >
    <Icon color={color} />
  </Pressable>
);

/**
 * `button` also sizes the empty place on the first page, so a change to it keeps both sides of the
 * row equal.
 */
const styles = StyleSheet.create({
  modal: { flex: 1 },
  page: { flexGrow: 1, alignItems: 'center', paddingBottom: space.lg },
  title: { marginTop: space.xxl, marginBottom: space.sm, paddingHorizontal: space.xxl },
  steps: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.lg,
    paddingBottom: space.xl,
  },
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
