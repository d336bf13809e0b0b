import { lazy, Suspense, useEffect, useState } from 'react';
import type { Animated } from 'react-native';

const loadList = () => import('./CollectionListImpl');
const CollectionListImpl = lazy(loadList);
const getReadyAfter = 2200;

/**
 * What the drawer holds. Its list, which follows much data, stays out of the way of the app's start, unless somebody opens
 * the drawer sooner; from then on it stays.
 */
export function CollectionList({ drawerOpenProgress }: { drawerOpenProgress: Animated.Value }) {
  const [isMounted, setIsMounted] = useState(false);
  const [isDrawerVisible, setIsDrawerVisible] = useState(false);
  useEffect(() => {
    // Its code is there before anybody can open the drawer. A failure is told when the list is drawn.
    loadList().catch(() => {});
    const timer = setTimeout(() => setIsMounted(true), getReadyAfter);
    return () => clearTimeout(timer);
  }, []);
  useEffect(() => {
    const follow = (progress: number) => {
      setIsDrawerVisible(progress > 0);
      if (progress > 0) setIsMounted(true);
    };
    const id = drawerOpenProgress.addListener(({ value }) => follow(value));
    return () => drawerOpenProgress.removeListener(id);
  }, [drawerOpenProgress]);
  if (!isMounted) return null;
  return (
    <Suspense fallback={null}>
      <CollectionListImpl isDrawerVisible={isDrawerVisible} />
    </Suspense>
  );
}
