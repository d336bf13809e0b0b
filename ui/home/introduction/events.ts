import { recordClientEvent } from '../../data';

/** The category for events about the introduction to Home, and the hints that follow it. */
const HOME_FLE_CATEGORY = 'fle';
const HOME_FLE_ACTION = 'home-fle-flow-halcyon-2020';
export const HomeFLEEventLabel = {
  DisplayLanding: 'display-fle-landing-page',
  StartFlowFromLanding: 'start-flow-from-landing-page',
  ScratchpadTooltip: 'display-fle-scratchpad-tooltip',
  AllNotesTooltip: 'display-go-to-all-notes-tooltip',
  CustomizeTooltip: 'display-customize-tooltip',
} as const;
type HomeFLEEventLabel = (typeof HomeFLEEventLabel)[keyof typeof HomeFLEEventLabel];

export const recordHomeFLE = (label: HomeFLEEventLabel): void =>
  recordClientEvent({ category: HOME_FLE_CATEGORY, action: HOME_FLE_ACTION, label });
