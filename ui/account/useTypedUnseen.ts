import { useEffect, useRef } from 'react';
import type { NativeSyntheticEvent, TextInputKeyPressEventData } from 'react-native';
import { useLatest } from '../kit';

/** Nobody can read a form, think of a password and begin to type it in less time than this. */
const READING_MS = 500;
/** The longest time between two keys that are typed without looking up. */
const LONGEST_GAP_MS = 700;

/**
 * Some people type their address and password without looking up. If the service doesn't know the address, the form for a
 * new account appears in between, and their Enter must not create one. It only counts after a pause in which they may have
 * seen the form.
 */
export function useTypedUnseen(typed: string) {
  const shownAt = useRef(Number.POSITIVE_INFINITY);
  /** The time of the last key that was typed without a pause since before the form appeared. */
  const unseenAt = useRef<number>(undefined);
  const latest = useLatest(typed);
  useEffect(() => {
    const frame = requestAnimationFrame((now) => {
      shownAt.current = now;
      // These letters were typed before the field was there.
      if (latest.current) unseenAt.current = now;
    });
    return () => cancelAnimationFrame(frame);
  }, [latest]);
  return {
    /** Uses the key's own time, since a busy device handles keys late. */
    noticeKey({ timeStamp, isTrusted, nativeEvent }: NativeSyntheticEvent<TextInputKeyPressEventData>): void {
      // Password managers send keys that nobody has typed, so that pages notice the new text.
      if (!isTrusted && nativeEvent.key !== 'Enter') return;
      // An Enter that was typed before the form comes from the app itself, and on a busy device long after the letters.
      const isInOneGo =
        unseenAt.current !== undefined && (!isTrusted || timeStamp - unseenAt.current < LONGEST_GAP_MS);
      // A password manager fills in the text without keys, and sends it at once.
      const isFilledIn = nativeEvent.key === 'Enter' && latest.current !== '' && timeStamp >= shownAt.current;
      const isTooSoon = timeStamp < shownAt.current + READING_MS && !isFilledIn;
      unseenAt.current = isInOneGo || isTooSoon ? timeStamp : undefined;
    },
    isTypedUnseen: (): boolean => unseenAt.current !== undefined,
  };
}
