export { CropFrame } from './CropFrame';
export { ImageCropper } from './ImageCropper';
export { useZoom, type ZoomOptions } from './useZoom';
export { transformOf, ZoomableView, type ZoomHandle } from './ZoomableView';
export type { Box, Extent, Place, Size, Zoom } from './zoom';
