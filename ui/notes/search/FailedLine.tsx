import { failureText } from '../../data';
import { HalcyonText, useTheme } from '../../kit';

/** In place of what couldn't be read. */
export function FailedLine({ error }: { error: unknown }) {
  const message = `Error : ${failureText(error)}`;
  return <HalcyonText style={{ color: useTheme().list.titleColor }}>{message}</HalcyonText>;
}
