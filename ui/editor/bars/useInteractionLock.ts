import { useEffect, useState } from 'react';
import { host, type TooltipEvent, TooltipEventKey, TooltipEventTypes } from '../../kit';

/** True while a hint that explains the bars wants them to keep still. */
export function useInteractionLock(): boolean {
  const [isLocked, setLocked] = useState(false);
  useEffect(
    () =>
      host().events.on(TooltipEventKey, ({ type }: TooltipEvent) => {
        if (type === TooltipEventTypes.DISABLE_KEYBOARD_BAR_INTERACTIONS) setLocked(true);
        else if (type === TooltipEventTypes.ENABLE_KEYBOARD_BAR_INTERACTIONS) setLocked(false);
      }),
    [],
  );
  return isLocked;
}
