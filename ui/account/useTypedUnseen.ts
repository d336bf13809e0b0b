import { type BaseSyntheticEvent, useEffect, useRef } from 'react';
import { useLatest } from '../kit';

/** In less time nobody reads what a form is for, thinks of a password and begins to type it. */
const READING_MS = 500;
/** Between two keys that are typed in one go. */
const LONGEST_GAP_MS = 700;

/**
 * Whoever types address and password in one go means to sign in. If the service doesn't know the address, the form for a new
 * account comes in between, and their Enter mustn't make one: it counts only after a pause, in which they may have seen it.
 */
export function useTypedUnseen(typed: string) {
  const shownAt = useRef(Number.POSITIVE_INFINITY);
  /** When the last key came that was typed in one go with those before the form. */
  const unseenAt = useRef<number>(undefined);
  const latest = useLatest(typed);
  useEffect(() => {
    const frame = requestAnimationFrame((now) => {
      shownAt.current = now;
      // It waited for the field.
      if (latest.current) unseenAt.current = now;
    });
    return () => cancelAnimationFrame(frame);
  }, [latest]);
  return {
    /** By its own time, for a busy device brings a key late. */
    noticeKey({ timeStamp }: Pick<BaseSyntheticEvent, 'timeStamp'>): void {
      const isInOneGo = unseenAt.current !== undefined && timeStamp - unseenAt.current < LONGEST_GAP_MS;
      unseenAt.current = isInOneGo || timeStamp < shownAt.current + READING_MS ? timeStamp : undefined;
    },
    isTypedUnseen: (): boolean => unseenAt.current !== undefined,
  };
}
