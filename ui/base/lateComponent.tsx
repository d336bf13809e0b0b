import { type ComponentType, type ReactNode, Suspense, useEffect } from 'react';
import { Boundary } from './Boundary';
import { host } from './host';
import { forgetLoaded, useLoaded } from './loading';

type Get<P> = () => Promise<ComponentType<P>>;

/**
 * A component whose code is loaded when it is first drawn. Until then, `Waiting` is drawn in its place. If the code can't be
 * fetched, nothing is drawn and the rest of the app goes on. It is fetched again the next time, or at the next touch or
 * change of the network, since some components are always drawn and wait to be opened.
 */
export const lateComponent =
  <P extends object>(name: string, get: Get<P>, Waiting: ComponentType<P> = () => null): ComponentType<P> =>
  (props) => (
    <Boundary
      name={name}
      fallback={(retry) => (
        <>
          <Waiting {...props} />
          <Missing get={get} retry={retry} />
        </>
      )}
    >
      <Suspense fallback={<Waiting {...props} />}>
        <Loaded get={get} props={props} />
      </Suspense>
    </Boundary>
  );

function Loaded<P extends object>({ get, props }: { get: Get<P>; props: P }): ReactNode {
  const Content = useLoaded(get);
  return <Content {...props} />;
}
function Missing<P>({ get, retry }: { get: Get<P>; retry(): void }): ReactNode {
  useEffect(() => {
    forgetLoaded(get);
    const { network } = host();
    const tryAgain = () => {
      if (network.isInternetReachable !== false) retry();
    };
    addEventListener('pointerdown', tryAgain, true);
    const stopFollowing = network.onChange(tryAgain);
    return () => {
      removeEventListener('pointerdown', tryAgain, true);
      stopFollowing();
    };
  }, [get, retry]);
  return null;
}
