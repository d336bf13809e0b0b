/*
 * Joins task and settings commands with a start hook that resettles copied notes' task lists.
 */
import { defineFeature } from '../defineFeature';
import { taskCommands } from './commands';
import { followTexts } from './copies';
import { settingsCommands } from './settings';

export default defineFeature({
  commands: { ...taskCommands, ...settingsCommands },
  start: followTexts,
});
