import { useEffect, useRef } from 'react';
import { steadyNow } from '../../core/time';
import {
  followFullDisk,
  gql,
  isExplained,
  reasonOf,
  type StorageNoticeRescued,
  useSubscription,
} from '../data';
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

/** A change that comes later wasn't asked for by the press. */
const LONGEST_AFTER_PRESS_MS = 3000;
/** Whoever knows more about the change has said it by then. */
const OTHERS_FIRST_MS = 200;
/** Notes and forms tell by themselves what they can't keep, and a chosen tab is shown all the same. */
const NEEDS_NO_ANSWER = /Draft|addition|noteSeed|noteSetContent|widgetSetSelectedTab/;
/** Without it, a press would do nothing and nobody would know why. */
function useAnswerWhenFull(): void {
  useEffect(() => {
    let pressedAt = Number.NEGATIVE_INFINITY;
    const press = (event: Event) => {
      if (!(event instanceof KeyboardEvent) || event.key === 'Enter') pressedAt = steadyNow();
    };
    const presses = ['click', 'pointerup', 'keydown'];
    for (const name of presses) addEventListener(name, press, true);
    const stop = followFullDisk((error, document) => {
      if (steadyNow() - pressedAt > LONGEST_AFTER_PRESS_MS || NEEDS_NO_ANSWER.test(document)) return;
      // One press may ask for many changes.
      pressedAt = Number.NEGATIVE_INFINITY;
      setTimeout(() => {
        // A toast would lie under the menu or the settings in which the press was made.
        if (!isAlertOpen() && !isExplained(error)) showAlert('', reasonOf(error));
      }, OTHERS_FIRST_MS);
    });
    return () => {
      for (const name of presses) removeEventListener(name, press, true);
      stop();
    };
  }, []);
}

/** Tells of files on the device that had to be put aside, each until it was read, and answers presses while it is full. */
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
