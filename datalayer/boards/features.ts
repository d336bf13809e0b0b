import type { FeatureFlags, PluginContext } from '../contracts/plugins';

export type BoardPluginFeatures = NonNullable<FeatureFlags['boardPluginFeatures']>;

/** Which optional parts of the home board this start of the app shows. */
export const getBoardPluginFeatures = ({
  featureFlags,
}: Pick<PluginContext, 'featureFlags'>): BoardPluginFeatures =>
  featureFlags.boardPluginFeatures ?? { schema: {} };
