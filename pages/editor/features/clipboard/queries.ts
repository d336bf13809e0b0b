/*
 * Wraps copy and cut as queries: a flag left out counts as false, and the result is returned as
 * JSON text.
 */
import type { Query } from '../../core/queries';
import type { clipboardFunctions } from './functions';

export function clipboardQueries({ performCopy, performCut }: ReturnType<typeof clipboardFunctions>) {
  const asText =
    (take: typeof performCopy): Query =>
    ({ plain, html, resources }) =>
      JSON.stringify(take(!!plain, !!html, !!resources));
  return { copy: asText(performCopy), cut: asText(performCut) };
}
