/*
 * Gives every widget the same frame: a title that may lead somewhere, a menu, the contents and a
 * gap below. The contents are drawn by the caller's renderContent, which also receives the
 * function that removes the widget. From the menu, removal goes through a question first, then to
 * the board, and ends with a notice and a call to handleOnRemove. Presses on the title and
 * removals are recorded as events with the widget's type, id and index.
 */
import type { ReactNode } from 'react';
import {
  type LayoutChangeEvent,
  Pressable,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { recordClientEvent, widgetSetEnabledMutation } from '../../data';
import { getLocale, I18NTable, type TextKey, textsOf, translate } from '../../i18n';
import {
  type ActionSheetOption,
  ArrowRightIcon,
  Band,
  barMargin,
  GrowingIcons,
  HalcyonText,
  HeaderImageButton,
  MinusIcon,
  type Navigation,
  OverflowIcon,
  showAlert,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useAnyNavigation,
  useTheme,
} from '../../kit';
import { tellOf } from '../../notes/options/tellOf';
import { homeLogger, type WidgetProps } from '../widgets';

const text = textsOf('Home');

/** The options behind "…", by the widget that has them. */
export const WidgetOptionKeys = {
  GoToAllNotes: 'GoToAllNotes',
  GoToNotebooks: 'GoToNotebooks',
  GoToTags: 'GoToTags',
  GoToShortcuts: 'GoToShortcuts',
  WidgetOptions: 'WidgetOptions',
  OpenNote: 'OpenNote',
  SelectPinned: 'SelectPinned',
  ReplacePinned: 'ReplacePinned',
  Unpin: 'Unpin',
  ConvertToNote: 'ConvertToNote',
  ClearScratchPad: 'ClearScratchPad',
  ConnectGoogleCalendar: 'ConnectGoogleCalendar',
  CalendarChooseCalendars: 'CalendarChooseCalendars',
  CalendarOpenCalendar: 'CalendarOpenCalendar',
  CalendarSettings: 'CalendarSettings',
  CalendarViewOptions: 'CalendarViewOptions',
} as const;
/**
 * The type shares its name with the object above and is the union of its values, so a new entry
 * there extends both.
 */
export type WidgetOptionKeys = (typeof WidgetOptionKeys)[keyof typeof WidgetOptionKeys];
export type WidgetOption = ActionSheetOption & { key: WidgetOptionKeys };

/** The option that opens the complete list of a widget. */
export const optionToGo = (key: WidgetOptionKeys, title: TextKey<'Home'>, go: () => void): WidgetOption => ({
  key,
  title: text(title),
  image: ArrowRightIcon,
  onDismissAfterPress: go,
});

/** Makes both the title and the menu open the complete list of a widget. */
export function useWayToAll(
  key: WidgetOptionKeys,
  title: TextKey<'Home'>,
  go: (navigation: Navigation) => void,
  record: () => void,
): Pick<FrameProps, 'onHeaderPress' | 'options'> {
  const navigation = useAnyNavigation();
  // The menu doesn't record which option was pressed, so the option does it here before it leaves.
  const option = optionToGo(key, title, () => {
    record();
    go(navigation);
  });
  // The title gets go without record, since Widget records select-title itself before it calls
  // onHeaderPress.
  return { onHeaderPress: go, options: [option] };
}

interface FrameProps extends WidgetProps {
  /** The options above "Remove widget". Without them, there is no "…" button. */
  options?: readonly WidgetOption[];
  /** Makes the title a button. */
  onHeaderPress?: (navigation: Navigation) => void;
  /** A hint that points at the title. */
  tooltipLocation?: TooltipLocation;
  /**
   * Called as a plain function while Widget renders, so hooks used directly in it would count as
   * Widget's own. With null or undefined, the widget's name is shown instead. The promise of
   * handleRemoveWidget also resolves when the removal failed, and handleOnRemove tells which it
   * was.
   */
  renderContent(actions: { handleRemoveWidget(): Promise<void> }): ReactNode;
  /** Called after a removal, with whether it worked. */
  handleOnRemove?: (isRemoved: boolean) => void;
  viewStyle?: StyleProp<ViewStyle>;
  onLayout?: (event: LayoutChangeEvent) => void;
}

/** A widget with its name, the menu behind "…", and a gap below. Its height depends on its contents. */
export function Widget({
  // A widget without contents must not break Home.
  title: label = '',
  widgetData: { id, widgetType },
  widgetIndex,
  hideDivider,
  options,
  onHeaderPress,
  tooltipLocation,
  renderContent,
  handleOnRemove,
  viewStyle,
  onLayout,
}: FrameProps) {
  const { iconTintColor } = useTheme();
  const navigation = useAnyNavigation();
  // The step is put behind a common prefix, so select-title becomes home-widget>select-title.
  const record = (step: string) =>
    recordClientEvent({
      category: 'home',
      action: 'home-widget',
      label: `home-widget>${step}`,
      widgetType: String(widgetType),
      widgetId: id,
      widgetIndex,
    });

  // Removes without asking, so contents that call this must ask first if a question is wanted. The
  // event is recorded before the attempt and therefore also counts removals that fail.
  const handleRemoveWidget = async () => {
    record('overflow>remove-widget');
    let isRemoved = false;
    try {
      // Only a plain true counts as success. Any other answer, like an error, leaves isRemoved
      // false and leads to the notice of failure.
      isRemoved = (await widgetSetEnabledMutation.execute({ widget: id, isEnabled: false })) === true;
    } catch (error) {
      homeLogger.error('Removing the widget failed:', `[${id}]`, error);
    }
    // Outside the try block, so that the user hears of both outcomes. The callback comes last,
    // when the notice has been handed over.
    tellOf(label, (WIDGET_TYPE) =>
      text(isRemoved ? 'widgetSuccessfullyRemoved' : 'widgetRemoveFailed', { WIDGET_TYPE }),
    );
    handleOnRemove?.(isRemoved);
  };
  // Only the second button removes anything. Cancelling leaves a line in the log.
  const askToRemove = () =>
    showAlert(
      text('removeWidgetTitle', { WIDGET_TYPE: label }),
      text('removeWidgetDescription'),
      [
        {
          text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
          style: 'cancel',
          onPress: () => homeLogger.info('Cancel Pressed'),
        },
        {
          text: translate(I18NTable.Alert, 'alertRemoveButtonTitle'),
          style: 'destructive',
          // Nobody waits for this promise. A failed mutation is caught within handleRemoveWidget.
          onPress: () => void handleRemoveWidget(),
        },
      ],
      { cancelable: true },
    );
  // The list is put together at each press, with the widget's own options first and the removal
  // last. An empty list of options still gives a menu, with the removal alone, while undefined
  // leaves out the button.
  const openOptions = () => {
    const remove: WidgetOption = {
      key: WidgetOptionKeys.WidgetOptions,
      title: text('removeWidget'),
      image: MinusIcon,
      isDestructive: true,
      onDismissAfterPress: askToRemove,
    };
    navigation.navigate('ActionSheet', {
      sections: [{ key: 'main-options', title: null, data: [...(options ?? []), remove] }],
    });
  };

  // Capitals depend on the language: in Turkish, i becomes İ. Screen readers get the label as it
  // was written, from the button around it. The title may shrink to one cut line, which leaves
  // room for the arrow and the menu.
  const title = (
    <HalcyonText role="heading" numberOfLines={1} look="head" style={{ flexShrink: 1, color: iconTintColor }}>
      {label.toLocaleUpperCase(getLocale())}
    </HalcyonText>
  );
  // Compared with undefined, so that a location with a falsy value would still get its anchor.
  const anchored =
    tooltipLocation === undefined ? (
      title
    ) : (
      <TooltipAnchor
        tooltipLocation={tooltipLocation}
        position={TooltipPosition.TopLeft}
        style={{ flexShrink: 1 }}
      >
        {title}
      </TooltipAnchor>
    );
  // Used only where the title can be pressed. In the Notes widget, the arrow gets an anchor of its
  // own, besides the one the title may have.
  const arrow = (
    <GrowingIcons>
      <ArrowRightIcon size={16} color={iconTintColor} />
    </GrowingIcons>
  );
  return (
    <View style={[styles.frame, viewStyle]} onLayout={onLayout}>
      <View style={styles.head}>
        {onHeaderPress ? (
          <Pressable
            role="button"
            accessibilityLabel={label}
            style={styles.open}
            onPress={() => {
              record('select-title');
              onHeaderPress(navigation);
            }}
          >
            {anchored}
            {widgetType === 'Notes' ? (
              <TooltipAnchor
                tooltipLocation={TooltipLocation.HomeNotesWidget}
                position={TooltipPosition.TopLeft}
                offsets={{ horizontal: -10, vertical: 0 }}
              >
                {arrow}
              </TooltipAnchor>
            ) : (
              arrow
            )}
          </Pressable>
        ) : (
          <View style={styles.open}>{anchored}</View>
        )}
        {options && (
          <HeaderImageButton
            image={OverflowIcon}
            accessibilityLabel={text('widgetOptionsAccessibilityLabel', { WIDGET_TYPE: label })}
            onPress={openOptions}
          />
        )}
      </View>
      {renderContent({ handleRemoveWidget }) ?? (
        <View style={styles.nothing}>
          <HalcyonText look="body">{label}</HalcyonText>
        </View>
      )}
      {!hideDivider && <Band style={styles.band} />}
    </View>
  );
}

/**
 * In a frame with little in it, the automatic margin pushes the band to the lower edge. At the
 * least height of 124, the head takes 48 and the band 18, which leaves 58 for the contents. The
 * frame has no fixed height, so it grows with them.
 */
const styles = StyleSheet.create({
  frame: { minHeight: 124 },
  head: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingStart: space.md,
    paddingEnd: barMargin,
  },
  // The ring that shows the keyboard's focus has room beside the words.
  open: {
    flexShrink: 1,
    minHeight: 44,
    paddingStart: space.xs,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
  },
  nothing: { height: 282, alignItems: 'center', justifyContent: 'center' },
  band: { height: 18, marginTop: 'auto' },
});
