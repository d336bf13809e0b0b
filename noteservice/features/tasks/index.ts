import { defineFeature } from '../defineFeature';
import { settingsCommands } from './settings';
import { followTexts, taskCommands } from './tasks';

export default defineFeature({
  commands: { ...taskCommands, ...settingsCommands },
  start: followTexts,
});
