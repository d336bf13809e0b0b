import { defineFeature } from '../defineFeature';
import { settingsCommands } from './settings';
import { taskCommands } from './tasks';

export default defineFeature({ commands: { ...taskCommands, ...settingsCommands } });
