/*
 * Draws one widget in the customize list: a button that hides or shows it, and its name. A row
 * that has just changed groups slides into place and takes the focus. A shown widget of type
 * 'Pinned' names its note instead, or offers a link to select one. The row keeps no choice itself;
 * presses go to the parent through onToggle and onSelectNote.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, View } from 'react-native';
import { useListedName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  FormattedMessage,
  HalcyonText,
  HideIcon,
  ShowIcon,
  space,
  towardsEnd,
  useNativeDriver,
  useTheme,
} from '../../kit';
import type { PinnedNote } from '../../notes/options/pinning';
import { useWidgetLabels } from '../useWidgetLabels';
import { BESIDE_GRIP } from './SortableRows';

const text = textsOf('Home');

interface Props {
  widgetType: string;
  isShown: boolean;
  onToggle(): void;
  /** Whether the widget has just moved here from the other group. */
  isNew: boolean;
  /** Only for the widget that shows one note: that note, or null. */
  pinnedNote?: PinnedNote | null | undefined;
  onSelectNote(): void;
}
export function CustomizeWidgetRow({
  widgetType,
  isShown,
  onToggle,
  isNew,
  pinnedNote,
  onSelectNote,
}: Props) {
  const { textColor, primaryColor, errorColor, selectionColor } = useTheme();
  // Created once per mounted row, so isNew matters for the slide only in the first render. At -1
  // the row is shifted by 390, at -0.5 by 195 and at 0 not at all; towardsEnd() gives the
  // direction.
  const [way] = useState(() => new Animated.Value(isNew ? -1 : 0));
  // A row that isn't new animates from 0 to 0 and stays where it is. The cleanup stops the slide
  // if the row is removed halfway.
  useEffect(() => {
    const sliding = Animated.timing(way, { toValue: 0, duration: 300, useNativeDriver });
    sliding.start();
    return () => sliding.stop();
  }, [way]);
  // On the web, the ref of a View is its DOM element, hence the cast: preventScroll is an option
  // of the DOM's focus.
  const button = useRef<View>(null);
  useEffect(() => {
    // The press has removed the button in the other group, which had the focus. Don't scroll to this one.
    if (isNew) (button.current as unknown as HTMLElement).focus({ preventScroll: true });
  }, [isNew]);
  const label = useWidgetLabels()(widgetType);
  // The defaults cover both null and undefined, so the name hook below can run in every render,
  // with or without a pinned note.
  const { id = '', label: title = '' } = pinnedNote ?? {};
  const NOTE_TITLE = useListedName({ id, label: title }, id !== '');
  // The icon stands for what a press will do, not for the present state.
  const Icon = isShown ? HideIcon : ShowIcon;
  // The plain label is used for hidden widgets too, even for a 'Pinned' one that already has a
  // note.
  return (
    <Animated.View
      style={[
        styles.row,
        {
          transform: [
            { translateX: way.interpolate({ inputRange: [-1, 0], outputRange: [-390 * towardsEnd(), 0] }) },
          ],
        },
      ]}
    >
      <Pressable
        ref={button}
        role="button"
        accessibilityLabel={text(isShown ? 'hideWidget' : 'showWidget', { WIDGET_TYPE: label })}
        onPress={onToggle}
        style={styles.button}
      >
        <Icon color={isShown ? errorColor : primaryColor} />
      </Pressable>
      <View style={styles.text}>
        {!isShown || widgetType !== 'Pinned' ? (
          <HalcyonText look="name" numberOfLines={2} style={{ color: textColor }}>
            {label}
          </HalcyonText>
        ) : pinnedNote ? (
          <HalcyonText look="name" numberOfLines={2} style={{ color: textColor }}>
            {text('customizePinnedLabel', { NOTE_TITLE })}
          </HalcyonText>
        ) : (
          <FormattedMessage
            look="name"
            text={text('customizePinnedSelect')}
            // Its link would else lie below what moves the row.
            style={{ color: textColor, paddingEnd: BESIDE_GRIP }}
            tags={{
              // Only the words inside the button tag of the translated sentence become the link.
              button: (words) => (
                <HalcyonText onPress={onSelectNote} style={{ color: selectionColor }}>
                  {words}
                </HalcyonText>
              ),
            }}
          />
        )}
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 50, flexDirection: 'row', alignItems: 'center', paddingStart: space.xs, gap: space.xs },
  button: { minWidth: 44, minHeight: 44, padding: space.sm, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, paddingVertical: space.sm },
});
