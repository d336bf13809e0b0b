/*
 * Draws a row that adds a thing to the shortcuts or removes it, with a title and an icon that
 * follow a subscription to the list of shortcuts. A press swings the icon and meanwhile makes the
 * change, closes the sheet and shows a toast. The toast finds the name itself through the query
 * that the caller passes, so the row needs no more of a thing than its id and such a query.
 */
import { useRef } from 'react';
import { Animated, Easing } from 'react-native';
import { createLogger } from '../../../core/logger';
import { type Doc, shortcutsQuery, useSubscription } from '../../data';
import { textsOf } from '../../i18n';
import {
  ActionSheetRowTitle,
  AddShortcutIcon,
  type IconComponent,
  ShortcutIcon,
  showToast,
  useNativeDriver,
  useWork,
  VariableLengthToastContent,
  VariableLengthToastPlaceholder,
} from '../../kit';
import { addShortcut, isShortcut, removeFromShortcuts } from './shortcuts';

const logger = createLogger('shortcuts');
const text = textsOf('Actions');

/** Answers the name of what a shortcut leads to. */
export type LabelQuery = Doc<string | null, { id: string }>;

interface ToastProps {
  labelQuery: LabelQuery;
  id: string;
}
function ShortcutToastText({ labelQuery, id, toastText }: ToastProps & { toastText: string }) {
  const { data: label, error } = useSubscription(labelQuery, { id });
  // While the name is loading, or when there is none, nothing is drawn rather than a sentence with
  // a gap.
  if (error || !label) return null;
  return <VariableLengthToastContent toastTextWithPlaceholders={toastText} entityLabelPrimary={label} />;
}
/**
 * Puts a placeholder where the translated sentence wants the name; the real one reaches the
 * toast's content separately, as entityLabelPrimary.
 */
const name = { content_name: VariableLengthToastPlaceholder.PrimaryLabel };
export const ToggleShortcutToastAddText = (props: ToastProps) => (
  <ShortcutToastText {...props} toastText={text('contentNameAddedToShortcuts', name)} />
);
export const ToggleShortcutToastRemoveText = (props: ToastProps) => (
  <ShortcutToastText {...props} toastText={text('contentNameRemovedFromShortcuts', name)} />
);

/** An icon whose size swings once when its row is pressed. The row gives it its tint as `fill`. */
function SwingingIcon({ Icon, press, fill }: { Icon: IconComponent; press: Animated.Value; fill?: string }) {
  // Shrinks to 0.92 at 0.2, grows to 1.15 at 0.7 and ends at 1; halfway between the two, at 0.45,
  // the scale is 1.035. Both ends are 1, so going back to 0 causes no jump.
  const scale = press.interpolate({ inputRange: [0, 0.2, 0.7, 1], outputRange: [1, 0.92, 1.15, 1] });
  return (
    <Animated.View style={{ transform: [{ scale }] }}>
      <Icon color={fill} />
    </Animated.View>
  );
}

interface Props {
  shortcutLabelQuery: LabelQuery;
  node: { id: string };
  /** Closes the sheet that the row is in. */
  onPress(): void;
  titles?: { addTitle: string; removeTitle: string };
}
/** "Add to shortcuts" or "Remove from shortcuts", whichever there is to do. */
export function ToggleShortcutActionSheetRow({ shortcutLabelQuery, node: { id }, onPress, titles }: Props) {
  const { data: shortcuts, error } = useSubscription(shortcutsQuery);
  // A failed or unfinished subscription counts as no shortcut, so the row then offers to add.
  const isOne = !error && !!shortcuts?.list?.some(({ source }) => source?.id === id);
  // Kept for the life of the row; a new value at each render would cut the icon off from the
  // running animation.
  const press = useRef(new Animated.Value(0)).current;

  const change = async () => {
    // Asks again, since the shortcut may just have been added or removed elsewhere.
    const wasOne = await isShortcut(id);
    if (wasOne) await removeFromShortcuts(id);
    else if (!(await addShortcut(id))) return;
    // Not reached when adding answers false: the sheet then stays open and no toast comes.
    onPress();
    // Chosen by the state before the change, so what was a shortcut gets the text about removal.
    const Text = wasOne ? ToggleShortcutToastRemoveText : ToggleShortcutToastAddText;
    showToast({ data: <Text labelQuery={shortcutLabelQuery} id={id} />, position: 'bottom' });
  };
  const [toggle] = useWork(async () => {
    // After an earlier press the value rests at 1, from where an animation to 1 would show
    // nothing.
    press.setValue(0);
    Animated.timing(press, { toValue: 1, duration: 200, easing: Easing.bounce, useNativeDriver }).start();
    // A rejected change ends here as a warning. If it was the change itself that failed, the sheet
    // is still open, since it is closed only afterwards.
    await change().catch((problem) => logger.warn('Failed to change a shortcut:', problem));
  });
  return (
    <ActionSheetRowTitle
      title={
        isOne
          ? (titles?.removeTitle ?? text('removeFromShortcutsActionTitle'))
          : (titles?.addTitle ?? text('addToShortcutsActionTitle'))
      }
      image={<SwingingIcon Icon={isOne ? ShortcutIcon : AddShortcutIcon} press={press} />}
      onPress={toggle}
    />
  );
}
