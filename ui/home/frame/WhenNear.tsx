import { useContext, useEffect } from 'react';
import { useWindowDimensions } from 'react-native';
import { isFirstScreenShown } from '../../base/firstScreen';
import { useLatest } from '../../kit';
import { HomeContext } from '../HomeContext';
import { PICTURE_HEIGHT } from './HomeParallaxScrollView';

/** `top` counts from the first widget's upper edge. A component of its own, since it is drawn anew with every scroll. */
export function WhenNear({ top, onNear }: { top: number | undefined; onNear(): void }): null {
  const [{ scrollOffsetY }] = useContext(HomeContext);
  const { height } = useWindowDimensions();
  const isStarted = isFirstScreenShown.use();
  const latest = useLatest(onNear);
  // Half a window before it comes into sight.
  const isNear = isStarted && top !== undefined && top + PICTURE_HEIGHT < scrollOffsetY + height * 1.5;
  useEffect(() => {
    if (isNear) latest.current();
  }, [isNear, latest]);
  return null;
}
