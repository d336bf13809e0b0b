import { createContext, useCallback, useContext, useEffect } from 'react';
import { host } from './host';
import { useLatest } from './timing';

/** False within a screen that is covered by another one. Back steps aren't meant for it. */
export const InFrontContext = createContext(true);
/** True within a screen that so many others cover that its lists aren't drawn. */
export const FarBelowContext = createContext(false);

/** The functions that Escape calls, the newest last. Each returns whether it has closed something. */
const closers: (() => boolean)[] = [];

const watchers = new Set<() => void>();
/** Call it for each Escape, including those in the editor's page. Returns false if there was nothing to close. */
export function closeNewest(): boolean {
  for (const hear of watchers) hear();
  return closers.findLast((close) => close()) !== undefined;
}

const answerKey = (event: KeyboardEvent): void => {
  if (event.key !== 'Escape' || event.repeat) return;
  // In Safari, a key that gives up a half-typed word comes after its composition, and only the old `keyCode` shows it.
  const isOfWord = event.isComposing || event.keyCode === 229;
  // Prevented, so that nothing else closes at the same press.
  if (isOfWord || closeNewest()) event.preventDefault();
};
export function onEscape(close: () => boolean): () => void {
  if (closers.push(close) === 1) addEventListener('keydown', answerKey, true);
  return () => {
    closers.splice(closers.indexOf(close), 1);
    if (closers.length === 0) removeEventListener('keydown', answerKey, true);
  };
}

/** Calls `hear` at each Escape before anything closes. It can't prevent that. */
export function watchEscape(hear: () => void): () => void {
  watchers.add(hear);
  const end = onEscape(() => false);
  return () => {
    watchers.delete(hear);
    end();
  };
}

let covers = 0;
/** Blocks back steps for everything else while the component is there, as the lock needs it. */
export function useNoWayBack(): void {
  useEffect(() => {
    covers++;
    const takeStep = () => true;
    const end = host().back.addHandler(takeStep);
    const endEscape = onEscape(takeStep);
    return () => {
      covers--;
      endEscape();
      end();
    };
  }, []);
}

/** Returns whether back steps and Escape are meant for this component, because nothing lies over it. */
export function useIsStepMeant(): () => boolean {
  const isInFront = useLatest(useContext(InFrontContext));
  return useCallback(() => isInFront.current && covers === 0, [isInFront]);
}

/** Leaves a screen that has nothing to show any more, once it is in front. Waits for `waitMs`, in case that changes. */
export function useLeaveWhen(isOver: boolean, leave: () => void, waitMs = 0): void {
  const isLeaving = useContext(InFrontContext) && isOver;
  const latest = useLatest(leave);
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => latest.current(), waitMs);
    return () => clearTimeout(timer);
  }, [isLeaving, latest, waitMs]);
}

/** While active and in front, the newest handler gets the device's back step. */
export function useBackHandler(isActive: boolean, onBack: () => void): void {
  useStepBack(isActive, false, onBack);
}

/** Like `useBackHandler`, for menus, sheets and modals, which Escape closes as well. */
export function useCloseHandler(isOpen: boolean, onClose: () => void): void {
  useStepBack(isOpen, true, onClose);
}

function useStepBack(isActive: boolean, isOverlay: boolean, onBack: () => void): void {
  const latest = useLatest(onBack);
  const isMeant = useIsStepMeant();
  useEffect(() => {
    if (!isActive) return;
    const back = () => {
      if (!isMeant()) return false;
      latest.current();
      return true;
    };
    const end = host().back.addHandler(back);
    if (!isOverlay) return end;
    const endEscape = onEscape(back);
    return () => {
      endEscape();
      end();
    };
  }, [isActive, isOverlay, latest, isMeant]);
}
