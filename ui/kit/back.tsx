import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { Modal, type ModalProps, View } from 'react-native';
import { host } from './host';
import { createStore } from './store';
import { useLatest } from './timing';

/** False within a screen that another one covers: a step back isn't meant for it. */
export const InFrontContext = createContext(true);

/** While active and in front, the newest handler takes the device's back step. */
export function useBackHandler(isActive: boolean, onBack: () => void): void {
  const latest = useLatest({ onBack, isInFront: useContext(InFrontContext) });
  useEffect(() => {
    if (!isActive) return;
    return host().back.addHandler(() => {
      const { onBack, isInFront } = latest.current;
      if (isInFront) onBack();
      return isInFront;
    });
  }, [isActive, latest]);
}

/** For each open overlay who had the focus before it, and before those under it. */
const interrupted: (HTMLElement | null)[][] = [];

/**
 * Takes the focus when a modal or sheet opens: a stray Enter must press neither what is behind nor its first button.
 * Whoever had the focus gets it back in the end, unless something else has taken it by then.
 */
export function FocusHolder() {
  const holder = useRef<View>(null);
  const before = useRef<(HTMLElement | null)[]>([]);
  useLayoutEffect(() => {
    const view = holder.current as unknown as HTMLElement;
    before.current = [document.activeElement as HTMLElement | null, ...(interrupted.at(-1) ?? [])];
    interrupted.push(before.current);
    // It may still lie below the window, which a browser would scroll to it.
    view.focus({ preventScroll: true });
  }, []);
  useEffect(
    () => () => {
      interrupted.splice(interrupted.indexOf(before.current), 1);
      const { activeElement, body } = document;
      // What opened a question may have gone: a menu closes before it asks.
      const last = before.current.find((element) => element !== body && element?.isConnected);
      if (activeElement === body) last?.focus({ preventScroll: true });
    },
    [],
  );
  return <View ref={holder} tabIndex={-1} style={{ position: 'absolute', outlineWidth: 0 }} />;
}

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
