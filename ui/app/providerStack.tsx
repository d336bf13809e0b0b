import type { ComponentType, ReactNode } from 'react';

/** A wrapper by its name, and the properties that it takes of those given to the whole stack. */
export interface Layer<P> {
  name: string;
  // biome-ignore lint/suspicious/noExplicitAny: each wrapper has properties of its own
  Wrapper: ComponentType<any>;
  propsOf?: (props: P) => Record<string, unknown>;
}

/** Puts wrappers around each other, the first one outermost. */
export const ProviderStack = <P,>({
  layers,
  given,
  children,
}: {
  layers: readonly Layer<P>[];
  given: P;
  children: ReactNode;
}): ReactNode =>
  layers.reduceRight<ReactNode>(
    (inner, { name, Wrapper, propsOf }) => (
      <Wrapper key={name} {...propsOf?.(given)}>
        {inner}
      </Wrapper>
    ),
    children,
  );
