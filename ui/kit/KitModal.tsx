import { type ReactNode, useContext, useEffect } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { InFrontContext, useCloseHandler } from '../base/back';
import { createStore } from '../base/store';
import { FocusHolder } from './FocusHolder';

/**
 * The number of modals that were opened. Each new one covers the others, so anything that must stay on top has to open
 * again.
 */
export const openedModals = createStore(0);

type KitModalProps = Omit<ModalProps, 'onRequestClose'> & {
  onRequestClose?: () => void;
  children?: ReactNode;
};
export function KitModal(props: KitModalProps) {
  const { visible = true } = props;
  useEffect(() => {
    if (visible) openedModals.set(openedModals.get() + 1);
  }, [visible]);
  return <ModalWindow {...props} />;
}

/** The platform's modal window. A back step asks it to close, and never reaches anything below it. */
export function ModalWindow({ onRequestClose, visible = true, children, ...rest }: KitModalProps) {
  const isInFront = useContext(InFrontContext);
  useCloseHandler(visible, () => onRequestClose?.());
  return (
    <Modal
      supportedOrientations={['portrait', 'landscape']}
      {...rest}
      visible={visible}
      onRequestClose={onRequestClose}
    >
      {/* While it fades out, the screen below can be used again. */}
      <InFrontContext.Provider value={isInFront && visible}>
        <FocusHolder />
      </InFrontContext.Provider>
      {children}
    </Modal>
  );
}
