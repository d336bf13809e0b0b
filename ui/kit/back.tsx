import { type ReactNode, useEffect } from 'react';
import { Modal, type ModalProps } from 'react-native';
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

/** The platform's modal window; a back step asks it to close, and never reaches what lies under it. */
export function KitModal({
  onRequestClose,
  visible = true,
  ...rest
}: Omit<ModalProps, 'onRequestClose'> & { onRequestClose?: () => void; children?: ReactNode }) {
  useBackHandler(visible, () => onRequestClose?.());
  return (
    <Modal
      supportedOrientations={['portrait', 'landscape']}
      {...rest}
      visible={visible}
      onRequestClose={onRequestClose}
    />
  );
}
