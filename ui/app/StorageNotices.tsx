import { useEffect, useRef } from 'react';
import { gql, type StorageNoticeRescued, useSubscription } from '../data';
import { textsOf } from '../i18n';
import { showAlert } from '../kit';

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

/** Tells of files on the device that had to be put aside, each until it was read. */
export function StorageNotices() {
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
