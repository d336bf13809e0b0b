import type { AnimationItem } from 'lottie-web';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { isMotionReduced } from '../../../host/web/motion';
import { useLatest } from '../../base/timing';
import type { LottieDocument } from '../theme/lottie';

const logger = createLogger('ui');

interface Props {
  /** A constant, or made with `useCallback`: another function is another film. */
  load(): Promise<LottieDocument>;
  /** When false, the film stands at its first frame. */
  isPlaying: boolean;
  isLooped?: boolean;
  /** The film stops where it is, and goes on from there. */
  isPaused?: boolean;
  /** Called at the end of the film. */
  onFinish?(): void;
  style?: CSSProperties;
}
/** Shows a short film in the Lottie format. Its player is fetched with the first one. */
export function Film({ load, isPlaying, isLooped = false, isPaused = false, onFinish, style }: Props) {
  const place = useRef<HTMLDivElement>(null);
  const [player, setPlayer] = useState<AnimationItem>();
  const finish = useLatest(onFinish);
  useEffect(() => {
    let isLeft = false;
    let made: AnimationItem | undefined;
    void Promise.all([import('lottie-web/build/player/lottie_light'), load()]).then(
      ([{ default: lottie }, animationData]) => {
        if (isLeft) return;
        const container = place.current!;
        made = lottie.loadAnimation({
          container,
          animationData,
          renderer: 'svg',
          loop: isLooped,
          autoplay: false,
        });
        made.addEventListener('complete', () => finish.current?.());
        // With reduced motion, a film that explains something shows the one frame that tells the most.
        const telling = animationData.markers?.[0];
        if (telling && isMotionReduced()) made.goToAndStop(telling.tm, true);
        else setPlayer(made);
      },
      (error) => logger.warn('A film couldn’t be fetched', error),
    );
    return () => {
      isLeft = true;
      made?.destroy();
    };
  }, [load, isLooped, finish]);
  useEffect(() => {
    if (isPlaying) player?.goToAndPlay(0);
    else player?.goToAndStop(0);
  }, [player, isPlaying]);
  useEffect(() => {
    if (!isPlaying) return;
    if (isPaused) player?.pause();
    else player?.play();
  }, [player, isPlaying, isPaused]);
  // As part of a line, the picture would have the room for descenders below it.
  return <div ref={place} aria-hidden style={{ display: 'grid', ...style }} />;
}
