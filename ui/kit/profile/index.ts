export { CachedImage, forgetKeptImages } from './CachedImage';
export { isHugePicture } from './Picture';
export { ProfileBanner } from './ProfileBanner';
export { ProfileImage } from './ProfileImage';
export { uploadPercentage } from './quota';
