/*
 * Shows the styles of the creation button twice, as a carousel of films and as a group of radio
 * cards, and keeps both in step with the style in use. A press on a card stores the style and
 * scrolls the carousel to it. A swipe goes the other way: once the carousel rests, the page in
 * view becomes the style, and an event is sent. As scrolling by code causes scroll events too, the
 * time of the last such move is kept, and what comes shortly after it is ignored.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { CreationButton, useCreationButton } from '../../create';
import { useCreationButtonSelectionPreference } from '../../data';
import { type TextKey, textsOf } from '../../i18n';
import {
  Colors,
  corners,
  HalcyonText,
  SettingsRow,
  sideKeys,
  space,
  useDebounced,
  useNavigation,
  useTheme,
} from '../../kit';
import { SettingsList } from '../settings/SettingsList';
import { AnimatedPreview } from './AnimatedPreview';
import { besideCards, Dot, SettingsCard } from './controls';
import { sendSwipeEvent } from './events';
import { filmOf } from './films';

const text = textsOf('Settings');

/**
 * The order here is that of the pages, the dots and the cards. Scroll offsets are turned into
 * styles, and back, by the index in this list.
 */
const names: readonly [CreationButton, TextKey<'Settings'>][] = [
  [CreationButton.Default, 'createButtonDefault'],
  [CreationButton.SplitNote, 'createButtonSplitNote'],
  [CreationButton.Crescent, 'createButtonCrescent'],
  [CreationButton.Pancake, 'createButtonPancake'],
  [CreationButton.BottomsUp, 'createButtonBottomsUp'],
  [CreationButton.Orbs, 'createButtonOrbs'],
  [CreationButton.AndroidFab, 'createButtonAndroidFab'],
];
/**
 * Built once, outside the component, so that each film function stays the same between renders. A
 * new function each time would defeat the memo around AnimatedPreview.
 */
const offered = names.map(([style, name]) => ({ style, name, film: () => filmOf(style) }));

/** A little longer than the time between two events while the carousel moves. */
const SETTLED_MS = 150;
/** The carousel may move this long by itself, past other styles. */
const MOVING_MS = 1000;

