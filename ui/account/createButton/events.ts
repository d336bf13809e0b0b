/*
 * Turns choices about the creation button into client events, whose labels name the style, or the
 * action and its place. A value without a name is logged as an error, but its event is still sent,
 * with 'unknown' in the label.
 */
import { logger } from '../../../core/logger';
import { CreationButton } from '../../create';
import { ButtonAction, recordClientEvent } from '../../data';

const LABEL = 'create-button-customization-action-selection>';
const UNKNOWN = 'unknown';
/** Events distinguish positions up to this one. */
const LAST_POSITION = 9;

/**
 * The type promises a text for any number, but a missing key gives undefined. That is why the
 * lookups below check the result.
 */
const styleLabels: Readonly<Record<number, string>> = {
  [CreationButton.Default]: 'default',
  [CreationButton.SplitNote]: 'split',
  [CreationButton.Crescent]: 'crescent',
  [CreationButton.Pancake]: 'pancake',
  [CreationButton.BottomsUp]: 'bottoms-up',
  [CreationButton.Orbs]: 'orbs',
  [CreationButton.AndroidFab]: 'floating',
};
const actionLabels: Readonly<Record<number, string>> = {
  [ButtonAction.NewNote]: 'note',
  [ButtonAction.Task]: 'task',
  [ButtonAction.TaskNote]: 'task-note',
  [ButtonAction.Camera]: 'camera',
  [ButtonAction.Audio]: 'audio',
  [ButtonAction.Template]: 'template',
  [ButtonAction.Attachment]: 'attach',
  [ButtonAction.Sketch]: 'sketch',
};

/** The person has come to a style of the button. */
export function sendSwipeEvent(style: CreationButton): void {
  const label = styleLabels[style];
  if (!label) logger.error('Attempting to send swipe event for unknown CreationButton type');
  recordClientEvent({
    category: 'account',
    action: 'swipe-customize-carousel',
    label: LABEL + (label ?? UNKNOWN),
  });
}

/** Tells of each chosen action and its place. */
export function sendActionStoreEvents(actions: readonly ButtonAction[]): void {
  // An empty list sends nothing.
  for (const [i, action] of actions.entries()) {
    // Index 0 to 8 is told as place 1 to 9. From index 9 on, an error is logged and the label ends
    // in 'overflow'.
    const isCounted = i < LAST_POSITION;
    if (!isCounted)
      logger.error(
        'Index out of range error while attempting to send selection saved event for ButtonAction.',
      );
    const label = actionLabels[action];
    if (!label) logger.error('Attempting to send selection saved event for unknown ButtonAction type');
    recordClientEvent({
      category: 'account',
      action: 'store',
      label: `${LABEL}${label ?? UNKNOWN}-stored-${isCounted ? i + 1 : 'overflow'}`,
    });
  }
}
