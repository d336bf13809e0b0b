import { defineFeature } from '../defineFeature';
import { boardCommands } from './home';

export default defineFeature({ commands: boardCommands });