/** Lets people choose the style of the button for new things. The next screen chooses what it offers. */
export const CreationButtonSettings: Screen = () => {
  useBar({ title: text('createButton') });
  const { navigate } = useNavigation<'CreationButtonSettings'>();
  const { list, primaryColor } = useTheme();
  const style = useCreationButton();
  const setStyle = useCreationButtonSelectionPreference(true);
  const { width } = useWindowDimensions();
  // This is state and not a ref, because the layout effect below has to run again once the
  // ScrollView exists.
  const [carousel, setCarousel] = useState<ScrollView | null>(null);
  // The width of the window is a first guess, until onLayout reports the real width of the
  // carousel.
  const [pageWidth, setPageWidth] = useState(width);
  // The offset at which a style's page begins. Crescent has index 2, so with pages 400 wide it
  // begins at 800.
  const placeOf = (wanted: CreationButton) => offered.findIndex((each) => each.style === wanted) * pageWidth;
  // When code last moved the carousel. The initial value lies infinitely far back, so by itself it
  // holds nothing up.
  const movedAt = useRef(Number.NEGATIVE_INFINITY);
  const move = (to: CreationButton, animated: boolean) => {
    // Noted before the scroll starts, so that the events it causes already find the new time.
    movedAt.current = performance.now();
    carousel?.scrollTo({ x: placeOf(to), animated });
  };
  // Sends no event, unlike a swipe. The style is stored at once and doesn't wait for the carousel
  // to arrive.
  const show = (next: CreationButton) => {
    setStyle(next);
    move(next, true);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: it begins at the style in use, and stays there when the window changes
  useLayoutEffect(() => move(style, false), [carousel, pageWidth]);
  // Acts when no scroll event has come for SETTLED_MS. The offset is rounded to the nearest page:
  // with pages 400 wide, 590 gives index 1 and 620 gives index 2.
  const settle = useDebounced((x: number) => {
    const next = offered[Math.round(x / pageWidth)]?.style;
    // An offset beyond either end finds no style. The style in use needs no second store or event.
    // Within MOVING_MS of a move by code, the pages passed on the way must not replace the style
    // that was pressed.
    if (next === undefined || next === style || performance.now() - movedAt.current < MOVING_MS) return;
    setStyle(next);
    sendSwipeEvent(next);
  }, SETTLED_MS);
  // Just the preview of the style in use plays. The dots are hidden from screen readers, as the
  // radio group already tells which style is selected. The last row hands the style on, because
  // the next screen stores it again when it saves.
  return (
    <SettingsList>
      <HalcyonText style={[styles.text, { color: list.subtitleColor }]}>
        {text('createNoteTitle')}
      </HalcyonText>
      <ScrollView
        ref={setCarousel}
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={100}
        onLayout={({ nativeEvent }) => setPageWidth(nativeEvent.layout.width)}
        onScroll={({ nativeEvent }) => settle(nativeEvent.contentOffset.x)}
        contentContainerStyle={{ paddingVertical: space.xs }}
        style={{ flexGrow: 0 }}
      >
        {offered.map((each) => (
          <AnimatedPreview
            key={each.style}
            lottie={each.film}
            isFocused={each.style === style}
            margin={space.lg}
            scrollViewWidth={pageWidth}
          />
        ))}
      </ScrollView>
      <View aria-hidden style={styles.dots}>
        {offered.map((each) => (
          <Dot key={each.style} color={each.style === style ? primaryColor : Colors.Gray80} />
        ))}
      </View>
      <View
        {...sideKeys}
        role="radiogroup"
        accessibilityLabel={text('createNoteStyles')}
        style={styles.cards}
      >
        {offered.map((each) => (
          <View key={each.style} style={styles.half}>
            <SettingsCard
              style={{ flexGrow: 1 }}
              text={text(each.name)}
              svg={() => <ButtonDrawing style={each.style} />}
              selected={each.style === style}
              onPress={() => show(each.style)}
            />
          </View>
        ))}
      </View>
      <SettingsRow
        text={text('buttonActions')}
        showRightArrow
        showDividerBelow={false}
        onPress={() => navigate('CreationButtonContentSettings', { initalButtonSelection: style })}
      />
    </SettingsList>
  );
};

/** The button as it looks before it opens. */
function ButtonDrawing({ style }: { style: CreationButton }) {
  // These two share a wide button, and SplitNote adds a part divided off at its end. The remaining
  // styles are drawn with a round one.
  if (style === CreationButton.Default || style === CreationButton.SplitNote)
    return (
      <View style={styles.button}>{style === CreationButton.SplitNote && <View style={styles.split} />}</View>
    );
  // Orbs has a smaller circle on both sides, and AndroidFab sits at the end of the row. Crescent,
  // Pancake and BottomsUp look alike while closed.
  const isAtSide = style === CreationButton.AndroidFab;
  return (
    <View style={[styles.row, isAtSide && styles.atSide]}>
      {style === CreationButton.Orbs && <View style={[styles.round, styles.small]} />}
      <View style={styles.round} />
      {style === CreationButton.Orbs && <View style={[styles.round, styles.small]} />}
    </View>
  );
}

/**
 * Two halves fill a line, so the seven cards take four lines. The row of a drawing needs its full
 * width: the card centres its content, and a narrower row would leave atSide no room to push the
 * circle to the end.
 */
const styles = StyleSheet.create({
  text: { padding: space.lg },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: space.sm, paddingVertical: space.lg },
  cards: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: besideCards },
  half: { width: '50%', flexDirection: 'row' },
  button: {
    width: 96,
    height: 32,
    alignItems: 'flex-end',
    borderWidth: 1,
    borderColor: 'white',
    borderRadius: corners.round,
    backgroundColor: Colors.QuilldexGreen,
  },
  row: { width: '100%', flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.sm },
  atSide: { justifyContent: 'flex-end', paddingEnd: space.lg },
  round: { width: 40, height: 40, borderRadius: corners.round, backgroundColor: Colors.QuilldexGreen },
  small: { width: 32, height: 32, opacity: 0.6 },
  split: { width: 28, height: '100%', borderStartWidth: 1, borderStartColor: 'white' },
});
