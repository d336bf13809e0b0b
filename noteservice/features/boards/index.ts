/*
 * Registers the commands and the demo contents of boards as one feature.
 */
import { defineFeature } from '../defineFeature';
import { seedBoard } from './demo';
import { boardCommands } from './home';

export default defineFeature({ commands: boardCommands, seedDemo: seedBoard });
