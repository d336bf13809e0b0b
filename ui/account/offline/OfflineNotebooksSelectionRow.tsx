/*
 * Shows one notebook with its note count, a sharing mark, a switch and its download progress. The
 * row follows the notebook by subscription and derives the switch, the bar and the done icon from
 * the progress. A press only goes to the parent, which decides what to request. `isAnimating`
 * holds the done icon back until the bar has run to its end, and `hadBar` remembers whether there
 * was a bar to wait for.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { gql, useSubscription } from '../../data';
import { textsOf } from '../../i18n';
import {
  DoneIcon,
  HalcyonSwitch,
  HalcyonText,
  PeopleIcon,
  ProgressBar,
  space,
  useIsTypeLarge,
  useTheme,
} from '../../kit';
import { useNotebookDownloadProgress } from './downloadProgress';

const text = textsOf('Notebooks');

const offlineNotebookRowQuery = gql(`query ($id: String!) {
  Notebook(id: $id) { id markedForOffline isPartialNotebook shareCount childrenCount }
}`);

interface Props {
  notebookID: string;
  title: string;
  /** Hides the progress while the user is asked what to do with downloaded notes. */
  isProgressHidden: boolean;
  /**
   * Gets the wanted state. The switch itself moves only when `progress` or `isProgressHidden`
   * changes.
   */
  onSwitch(isOn: boolean): void;
}
/** The switch shows what the data layer has done, not what was requested. */
export function OfflineNotebooksSelectionRow({ notebookID, title, isProgressHidden, onSwitch }: Props) {
  const { list, primaryColor, notebookList } = useTheme();
  const isLarge = useIsTypeLarge();
  // Until the first result, `notebook` is undefined: the row then has its title, but no count and
  // no people icon. That icon needs a `shareCount` of at least 2.
  const { data: notebook } = useSubscription(offlineNotebookRowQuery, { id: notebookID });
  const progress = useNotebookDownloadProgress(notebookID, notebook?.markedForOffline);
  const [isAnimating, setIsAnimating] = useState(false);
  // An undefined progress means off, while 0 is already on, so it must not be tested for truth.
  const isOn = !isProgressHidden && progress !== undefined;
  const shownProgress = isProgressHidden ? 0 : (progress ?? -1);
  // While the question is open, `shownProgress` is 0, so even a finished notebook counts as under
  // way here. The done icon stays away all the same, since `isOn` is false.
  const isUnderWay = progress !== undefined && shownProgress < 100;
  const hasBar = isOn && isUnderWay && shownProgress >= 0;
  // A ref, because it is only compared from one run of the effect to the next and needs no new
  // render.
  const hadBar = useRef(false);
  // From 40 to 100, there was a bar, so `isAnimating` stays true until the bar reports its end. If
  // the progress jumps to 100 without a bar, no such report can be relied on, and the effect ends
  // the wait itself.
  useEffect(() => {
    if (isUnderWay) setIsAnimating(true);
    // If there was no progress bar, there is no animation to wait for.
    else if (isOn && !hadBar.current) setIsAnimating(false);
    // Written after the test above, which needs the value of the previous run. It stays true at
    // 100, where `hasBar` is false again, and is reset once the switch is off.
    hadBar.current = isOn && (hasBar || hadBar.current);
  }, [isUnderWay, isOn, hasBar]);
  // Partial notebooks get no count. A count of 0 is shown, as only undefined hides it.
  const count = notebook && !notebook.isPartialNotebook ? notebook.childrenCount : undefined;
  return (
    <View style={styles.row}>
      <View style={[styles.line, { borderBottomColor: list.dividerColor }]}>
        <HalcyonText
          look="name"
          numberOfLines={isLarge ? 2 : 1}
          style={{ flexShrink: 1, color: list.titleColor }}
        >
          {title}
        </HalcyonText>
        {count !== undefined && (
          <HalcyonText
            look="detail"
            accessibilityLabel={text('notesCountAccessibilityLabel', { N: count })}
            style={[styles.count, { color: list.subtitleColor }]}
          >
            {text('notesCountLabel', { notes_count: count }).trim()}
          </HalcyonText>
        )}
        {(notebook?.shareCount ?? 0) > 1 && (
          <PeopleIcon size={16} color={notebookList.sharedIconColor} style={styles.mark} />
        )}
        {isOn && !isAnimating && <DoneIcon size={16} color={primaryColor} style={styles.mark} />}
        <View style={styles.room} />
        <HalcyonSwitch
          value={isOn}
          accessibilityLabel={title}
          onValueChange={(next) => {
            // The parent hears of it first. Switching on then holds the done icon back before any
            // progress arrives.
            onSwitch(next);
            setIsAnimating(next);
          }}
        />
      </View>
      {isOn && (
        <ProgressBar
          width="100%"
          accessibilityLabel={title}
          progress={shownProgress}
          hideOnComplete
          onDownloadAnimationComplete={() => setIsAnimating(false)}
          style={styles.progress}
          barStyle={{ height: 3 }}
        />
      )}
    </View>
  );
}

/**
 * `room` takes up the free space, which keeps the switch at the end of the line.
 */
const styles = StyleSheet.create({
  row: { flex: 1 },
  line: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    marginStart: space.lg,
    paddingEnd: space.lg,
    borderBottomWidth: 1,
  },
  // The text begins with a blank, which would be on the wrong side from right to left.
  count: { marginStart: space.xs },
  mark: { marginStart: space.sm },
  room: { flex: 1, minWidth: space.md },
  // On the line under the row, so that nothing moves when it is through.
  progress: { position: 'absolute', start: space.lg, end: space.lg, bottom: 0 },
});
