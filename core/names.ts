/** An enumeration whose values are their own names: `names('open', 'completed').open` is `'open'`. */
export const names = <const T extends readonly string[]>(...list: T) =>
  Object.freeze(Object.fromEntries(list.map((name) => [name, name]))) as { readonly [K in T[number]]: K };
