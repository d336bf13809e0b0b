import { host } from '../../kit';

/** One of the templates that a user can have above the keyboard. */
export interface MicrotemplateButtonData {
  id: string;
  /** It stands there. */
  selected: boolean;
  buttonText: string;
}

/** The bars above the keyboard may stand in roots of their own, so they hear of the choice as an event. */
export const MicrotemplateEventKey = 'MicrotemplateEvent';
export const MicrotemplateEventTypes = {
  SELECTED_MICROTEMPLATES: 'selectedMicrotemplates',
  REQUEST_SELECTED_MICROTEMPLATES: 'requestSelectedMicrotemplates',
  SHOW_MICROTEMPLATE_PREVIEW: 'showMicrotemplatePreview',
} as const;

export type MicrotemplateEvent =
  | { type: 'selectedMicrotemplates'; payload?: readonly MicrotemplateButtonData[] | null }
  | { type: 'requestSelectedMicrotemplates'; payload: null }
  | { type: 'showMicrotemplatePreview'; payload: MicrotemplateButtonData };

export const sendMicrotemplateEvent = (event: MicrotemplateEvent): void =>
  host().events.emit(MicrotemplateEventKey, event);
export const onMicrotemplateEvent = (listener: (event: MicrotemplateEvent) => void): (() => void) =>
  host().events.on(MicrotemplateEventKey, listener);
