/*
 * Hands defineFeature the layer that reads the reminders and the one that announces them.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { DueRemindersProvider } from './DueRemindersProvider';
import { NotificationProvider } from './NotificationProvider';

export default defineFeature({ layers: { DueRemindersProvider, NotificationProvider } });
