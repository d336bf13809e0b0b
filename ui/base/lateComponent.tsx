import { type ComponentType, type ReactNode, Suspense, useEffect } from 'react';
import { Boundary } from './Boundary';
import { forgetLoaded, useLoaded } from './loading';

type Get<P> = () => Promise<ComponentType<P>>;

/**
 * A component whose code comes when it is first drawn. Nobody misses it until then: where it can't be fetched, nothing is
 * drawn, the rest of the app goes on, and the next time it is asked for again.
 */
export const lateComponent =
  <P extends object>(name: string, get: Get<P>): ComponentType<P> =>
  (props) => (
    <Boundary name={name} fallback={() => <Missing get={get} />}>
      <Suspense fallback={null}>
        <Loaded get={get} props={props} />
      </Suspense>
    </Boundary>
  );

function Loaded<P extends object>({ get, props }: { get: Get<P>; props: P }): ReactNode {
  const Content = useLoaded(get);
  return <Content {...props} />;
}
function Missing<P>({ get }: { get: Get<P> }): ReactNode {
  useEffect(() => forgetLoaded(get), [get]);
  return null;
}
