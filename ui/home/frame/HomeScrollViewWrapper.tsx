/*
 * Puts Home together: the texts of the header, the widgets or what stands in for them, and the two
 * ways to the screen for arranging. Whether onPressIconAndFooter is given decides between the real
 * Home and a preview, and customizeBy carries that choice to the header and the footer. The
 * widgets are drawn in two steps, the first few at once and the rest after the first screen is
 * shown.
 */
import { memo } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { isFirstScreenShown } from '../../base/firstScreen';
import { recordClientEvent, useClock, userDisplayNamesQuery, useSubscription } from '../../data';
import { textsOf } from '../../i18n';
import { barFontScale, EmptyStateContent, fonts, HalcyonText, looks, space, useTheme } from '../../kit';
import type { PictureAddress } from '../background/HomePicture';
import { CustomizeIconHint } from '../hints/hints';
import { useWidgetLabels } from '../useWidgetLabels';
import type { WidgetRecord } from '../widgets';
import { EmptyHome, WidgetsInARow } from './drawings';
import { dateLineAt, greetingAt } from './greeting';
import { HomeParallaxScrollView } from './HomeParallaxScrollView';
import { lateWidgets } from './lateWidgets';

const text = textsOf('Home');

/** As many as a phone shows at first. The others wait until there is something to read. */
const FIRST_WIDGETS = 2;

interface Props {
  enabledWidgets: readonly WidgetRecord[];
  background: PictureAddress | null;
  /** Opens the screen for arranging Home. Without this, it is a preview in which nothing can be pressed. */
  onPressIconAndFooter?: (() => void) | undefined;
  isLoading: boolean;
}

/** All of Home: the greeting, one widget after the other, and the way to arrange them. */
export function HomeScrollViewWrapper({
  enabledWidgets,
  background,
  onPressIconAndFooter,
  isLoading,
}: Props) {
  // Both lines of the header stay empty while the name loads. Otherwise the greeting would appear
  // without the name and then change.
  const { data: user, loading } = useSubscription(userDisplayNamesQuery);
  const greeting = useClock((now) => greetingAt(now, user?.name));
  const dateLine = useClock(dateLineAt);
  // Gives undefined in a preview, which also removes the button from the header. Otherwise the way
  // ends up in the recorded label, as in customization>enter>footer.
  const customizeBy = (way: string) =>
    onPressIconAndFooter &&
    (() => {
      recordClientEvent({
        category: 'home',
        action: 'start-home-customization',
        label: `customization>enter>${way}`,
      });
      onPressIconAndFooter();
    });
  // Widgets that are already there are shown even while loading. The spinner is for an empty list
  // that may still fill, and the text about an empty Home for one that has finished loading. In a
  // preview, inert keeps the pointer and the keyboard away from the widgets.
  return (
    <HomeParallaxScrollView
      background={background}
      headerPrimaryText={loading ? undefined : greeting}
      headerSecondaryText={loading ? undefined : dateLine}
      onIconPress={customizeBy('customize-icon')}
      renderContent={() => (
        <>
          {enabledWidgets.length > 0 ? (
            <View {...({ inert: !onPressIconAndFooter } as object)}>
              <Widgets widgets={enabledWidgets} />
            </View>
          ) : isLoading ? (
            <Loading />
          ) : (
            <View style={styles.empty}>
              <EmptyStateContent
                image={<EmptyHome />}
                imageAccessibilityLabel={text('emptyMainTextAccessibilityLabel')}
                mainText={text('emptyMainText')}
                secondaryText={text('emptySecondaryText')}
              />
            </View>
          )}
          {onPressIconAndFooter && <CustomizeIconHint />}
          {onPressIconAndFooter && <CustomizeYourHomeFooter onPress={customizeBy('footer')} />}
        </>
      )}
    />
  );
}

/** A separate component, since scrolling changes everything around it many times a second. */
const Widgets = memo(function Widgets({ widgets }: { widgets: readonly WidgetRecord[] }) {
  // The memo around this compares the array by identity, so the caller must pass the same array as
  // long as nothing has changed. When this flag turns true, the component draws itself again
  // without its parent.
  const isRestDue = isFirstScreenShown.use();
  const labelOf = useWidgetLabels();
  // An end of undefined takes the whole list: of five widgets, two are drawn at first and then all
  // five. The divider goes by the full length, so the second one has its divider from the start
  // and nothing jumps when the third arrives.
  return widgets.slice(0, isRestDue ? undefined : FIRST_WIDGETS).map((widget, i) => {
    // A type without a component is skipped, but it still counts for the index of those after it.
    const Kind = lateWidgets[widget.widgetType];
    return (
      Kind && (
        <Kind
          key={widget.id}
          title={labelOf(widget.widgetType)}
          widgetData={widget}
          widgetIndex={i + 1}
          hideDivider={i === widgets.length - 1}
        />
      )
    );
  });
});

/**
 * Takes the height of a whole window, whatever the spinner itself needs.
 */
function Loading() {
  const { height } = useWindowDimensions();
  const { spinnerColor } = useTheme();
  return (
    <View style={{ height, paddingTop: space.xxxl }}>
      <ActivityIndicator size="large" color={spinnerColor} />
    </View>
  );
}

/**
 * The press area reaches 30 beyond the label on each side, as the text alone would be a small
 * target.
 */
function CustomizeYourHomeFooter({ onPress }: { onPress?: (() => void) | undefined }) {
  const { primaryColor } = useTheme();
  return (
    <View style={styles.footer}>
      <WidgetsInARow />
      <Pressable role="button" disabled={!onPress} onPress={onPress} hitSlop={30} style={styles.customize}>
        <HalcyonText
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.semiBold, looks.name, { color: primaryColor }]}
        >
          {text('customize')}
        </HalcyonText>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  empty: { paddingTop: space.xxxl, paddingBottom: space.lg },
  footer: { alignItems: 'center', paddingTop: space.lg, paddingBottom: space.xxxl * 2 },
  customize: { minHeight: 44, justifyContent: 'center', paddingHorizontal: space.xxl },
});
