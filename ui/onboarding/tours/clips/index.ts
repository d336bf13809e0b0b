/*
 * Builds the Lottie document of a clip from its name, anew at each call.
 */
import type { LottieDocument } from '../../../kit/theme/lottie';
import { makeFilm } from './scene';
import { scenes } from './scenes';

export type ClipName = keyof typeof scenes;
export const makeClip = (name: ClipName): LottieDocument => makeFilm(scenes[name]);
