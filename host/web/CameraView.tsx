/*
 * Shows the camera's live picture in a video element and hands the parent an object that takes
 * pictures from it. One effect opens the stream, passes that object to `onCamera`, and at its end
 * stops the tracks and passes null. A second effect switches the light on the track that the first
 * has left in a ref.
 */
import { type CSSProperties, useEffect, useRef } from 'react';
import type { CameraPicture, CameraViewComponent, CameraViewProps, Files } from '../types';
import { keepPicture } from './images';

const PICTURE = { width: { ideal: 3840 }, height: { ideal: 2160 } };
const QUALITY = 0.92;

/** Browsers on some phones let a page switch the light, and their types don't know it. */
const setLight = (track: MediaStreamTrack, isOn: boolean) =>
  track.applyConstraints({ advanced: [{ torch: isOn } as MediaTrackConstraintSet] });
const hasLight = (track: MediaStreamTrack): boolean => 'torch' in (track.getCapabilities?.() ?? {});

async function takePicture(files: Files, video: HTMLVideoElement): Promise<CameraPicture> {
  const { videoWidth: width, videoHeight: height } = video;
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(video, 0, 0);
  const picture = await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
  return { originalImageURI: await keepPicture(files, picture), width, height };
}

/**
 * Call it once and keep the result: each call makes a new component type, which React would mount
 * anew, with a new stream.
 */
export function cameraView(files: Files): CameraViewComponent {
  return (props) => <Camera {...props} files={files} />;
}

function Camera({ facing, isFlashOn = false, onCamera, onError, files }: CameraViewProps & { files: Files }) {
  const video = useRef<HTMLVideoElement>(null);
  const track = useRef<MediaStreamTrack>(null);
  // Holds the newest callbacks, so that a parent that passes new functions with each render
  // doesn't make the effect below open the camera again.
  const latest = useRef({ onCamera, onError });
  useEffect(() => {
    latest.current = { onCamera, onError };
  });

  useEffect(() => {
    let isOpen = true;
    let stream: MediaStream | undefined;
    const end = () => {
      for (const one of stream?.getTracks() ?? []) one.stop();
    };
    const open = async () => {
      const facingMode = facing === 'front' ? 'user' : 'environment';
      stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode, ...PICTURE } });
      // The view may have gone, or `facing` changed, while the person was being asked for
      // permission. The cleanup ran before there was a stream to stop, so without this the camera
      // would stay on.
      if (!isOpen) return end();
      const view = video.current!;
      view.srcObject = stream;
      await view.play();
      if (!isOpen) return;
      track.current = stream.getVideoTracks()[0] ?? null;
      // It was unplugged, or taken back by the person or another app.
      track.current?.addEventListener('ended', () => {
        if (isOpen) latest.current.onError(new Error('The camera has stopped'));
      });
      latest.current.onCamera({
        takePicture: () => takePicture(files, view),
        hasFlash: track.current !== null && hasLight(track.current),
      });
    };
    // Failures after the cleanup, such as a `play` that was interrupted by it, concern nobody any
    // more.
    open().catch((error) => isOpen && latest.current.onError(error as Error));
    return () => {
      isOpen = false;
      track.current = null;
      end();
      latest.current.onCamera(null);
    };
  }, [facing, files]);

  useEffect(() => {
    if (track.current && hasLight(track.current))
      setLight(track.current, isFlashOn).catch((error) => latest.current.onError(error as Error));
  }, [isFlashOn]);

  return <video ref={video} muted playsInline style={fill} />;
}
/** All of what the picture will show. */
const fill: CSSProperties = { flex: 1, width: '100%', minHeight: 0, objectFit: 'contain', display: 'block' };
