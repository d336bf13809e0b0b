import { useEffect, useState } from 'react';
import type { Animated } from 'react-native';
import { createLogger } from '../../../core/logger';

const logger = createLogger('ui');
type List = typeof import('./CollectionListImpl').CollectionListImpl;
const getReadyAfterMs = 2200;

/**
 * The content of the drawer. Its list loads much data, so it is created some time after the app's start, or when the user
 * opens the drawer. From then on it stays.
 */
export function CollectionList({ drawerOpenProgress }: { drawerOpenProgress: Animated.Value }) {
  const [isMounted, setIsMounted] = useState(false);
  const [isDrawerVisible, setIsDrawerVisible] = useState(false);
  const [Content, setContent] = useState<List>();
  useEffect(() => {
    const timer = setTimeout(() => setIsMounted(true), getReadyAfterMs);
    return () => clearTimeout(timer);
  }, []);
  useEffect(() => {
    const id = drawerOpenProgress.addListener(({ value }) => {
      setIsDrawerVisible(value > 0);
      if (value > 0) setIsMounted(true);
    });
    return () => drawerOpenProgress.removeListener(id);
  }, [drawerOpenProgress]);
  // Asked for before anybody needs it, and again at each opening should it not have come.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (Content) return;
    import('./CollectionListImpl').then(
      (file) => setContent(() => file.CollectionListImpl),
      (error) => logger.error('The side navigation could not be fetched', error),
    );
  }, [Content, isDrawerVisible]);
  return isMounted && Content ? <Content isDrawerVisible={isDrawerVisible} /> : null;
}
