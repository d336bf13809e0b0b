export { CachedImage, forgetKeptImages } from './CachedImage';
export { ProfileBanner } from './ProfileBanner';
export { ProfileImage } from './ProfileImage';
export { uploadPercentage } from './quota';
