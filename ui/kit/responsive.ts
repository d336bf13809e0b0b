import { useMemo } from 'react';
import type { ImageStyle, TextStyle, ViewStyle } from 'react-native';
import { type TraitCollection, useTraitCollection } from './environment';

/** From the most to the least specific. The first one that fits the window and has a value counts. */
const sizeClasses = {
  compactXCompactY: (x: boolean, y: boolean) => x && y,
  compactXRegularY: (x: boolean, y: boolean) => x && !y,
  regularXCompactY: (x: boolean, y: boolean) => !x && y,
  regularXRegularY: (x: boolean, y: boolean) => !x && !y,
  compactX: (x: boolean) => x,
  regularX: (x: boolean) => !x,
  compactY: (_: boolean, y: boolean) => y,
  regularY: (_: boolean, y: boolean) => !y,
  compactAny: (x: boolean, y: boolean) => x || y,
  regularAny: (x: boolean, y: boolean) => !x || !y,
} as const;
type SizeClass = keyof typeof sizeClasses;
const names = Object.keys(sizeClasses) as SizeClass[];

export type BySizeClass<T> = { [K in SizeClass]?: T };
type Style = ViewStyle & TextStyle & Omit<ImageStyle, keyof ViewStyle>;
export type ResponsiveStyle = { [K in keyof Style]: Style[K] | BySizeClass<Style[K]> };

const isBySizeClass = (value: unknown): value is BySizeClass<unknown> =>
  typeof value === 'object' && value !== null && Object.keys(value).some((key) => key in sizeClasses);

/** A style that names no size class of this window leaves the property unset. */
export function resolveStyles<K extends string>(
  styles: Record<K, ResponsiveStyle>,
  { isHorizontalSizeCompact: x, isVerticalSizeCompact: y }: TraitCollection,
): Record<K, Style> {
  const resolve = (value: unknown) => {
    if (!isBySizeClass(value)) return value;
    const name = names.find((name) => name in value && sizeClasses[name](x, y));
    return name && value[name];
  };
  const resolved = Object.entries<ResponsiveStyle>(styles).map(([name, style]) => [
    name,
    Object.fromEntries(
      Object.entries(style)
        .map(([property, value]) => [property, resolve(value)] as const)
        .filter(([, value]) => value !== undefined),
    ),
  ]);
  return Object.fromEntries(resolved);
}

/** Styles whose values may differ by the window's size class. Give it a constant, not a record made while drawing. */
export function useResponsiveStylesheet<K extends string>(
  styles: Record<K, ResponsiveStyle>,
): Record<K, Style> {
  const traits = useTraitCollection();
  return useMemo(() => resolveStyles(styles, traits), [styles, traits]);
}
