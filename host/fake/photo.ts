/** A photo with an EXIF value from 1 to 8, which says how to turn it upright. */
export async function turnedPhoto(jpeg: Blob, way: number): Promise<File> {
  const tiff = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, way, 0, 0, 0, 0, 0, 0];
  const exif = [...new TextEncoder().encode('Exif'), 0, 0, ...tiff];
  const note = new Uint8Array([0xff, 0xe1, 0, exif.length + 2, ...exif]);
  return new File([jpeg.slice(0, 2), note, jpeg.slice(2)], 'a.jpg', { type: 'image/jpeg' });
}

/** 35 bytes that claim to be a picture of 20,000 by 20,000 pixels. */
export const hugePicture = 'data:image/gif;base64,R0lGODlhIE4gToAAAAAAAP///ywAAAAAIE4gTgACAkQBADs=';
