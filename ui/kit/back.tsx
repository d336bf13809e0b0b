import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { Modal, type ModalProps, View } from 'react-native';
import { host } from './host';
import { useLatest } from './timing';

/** While active, the newest handler takes the device's back step. */
export function useBackHandler(isActive: boolean, onBack: () => void): void {
  const latest = useLatest(onBack);
  useEffect(() => {
    if (!isActive) return;
    return host().back.addHandler(() => {
      latest.current();
      return true;
    });
  }, [isActive, latest]);
}

/** Takes the focus when a modal opens, which else goes to its first button: a stray Enter would press that. */
function FocusHolder() {
  const holder = useRef<View>(null);
  useLayoutEffect(() => holder.current?.focus(), []);
  return <View ref={holder} tabIndex={-1} style={{ position: 'absolute', outlineWidth: 0 }} />;
}

/** The platform's modal window; a back step asks it to close, and never reaches what lies under it. */
export function KitModal({
  onRequestClose,
  visible = true,
  children,
  ...rest
}: Omit<ModalProps, 'onRequestClose'> & { onRequestClose?: () => void; children?: ReactNode }) {
  useBackHandler(visible, () => onRequestClose?.());
  return (
    <Modal
      supportedOrientations={['portrait', 'landscape']}
      {...rest}
      visible={visible}
      onRequestClose={onRequestClose}
    >
      <FocusHolder />
      {children}
    </Modal>
  );
}
