import { type ReactNode, useContext, useEffect } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { InFrontContext, useCloseHandler } from '../base/back';
import { createStore } from '../base/store';
import { FocusHolder } from './FocusHolder';

/** How many modals have opened. The newest lies over the others, so what must stay on top opens anew with each. */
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

/** The platform's modal window; a back step asks it to close, and never reaches what lies under it. */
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
