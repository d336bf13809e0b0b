/*
 * Connects and disconnects Google Calendar, keeping the store in step with what the service says.
 */
import { createLogger } from '../../core/logger';
import { gql } from '../data';
import { textsOf } from '../i18n';
import { showAlert } from '../kit';
import { requestGoogleConnection, serviceAccess } from '../services/google/connection';
import { failureReason } from './failureReason';
import type { CalendarStore } from './store/CalendarStore';

const logger = createLogger('calendar');
const text = textsOf('CalendarWidget');
const calendarDisconnectMutation = gql('mutation { calendarDisconnect { success } }');

/** Returns whether there is access now, even if it was given earlier. Doesn't throw, but shows what went wrong. */
export async function connectToGoogleCalendar(store: CalendarStore): Promise<boolean> {
  let problem: string | undefined;
  try {
    const access = await serviceAccess();
    // Thrown into the catch below, so that it is logged and explained like any other failure.
    if (!access) throw new Error('The service doesn’t know this person');
    // Show nothing if the user has cancelled.
    if (await requestGoogleConnection(access, 'calendar')) problem = text('connectFailedRefused');
  } catch (error) {
    logger.error('Unable to sign in to google calendar', error);
    problem = failureReason(error);
  }
  // Runs after success, refusal and cancelling alike, and alone decides the result: a failed
  // attempt stays silent if access exists anyway.
  const isConnected = await store.refresh();
  if (problem && !isConnected) showAlert(text('connectFailedTitle'), problem);
  return isConnected;
}

export async function disconnectCalendar(store: CalendarStore): Promise<void> {
  // The store forgets only after the service has answered. If the call throws, the store is left
  // as it was and the caller gets the error.
  await calendarDisconnectMutation.execute();
  store.forget();
}
