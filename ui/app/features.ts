import type { Feature } from './shell/defineFeature';

const found = import.meta.glob<{ default: Feature }>('../**/feature.ts', { eager: true });
/** What each folder adds to the app, in the order of their paths. */
export const features: readonly Feature[] = Object.values(found).map((file) => file.default);
