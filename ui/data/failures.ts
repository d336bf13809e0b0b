import { I18NTable, translate } from '../i18n';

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
/** As `getErrorMessage`, for people: what was said between programs becomes a sentence. */
export function failureText(error: unknown): string {
  const causes = listOf(error) ?? [error as Entry | null | undefined];
  if (causes.some((cause) => cause?.name === 'RetryError'))
    return translate(I18NTable.Errors, 'error_NoAnswer');
  const message = getErrorMessage(error).trim();
  const isReadable = message !== '' && !/\b\w+=|Exception/.test(message);
  return isReadable ? message : translate(I18NTable.Errors, 'cannotBeDone');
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
