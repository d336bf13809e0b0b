/*
 * Shows the camera's live picture, looks for a page in it, and takes pictures when the parent
 * asks. One effect opens the camera and hands the parent a `takePicture` function, one switches
 * the light, and one sends small frames to the finder and reports the outline. They share refs:
 * `track` for the light, `seen` for the last search result, and `isTaking`, which holds the search
 * back during a picture. The picture is stored as taken, and if a page is found, a processed
 * version is stored beside it.
 */
import { type CSSProperties, useEffect, useRef } from 'react';
import { createLogger } from '../../../core/logger';
import type {
  CameraViewComponent,
  CameraViewProps,
  Files,
  PageCameraEvent,
  PageCameraMode,
} from '../../types';
import { keepPicture } from '../images';
import { finder } from './finder';
import { SEARCH_SIZE } from './findPage';
import { cornersOf, mapQuad, type Quad } from './geometry';
import { stillness } from './stillness';

const logger = createLogger('camera');

/**
 * Ideal sizes are wishes, so a camera with fewer points still opens.
 */
const PICTURE = { width: { ideal: 3840 }, height: { ideal: 2160 } };
const QUALITY = 0.92;
/** How often to look for a page. More often would be too much work for a phone. */
const LOOK_MS = 80;

/** Some browsers on phones can switch the light on, but their types don't say so. */
const setLight = (track: MediaStreamTrack, isOn: boolean) =>
  track.applyConstraints({ advanced: [{ torch: isOn } as MediaTrackConstraintSet] });
/**
 * A browser without `getCapabilities` counts as having no light.
 */
const hasLight = (track: MediaStreamTrack): boolean => 'torch' in (track.getCapabilities?.() ?? {});

async function encoded(picture: ImageBitmap): Promise<Blob> {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
}

/** Takes a picture, and looks for a page in it. If there is none, it is a photo. */
async function takePicture(
  files: Files,
  video: HTMLVideoElement,
  mode: PageCameraMode,
  onTaken: () => void,
): Promise<PageCameraEvent> {
  // The frame is fixed here, so the device may move as soon as `onTaken` is called.
  const picture = await createImageBitmap(video);
  onTaken();
  const { width, height } = picture;
  // Not awaited yet: an async function runs at once up to its first `await`, so the bitmap is
  // already drawn when this returns, and encoding goes on while the finder works.
  const original = encoded(picture).then((file) => keepPicture(files, file));
  if (mode === 'photo') return { originalImageURI: await original, width, height };
  // Sending the bitmap to the worker removes it from this thread, so the canvas must have it first.
  const page = await finder.read(picture, mode).catch((error) => {
    logger.error('A picture stays as the camera took it:', error);
    return null;
  });
  const event = { originalImageURI: await original, width, height };
  if (!page) return event;
  return {
    ...event,
    processedImageURI: await keepPicture(files, page.file),
    processedWidth: page.width,
    processedHeight: page.height,
    metadata: {
      DocType: page.kind,
      Area: page.corners ? { DocArea: cornersOf(page.corners) } : {},
      DocFeatures: { ResFormat: { type: 'jpeg' } },
    },
  };
}

/**
 * Converts places in the picture, as shares of its size, to points of the view, which shows the whole picture in its middle.
 */
function inView({ clientWidth, clientHeight, videoWidth, videoHeight }: HTMLVideoElement, page: Quad): Quad {
  // A video of 1600 × 1200 in a view of 400 × 800 gets the scale 0.25 and shows as 400 × 300, with
  // 250 free above it. A place at y = 0.5 then lies at 250 + 150 = 400.
  const scale = Math.min(clientWidth / videoWidth, clientHeight / videoHeight);
  const [width, height] = [videoWidth * scale, videoHeight * scale];
  return mapQuad(page, ({ x, y }) => ({
    x: (clientWidth - width) / 2 + x * width,
    y: (clientHeight - height) / 2 + y * height,
  }));
}

export function cameraView(files: Files): CameraViewComponent {
  return (props) => <Camera {...props} files={files} />;
}

