import { useContext, useEffect } from 'react';
import { useWindowDimensions } from 'react-native';
import { isFirstScreenShown } from '../../base/firstScreen';
import { useLatest } from '../../kit';
import { HomeContext } from '../HomeContext';
import { PICTURE_HEIGHT } from './HomeParallaxScrollView';

/**
 * Calls `onNear` when the widget will soon be visible. `top` is measured from the top of the first widget. This is a
 * separate component, since it is drawn again with every scroll.
 */
export function WhenNear({ top, onNear }: { top: number | undefined; onNear(): void }): null {
  const [{ scrollOffsetY }] = useContext(HomeContext);
  const { height } = useWindowDimensions();
  const isStarted = isFirstScreenShown.use();
  const latest = useLatest(onNear);
  // Half a window before it is visible.
  const isNear = isStarted && top !== undefined && top + PICTURE_HEIGHT < scrollOffsetY + height * 1.5;
  useEffect(() => {
    if (isNear) latest.current();
  }, [isNear, latest]);
  return null;
}
