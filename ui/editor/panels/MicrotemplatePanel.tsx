/*
 * Lays out the note templates as a grid of toggle buttons that ends with a button for more
 * templates. Which templates are selected is kept in MicrotemplateMainContext, not here: a press
 * toggles there, and the buttons are drawn from what the context returns. The given vertical space
 * and the shape of the window decide the number of columns, which in turn decides how the cells
 * are cut into rows and how wide the last button is.
 */
import { useContext, useEffect, useState } from 'react';
import {
  Pressable,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { recordEvent } from '../../../core/telemetry';
import {
  corners,
  fonts,
  HalcyonText,
  host,
  type IconComponent,
  type KeyboardAttachedState,
  space,
  TemplateIcon,
  useIsDeviceLandscape,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { MicrotemplateMainContext } from '../../onboarding/microtemplates/MicrotemplateMainProvider';
import { emitItem } from '../bars/events';
import { MicrotemplatePanelHeight } from './EditorPanel';

const label = 'microtemplate-picker>template-selection-panel';

function useColumnCount({ availableVerticalSpace: room }: Partial<KeyboardAttachedState>): 2 | 3 | 4 {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  const { width, height } = useWindowDimensions();
  const isLandscape = useIsDeviceLandscape();
  // Without a known room the panel doesn't count as low. A room of 0 does, which is why the
  // three-column case below also asks for a room that isn't 0.
  const isLow = room !== undefined && room < MicrotemplatePanelHeight;
  // This comes first because a tablet on its side with little room could also meet the conditions
  // for three columns.
  if (host().device.isTablet && isLandscape && isLow) return 4;
  return isVerticalSizeCompact || (!isHorizontalSizeCompact && width > height && !!room && isLow) ? 3 : 2;
}

interface Props {
  owner: string;
  keyboardAttachedState?: Partial<KeyboardAttachedState>;
  width?: number;
}

/** All templates: those that are marked stand above the keyboard of an empty note. */
export function MicrotemplatePanel({ owner, keyboardAttachedState = {} }: Props) {
  const { getAllMicrotemplateButtons, getMicrotemplateObject, toggleMicrotemplateSelected } =
    useContext(MicrotemplateMainContext);
  const columns = useColumnCount(keyboardAttachedState);
  // The empty list of dependencies ties this to mounting: toggling a template or turning the
  // device doesn't record another view.
  useEffect(() => recordEvent({ category: 'note', action: 'view', label }), []);
  const buttons = getAllMicrotemplateButtons();
  const openGallery = () => {
    recordEvent({ category: 'note', action: 'click-template-gallery', label });
    // No payload goes along, unlike the items that the other panels emit, so the owner alone tells
    // the listener what was asked for.
    emitItem(owner);
  };
  const cells = [
    ...buttons.map((button) => (
      <MicrotemplatePanelButton
        key={button.id}
        buttonText={button.buttonText}
        selected={button.selected}
        onPress={() => {
          const word = getMicrotemplateObject(button.id)?.trackingEvent;
          recordEvent({ category: 'note', action: `click-text-${word}`, label });
          toggleMicrotemplateSelected(button);
        }}
      />
    )),
    <MicrotemplatePanelButton
      key="more"
      buttonText="More Templates"
      icon={TemplateIcon}
      buttonStyle={styles.centred}
      widthInColumns={columns - (buttons.length % columns)}
      onPress={openGallery}
    />,
  ];
  // The last button takes the columns left over in its row. With 3 columns, 4 templates leave 3 -
  // 4 % 3 = 2, so it grows twice as much as its neighbour; 6 templates leave 3 - 0 = 3, so it has
  // a third row to itself.
  const rows = Array.from({ length: Math.ceil(cells.length / columns) }, (_, row) =>
    cells.slice(row * columns, (row + 1) * columns),
  );
  // The key builds the grid anew when the number of columns changes, as buttons then move to other
  // rows. No row is empty, since the last button is always among the cells, so reading the first
  // cell's key holds.
  return (
    <View key={columns} style={styles.rows}>
      {rows.map((row) => (
        <View key={row[0]!.key} style={styles.row}>
          {row}
        </View>
      ))}
    </View>
  );
}

interface ButtonProps {
  buttonText: string;
  icon?: IconComponent;
  buttonStyle?: StyleProp<ViewStyle>;
  selected?: boolean;
  /** Its share of the row. */
  widthInColumns?: number;
  onPress(): void;
}
function MicrotemplatePanelButton({
  buttonText,
  icon: Icon,
  buttonStyle,
  selected = false,
  widthInColumns = 1,
  onPress,
}: ButtonProps) {
  const { formattingBar, textColor } = useTheme();
  const [isPressed, setPressed] = useState(false);
  // Looks lit while a finger is down too, but only the selection is announced as pressed.
  const isLit = selected || isPressed;
  const color = isLit ? formattingBar.activeIconColor : textColor;
  return (
    <Pressable
      role="button"
      aria-pressed={selected}
      onPressIn={() => setPressed(true)}
      onPressOut={() => setPressed(false)}
      onPress={onPress}
      style={[
        styles.button,
        { flexGrow: widthInColumns, flexShrink: 1, flexBasis: 0 },
        { backgroundColor: isLit ? formattingBar.activeBackgroundColor : formattingBar.groupBackgroundColor },
        buttonStyle,
      ]}
    >
      {Icon ? (
        <Icon size={18} color={isLit ? formattingBar.activeIconColor : formattingBar.iconColor} />
      ) : null}
      <HalcyonText look="body" numberOfLines={2} style={[fonts.main.semiBold, { color }]}>
        {buttonText}
      </HalcyonText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  rows: { gap: space.sm },
  row: { flexDirection: 'row', gap: space.sm },
  button: {
    minHeight: 44,
    maxHeight: 88,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
    borderRadius: corners.button,
  },
  centred: { justifyContent: 'center' },
});
