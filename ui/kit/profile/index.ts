export { CachedImage } from './CachedImage';
export { ProfileBanner } from './ProfileBanner';
export { ProfileImage } from './ProfileImage';
export { uploadPercentage, useQuotaUsagePercentage } from './quota';
export { CachedSVG, downloadRemoteFileArray } from './remoteFiles';
