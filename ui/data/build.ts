import type { StartProperties } from '../../host/types';

/** Every other kind is a developer's own build. */
export const BuildType = { AppStore: 'AppStore', Internal: 'Internal' } as const;

let buildType: string = BuildType.AppStore;
/** Called once at the start, with what the host says. */
export const setBuildType = (properties: Pick<StartProperties, 'buildType'>): void => {
  buildType = properties.buildType;
};
export const getBuildType = (): string => buildType;
export const getIsProduction = (): boolean => buildType === BuildType.AppStore;
