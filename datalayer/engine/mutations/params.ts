import { InvalidParameterError, MissingParameterError } from '../../../core/errors';
import { parseFieldType, validateSchemaType } from '../../../core/fieldTypes';
import type { MutatorDefinition, PendingMutation } from '../../contracts/graph';

/**
 * Checks that all required parameters are there and that all values fit. Null counts as left out where the type doesn't
 * allow it.
 */
export function checkParams(
  name: string,
  def: MutatorDefinition,
  given: Readonly<Record<string, unknown>>,
): Record<string, unknown> {
  const params: Record<string, unknown> = {};
  for (const param in def.requiredParams)
    if (given[param] === undefined || given[param] === null)
      if (given[param] === undefined || !parseFieldType(def.requiredParams[param]!).isNullable)
        throw new MissingParameterError(`${name} needs ${param}`);
  for (const [param, value] of Object.entries(given)) {
    const type = def.requiredParams[param] ?? def.optionalParams[param];
    // What a refused change has derived is derived again for the one that takes its place.
    if (value === undefined || Object.hasOwn(def.derivedParams ?? {}, param)) continue;
    if (!type) throw new InvalidParameterError(`${name} has no parameter ${param}`);
    if (value === null && !parseFieldType(type).isNullable) continue;
    validateSchemaType(type, `${name}.${param}`, value);
    params[param] = value;
  }
  return params;
}

/** Combines two successive mutations into one, or returns null if both must be sent. */
export function combine(
  def: MutatorDefinition,
  held: PendingMutation,
  next: PendingMutation,
): PendingMutation | null {
  const strategy = def.rollupStrategy;
  if (!strategy || held.name !== next.name || strategy.areSeparate?.(held.params, next.params)) return null;
  const matches = strategy.ifParamsMatch.every(
    ({ prev, next: now, isOptional }) =>
      held.params[prev] === next.params[now] || (isOptional && next.params[now] === undefined),
  );
  if (!matches) return null;
  const params = { ...held.params, ...next.params };
  for (const [param, rule] of Object.entries(strategy.combineParams)) {
    const [former, latter] = [held.params[param], next.params[param]];
    const value = rule === 'first' ? former : latter;
    const other = rule === 'or' ? former : undefined;
    const chosen = typeof rule === 'function' ? rule(former, latter) : value === undefined ? other : value;
    if (chosen === undefined) delete params[param];
    else params[param] = chosen;
  }
  return {
    ...held,
    params,
    timestamp: next.timestamp,
    thriftTimestamp: next.thriftTimestamp,
    ids: { ...held.ids, ...next.ids },
    ...(next.bufferUntil !== undefined && { bufferUntil: next.bufferUntil }),
    rollupInterval: (held.rollupInterval ?? 0) + (next.timestamp - held.timestamp),
  };
}
