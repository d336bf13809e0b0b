import type { ComponentType, ReactNode } from 'react';
import type { rootLayers, signedInLayers } from './shell/layers';

// biome-ignore lint/suspicious/noExplicitAny: each wrapper takes what it needs of the properties given to all
type Wrapper = ComponentType<any>;
type Layers<Names extends readonly string[]> = { readonly [Name in Names[number]]?: Wrapper };

/**
 * Puts wrappers around each other, the first name outermost: those that folders have brought and the app's own. Names that
 * have no wrapper are left out.
 */
export function createProviderStack<Names extends typeof rootLayers | typeof signedInLayers>(
  names: Names,
  brought: readonly (Layers<Names> | undefined)[],
  own: Layers<Names>,
) {
  const wrappers: Record<string, Wrapper> = Object.assign({}, ...brought, own);
  const layers = names.flatMap((name) => (wrappers[name] ? [[name, wrappers[name]] as const] : []));
  return ({ children, ...given }: { children: ReactNode } & Record<string, unknown>): ReactNode =>
    layers.reduceRight<ReactNode>(
      (inner, [name, Wrapper]) => (
        <Wrapper key={name} {...given}>
          {inner}
        </Wrapper>
      ),
      children,
    );
}
