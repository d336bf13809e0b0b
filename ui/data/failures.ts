import { isDiskError, isLimitReached } from '../../core/errors';
import { textsOf } from '../i18n';

const text = textsOf('Errors');

/** What a failed request says. Its `errorList` holds what the data layer ran into, one entry for each. */
interface Entry {
  name?: string;
  message?: string;
  errorCode?: unknown;
}
const listOf = (error: unknown): readonly Entry[] | undefined =>
  (error as { errorList?: readonly Entry[] } | null | undefined)?.errorList;

export function getErrorMessage(error: unknown): string {
  const list = listOf(error);
  if (list) return list.map((entry) => `${entry.message ?? String(entry)}\n`).join('');
  return (error as Entry | null | undefined)?.message ?? 'unable to parse error';
}
const explained = new WeakSet<object>();
/** Whether somebody has already read the reason to show it. */
export const isExplained = (error: Error): boolean => explained.has(error);
/** The reason for a failure if people can do something about it. */
function hindranceOf(error: unknown): string | undefined {
  if (typeof error === 'object' && error) explained.add(error);
  if (isDiskError(error)) return text('deviceFull');
  if (isLimitReached(error)) return text('limitReached');
  const causes = listOf(error) ?? [error as Entry | null | undefined];
  return causes.some((cause) => cause?.name === 'RetryError') ? text('error_NoAnswer') : undefined;
}
/** Why something has failed. Other reasons than these wouldn't mean anything to people. */
export const reasonOf = (error: unknown): string => hindranceOf(error) ?? text('cannotBeDone');
/** Like `getErrorMessage`, but technical messages become a sentence for people. */
export function failureText(error: unknown): string {
  const message = getErrorMessage(error).trim();
  const isReadable = message !== '' && !/\b\w+=|Exception/.test(message);
  return hindranceOf(error) ?? (isReadable ? message : text('cannotBeDone'));
}
/** The "key=value" words of the message. */
export const getErrorInfo = (error: unknown): Map<string, string | undefined> =>
  new Map(
    (getErrorMessage(error).match(/\S+/g) ?? []).map((word) => {
      const at = word.indexOf('=');
      return at < 0 ? [word, undefined] : [word.slice(0, at), word.slice(at + 1)];
    }),
  );
/** The code that the service gave last, or -1. */
export function getServiceErrorCode(error: unknown): number {
  const last = listOf(error)?.findLast(({ name }) => name === 'ServiceError');
  return typeof last?.errorCode === 'number' ? last.errorCode : -1;
}
