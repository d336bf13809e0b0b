import { type ComponentType, createContext, type ReactNode, useContext, useMemo, useState } from 'react';

interface Presented {
  /** Tells two modals of the same component apart. */
  id: number;
  // biome-ignore lint/suspicious/noExplicitAny: any component can be presented, with the properties it takes
  Component: ComponentType<any>;
  props: Record<string, unknown> & { dismissModal: () => void };
}
interface ModalPresenter {
  ModalComponent: Presented | null;
  /** One modal at a time: the latest wins. The component gets `dismissModal` with its properties. */
  presentComponentAsModal(Component: Presented['Component'], props?: Record<string, unknown>): void;
  isPresenting: boolean;
}

export const ModalPresenterContext = createContext<ModalPresenter>({
  ModalComponent: null,
  presentComponentAsModal() {},
  isPresenting: false,
});

export function ModalPresenterProvider({ children }: { children?: ReactNode }) {
  const [ModalComponent, setPresented] = useState<Presented | null>(null);
  const present = useMemo(() => {
    let lastId = 0;
    const dismissModal = () => setPresented(null);
    return (Component: Presented['Component'], props: Record<string, unknown> = {}) =>
      setPresented({ id: ++lastId, Component, props: { ...props, dismissModal } });
  }, []);
  const value = useMemo(
    () => ({ ModalComponent, presentComponentAsModal: present, isPresenting: ModalComponent !== null }),
    [ModalComponent, present],
  );
  return <ModalPresenterContext.Provider value={value}>{children}</ModalPresenterContext.Provider>;
}

export function ModalContainer() {
  const { ModalComponent } = useContext(ModalPresenterContext);
  if (!ModalComponent) return null;
  const { id, Component, props } = ModalComponent;
  return <Component key={id} {...props} />;
}
