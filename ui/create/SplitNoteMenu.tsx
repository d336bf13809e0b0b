/*
 * Builds the list of things that can be created and shows it as a menu. menuActions takes the
 * user's stored choice or a usual order and filters it; SplitNoteButton uses the same list to
 * decide whether to offer a menu. A press on a row first tells the caller, then runs the action.
 * Where the height is compact, the rows stand in columns instead of one list.
 */
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import {
  ButtonAction,
  featuresEnabled,
  NoteEventCreationButtonLabels,
  useCreateButtonSelectedActions,
} from '../data';
import { I18NTable, type TextKey, translate } from '../i18n';
import {
  arrowKeys,
  barFontScale,
  FocusHolder,
  fonts,
  GrowingIcons,
  HalcyonText,
  type IconComponent,
  space,
  useTheme,
  useTraitCollection,
} from '../kit';
import { actionIcons } from './actionIcons';
import { isButtonActionHere, useCreateButtonActions } from './actions';

/**
 * Shared by the row style and the height of the columns, which would wrap at the wrong row if the
 * two differed.
 */
export const newNoteMenuRowHeight = 50;
export const newNoteMenuRowWidth = 211;

type RowAction = keyof typeof actionIcons;
/**
 * menuActions also uses the keys of this table at run time: an action without a title gets no row.
 */
export const titles: Record<RowAction, TextKey<'MainNavigation'>> = {
  [ButtonAction.NewNote]: 'newNoteMenuItemTitle_NewBlankNote',
  [ButtonAction.Scan]: 'newNoteMenuItemTitle_NewScannedNote',
  [ButtonAction.Camera]: 'newNoteMenuItemTitle_NewCameraNote',
  [ButtonAction.Attachment]: 'newNoteMenuItemTitle_NewNoteWithAttachment',
  [ButtonAction.Sketch]: 'newNoteMenuItemTitle_NewInkNote',
  [ButtonAction.Audio]: 'newNoteMenuItemTitle_NewAudioNote',
  [ButtonAction.Reminder]: 'newNoteMenuItemTitle_NewReminderNote',
  [ButtonAction.Task]: 'newNoteMenuItemTitle_NewTask',
  [ButtonAction.TaskNote]: 'taskNote',
  [ButtonAction.Template]: 'template',
  [ButtonAction.Calendar]: 'calendar',
};
/**
 * From top to bottom. Task and Reminder exclude each other here, though a stored choice may hold
 * both.
 */
const usualOrder: readonly ButtonAction[] = [
  featuresEnabled.tasks ? ButtonAction.Task : ButtonAction.Reminder,
  ButtonAction.Audio,
  ButtonAction.Sketch,
  ButtonAction.Attachment,
  ButtonAction.Camera,
  ButtonAction.Scan,
  ButtonAction.NewNote,
];

/** The user's own choice, or the usual one; the last row is the nearest to the button. */
export function menuActions(
  stored: readonly number[],
  isThere: (action: ButtonAction) => boolean = isButtonActionHere,
): RowAction[] {
  // The choice falls before the filter, so a stored list with no available action gives an empty
  // menu, not the usual one.
  const wanted = stored.length ? stored : usualOrder;
  return wanted.filter((action): action is RowAction => action in titles && isThere(action as RowAction));
}
export const useMenuActions = (): RowAction[] => menuActions(useCreateButtonSelectedActions()[0]);

export function SplitNoteMenu({
  onPressItem,
  style,
}: {
  onPressItem: () => void;
  style?: StyleProp<ViewStyle>;
}) {
  const actions = useMenuActions();
  const { isVerticalSizeCompact } = useTraitCollection();
  const { reminder, getActionInefficient } = useCreateButtonActions(NoteEventCreationButtonLabels.Split);
  // A column holds half the rows, rounded up: 7 actions give 50 * (7 + 1) / 2 = 200, so the
  // columns have 4 and 3. They fill from the bottom, hence the reversed list below, which puts the
  // last action at the foot of the first column.
  const height = (newNoteMenuRowHeight * (actions.length + (actions.length % 2))) / 2;
  return (
    <View {...arrowKeys}>
      <FocusHolder />
      <View role="menu" style={[isVerticalSizeCompact && [styles.columns, { maxHeight: height }], style]}>
        {(isVerticalSizeCompact ? [...actions].reverse() : actions).map((action) => (
          <SplitNoteRow
            key={action}
            title={translate(I18NTable.MainNavigation, titles[action])}
            image={actionIcons[action]}
            onPress={() => {
              // The caller hears first, so it can close the menu before the action begins.
              // getActionInefficient returns a function, which is then called at once.
              onPressItem();
              if (action === ButtonAction.Reminder) reminder();
              else getActionInefficient(action)();
            }}
          />
        ))}
      </View>
    </View>
  );
}

interface RowProps {
  title: string;
  image: IconComponent;
  onPress: () => void;
}
/**
 * The image is renamed because JSX takes a lower-case tag for a built-in element, not for a
 * component.
 */
export function SplitNoteRow({ title, image: Image, onPress }: RowProps) {
  const { newNoteMenu } = useTheme();
  return (
    <Pressable
      role="menuitem"
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: newNoteMenu.dividerColor },
        pressed && { backgroundColor: newNoteMenu.rowHighlightColor },
      ]}
    >
      <GrowingIcons most={barFontScale}>
        <Image color={newNoteMenu.textColor} />
      </GrowingIcons>
      <HalcyonText
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        look="name"
        style={[fonts.main.semiBold, { color: newNoteMenu.textColor }]}
      >
        {title}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * In compact height the menu may be 600 wide, enough for two columns of the minimum row width: 2 *
 * 211 = 422.
 */
const styles = StyleSheet.create({
  columns: { maxWidth: 600, flexDirection: 'column-reverse' as 'column', flexWrap: 'wrap' },
  row: {
    height: newNoteMenuRowHeight,
    minWidth: newNoteMenuRowWidth,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
    borderTopWidth: 1,
    borderEndWidth: 1,
  },
});
