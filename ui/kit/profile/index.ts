export { CachedImage } from './CachedImage';
export { ProfileBanner } from './ProfileBanner';
export { ProfileImage } from './ProfileImage';
export { uploadPercentage } from './quota';
