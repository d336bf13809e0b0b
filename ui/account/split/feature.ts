import { defineFeature } from '../../app/shell/defineFeature';
import { JexProvider } from './JexContext';

export default defineFeature({ layers: { JexProvider } });
