/*
 * Sends camera events to the client's event log under one fixed category.
 */
import { recordClientEvent } from '../../data';

export const recordCameraEvent = (action: string, label: string): void =>
  recordClientEvent({ category: 'quilldex-camera', action, label });
