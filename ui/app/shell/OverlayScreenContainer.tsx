import { useContext } from 'react';
import { OverlayScreenContext } from './later';

/** Draws what a tour shows over the whole window. */
export function OverlayScreenContainer() {
  const { CurrentOverlayScreen, hideOverlayScreen } = useContext(OverlayScreenContext);
  if (!CurrentOverlayScreen) return null;
  const { Component, props } = CurrentOverlayScreen;
  return <Component close={hideOverlayScreen} {...props} />;
}
