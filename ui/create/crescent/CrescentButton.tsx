/*
 * Draws the menu button and, while the menu flag is set, the offered actions in a fan around it.
 * The list of offered actions drives the rest: its length chooses the places, and its order
 * decides who stands further left and whose fade is shorter. Where the task is in that list is
 * published to the tasks state, from which the anchor in TaskCrescent reads it. The other actions
 * share one kind of button.
 */
import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import {
  barFontScale,
  FadeInOut,
  FocusHolder,
  fonts,
  HalcyonText,
  sideKeys,
  space,
  useTheme,
} from '../../kit';
import { ButtonItem } from '../ButtonItem';
import { ButtonKeyboardHider } from '../ButtonKeyboardHider';
import { useItem, useOfferedActions } from '../items';
import { MenuButton } from '../MenuButton';
import { usePublishedTaskButton } from '../TaskAnchor';
import { fanPlaces } from './fan';
import { TaskCrescent } from './TaskCrescent';

const { Attachment, Camera, NewNote, Sketch, Task } = ButtonAction;
const usual = [Attachment, Camera, NewNote, Sketch, Task];
const itemWidth = 72;
const itemSize = 48;

/** Its actions open around it as a fan. */
export function CrescentButton() {
  const { isNewNoteButtonMenuOpen: isOpen } = useContext(MainStackContext);
  const actions = useOfferedActions(usual);
  // Runs whether the fan is open or not, so the tasks state follows the list also while the menu
  // is closed.
  usePublishedTaskButton(actions);
  // These are centres, so half an item's size is taken off below. Of five, the third stands at 90
  // degrees, with x 0 and y -118, which gives left 0 - 36 = -36 and top -118 - 24 = -142. The
  // label is not counted in the height, so the button, not the whole item, is centred on its
  // place.
  const places = fanPlaces(actions.length);
  return (
    <ButtonKeyboardHider bottomOffset={-6}>
      <View {...sideKeys} style={styles.middle}>
        {isOpen && <FocusHolder />}
        {isOpen && (
          <View role="menu" style={styles.fan}>
            {actions.map((action, i) => (
              <FadeInOut
                key={action}
                visible={false}
                duration={120 + 30 * i}
                style={[
                  styles.item,
                  { left: places[i]!.x - itemWidth / 2, top: places[i]!.y - itemSize / 2 },
                ]}
              >
                <FanItem action={action} />
              </FadeInOut>
            ))}
          </View>
        )}
        <MenuButton label={NoteEventCreationButtonLabels.Crescrent} />
      </View>
    </ButtonKeyboardHider>
  );
}

/**
 * The text under the button is hidden from screen readers, since the button has an accessibility
 * label of its own.
 */
function FanItem({ action }: { action: ButtonAction }) {
  const { creationButtons: colors, iconTintColor } = useTheme();
  const { label, colour, ...item } = useItem(action, NoteEventCreationButtonLabels.Crescrent);
  // Only green is told apart here; an item of another colour gets the plain background and the
  // usual icon tint.
  const isNote = colour === 'green';
  return (
    <>
      {action === Task ? (
        <TaskCrescent />
      ) : (
        <ButtonItem
          {...item}
          role="menuitem"
          iconColor={isNote ? colors.plusColor : iconTintColor}
          color={isNote ? colors.plusButtonBackground : colors.backgroundColor}
        />
      )}
      <HalcyonText
        aria-hidden
        look="detail"
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, styles.label, { color: colors.plusColor }]}
      >
        {label}
      </HalcyonText>
    </>
  );
}

const styles = StyleSheet.create({
  middle: { alignItems: 'center', justifyContent: 'center' },
  // Without a size, in the middle of the button: what lies around it is placed from there.
  fan: { position: 'absolute', top: '50%', left: '50%', width: 0, height: 0 },
  item: { position: 'absolute', width: itemWidth, alignItems: 'center', gap: space.xs },
  label: {
    maxWidth: itemWidth,
    textShadowColor: 'black',
    textShadowRadius: 4,
    textShadowOffset: { width: 0, height: 1 },
  },
});