function Camera({ files, ...props }: CameraViewProps & { files: Files }) {
  const { facing, mode, isFlashOn = false } = props;
  const video = useRef<HTMLVideoElement>(null);
  const track = useRef<MediaStreamTrack>(null);
  const isTaking = useRef(false);
  const still = useRef(stillness(props.visit));
  const seen = useRef<Quad>(null);
  const latest = useRef(props);
  // Runs after each render and before the effects below, so their long-lived callbacks reach the
  // newest props without the camera being opened again.
  useEffect(() => {
    latest.current = props;
  });

  useEffect(() => {
    let isOpen = true;
    let stream: MediaStream | undefined;
    const end = () => {
      for (const one of stream?.getTracks() ?? []) one.stop();
    };
    const restingState = () => (latest.current.mode === 'photo' ? 'idle' : 'targetSearch');
    const take = async (view: HTMLVideoElement) => {
      isTaking.current = true;
      latest.current.onState('takingPicture');
      // Tells the stillness tracker which page this picture is of, as last seen by the search.
      still.current.take(seen.current);
      try {
        return await takePicture(files, view, latest.current.mode, () => {
          if (isOpen) latest.current.onState('processing');
        });
      } finally {
        // Reset even after closing, since the ref outlives a change of `facing` and the search
        // would otherwise stay paused.
        isTaking.current = false;
        if (isOpen) latest.current.onState(restingState());
      }
    };
    const open = async () => {
      const facingMode = facing === 'front' ? 'user' : 'environment';
      stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode, ...PICTURE } });
      // The view may close while the person is still being asked for permission. The cleanup then
      // had no stream to stop, so it must be stopped here or the camera would stay on.
      if (!isOpen) return end();
      const view = video.current!;
      view.srcObject = stream;
      await view.play();
      if (!isOpen) return;
      track.current = stream.getVideoTracks()[0] ?? null;
      // The camera was unplugged, or taken away by the person or another app.
      track.current?.addEventListener('ended', () => {
        if (isOpen) latest.current.onError(new Error('The camera has stopped'));
      });
      latest.current.onCamera({
        takePicture: () => take(view),
        hasFlash: track.current !== null && hasLight(track.current),
      });
    };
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

  // The worker gets one frame at a time. Meanwhile, the view goes on.
  useEffect(() => {
    const show = (page: Quad | null) => {
      seen.current = page;
      latest.current.onOutline(page && cornersOf(inView(video.current!, page)));
    };
    // While a picture is being taken, its own states stay; `take` returns to the resting state of
    // the newest mode.
    if (!isTaking.current) latest.current.onState(mode === 'photo' ? 'idle' : 'targetSearch');
    // Photos need no search, and an outline from the mode before must go.
    if (mode === 'photo') return show(null);
    let isOn = true;
    let next: ReturnType<typeof setTimeout>;
    const look = async () => {
      const view = video.current;
      // The width is 0 until the video has its first data, and a bitmap can't be made from that.
      if (view?.videoWidth && !isTaking.current) {
        const scale = SEARCH_SIZE / Math.max(view.videoWidth, view.videoHeight);
        const frame = await createImageBitmap(view, {
          resizeWidth: Math.round(view.videoWidth * scale),
          resizeHeight: Math.round(view.videoHeight * scale),
          resizeQuality: 'medium',
        });
        const page = await finder.look(frame);
        // The mode may have changed or a picture may have begun while the finder worked, which
        // makes its result outdated.
        if (!isOn || isTaking.current) return;
        show(page);
        if (still.current.isStill(page, performance.now())) latest.current.onStill();
      }
    };
    const goOn = () => {
      // The next wait begins only when the last look has ended, so frames never pile up. A failed
      // look goes on the same way, so one error doesn't end the search.
      if (isOn) next = setTimeout(() => look().then(goOn, goOn), LOOK_MS);
    };
    goOn();
    return () => {
      isOn = false;
      clearTimeout(next);
    };
  }, [mode]);

  return <video ref={video} muted playsInline style={fill} />;
}
/** All of what the picture will show. */
const fill: CSSProperties = { flex: 1, width: '100%', minHeight: 0, objectFit: 'contain', display: 'block' };
