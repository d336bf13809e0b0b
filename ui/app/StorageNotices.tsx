import { useEffect, useRef } from 'react';
import { steadyNow } from '../../core/time';
import { followFull, gql, isExplained, reasonOf, type StorageNoticeRescued, useSubscription } from '../data';
import { textsOf } from '../i18n';
import { isAlertOpen, showAlert } from '../kit';

const noticesQuery = gql('{ StorageNotices { id rescued } }');
const dismissMutation = gql(
  'mutation DismissStorageNotice($id: String!) { storageNoticeDismiss(id: $id) { success } }',
);
const text = textsOf('Alert');
const texts: Record<StorageNoticeRescued, () => [title: string, message: string]> = {
  whole: () => [text('storageDamagedTitle'), text('storageDamagedAllKept')],
  partial: () => [text('storageDamagedTitle'), text('storageDamagedPartLost')],
  later: () => [text('storageNewerTitle'), text('storageNewerMessage')],
};

/** Later changes have nothing to do with the press. */
const LONGEST_AFTER_PRESS_MS = 3000;
/** Leaves time for a more precise message by the screen that has made the change. */
const OTHERS_FIRST_MS = 200;
/** Notes, forms, notebooks and spaces have their own messages if they can't be saved. A chosen tab is shown all the same. */
const NEEDS_NO_ANSWER =
  /Draft|addition|noteSeed|noteSetContent|notebookCreate|workspaceCreate|widgetSetSelectedTab/;
/** If the disk or the account is full, tells the user why a press had no effect. */
function useAnswerWhenFull(): void {
  useEffect(() => {
    let pressedAt = Number.NEGATIVE_INFINITY;
    const press = (event: Event) => {
      if (!(event instanceof KeyboardEvent) || event.key === 'Enter') pressedAt = steadyNow();
    };
    const presses = ['click', 'pointerup', 'keydown'];
    for (const name of presses) addEventListener(name, press, true);
    const stop = followFull((error, document) => {
      if (steadyNow() - pressedAt > LONGEST_AFTER_PRESS_MS || NEEDS_NO_ANSWER.test(document)) return;
      // One press may make many changes, but needs only one message.
      pressedAt = Number.NEGATIVE_INFINITY;
      setTimeout(() => {
        // Show an alert: a toast would be hidden by the menu or the settings in which the user has pressed.
        if (!isAlertOpen() && !isExplained(error)) showAlert('', reasonOf(error));
      }, OTHERS_FIRST_MS);
    });
    return () => {
      for (const name of presses) removeEventListener(name, press, true);
      stop();
    };
  }, []);
}

/**
 * Tells the user about damaged files on the device that were replaced, each until it was read. Also explains presses that
 * fail because the disk or the account is full.
 */
export function StorageNotices() {
  useAnswerWhenFull();
  const { data: notices } = useSubscription(noticesQuery);
  const shown = useRef(new Set<string>());
  useEffect(() => {
    for (const { id, rescued } of notices ?? []) {
      if (shown.current.has(id)) continue;
      shown.current.add(id);
      const onPress = () => void dismissMutation.execute({ id });
      showAlert(...texts[rescued](), [{ text: text('alertOKButtonTitle'), onPress }]);
    }
  }, [notices]);
  return null;
}
