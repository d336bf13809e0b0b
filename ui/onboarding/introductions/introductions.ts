/*
 * Links each of four kinds of note to the promotion that remembers its introduction and to the
 * route that shows it.
 */
import { NoteInterstitialType } from '../../app/shell/later';
import { PromotionID } from '../../data';

const { Audio, Reminder, Camera, Sketch } = NoteInterstitialType;

/** The promotion that records that a kind of note has been introduced. */
export const interstitialTypeToPromotionIdMap: ReadonlyMap<NoteInterstitialType, PromotionID> = new Map([
  [Audio, PromotionID.OBEAudioInterstitialShown],
  [Reminder, PromotionID.OBEReminderInterstitialShown],
  [Camera, PromotionID.OBECameraInterstitialShown],
  [Sketch, PromotionID.OBESketchInterstitialShown],
]);
/**
 * These names have to equal the route keys in `feature.ts`.
 */
export type IntroductionRoute =
  | 'AudioInterstitialStack'
  | 'ReminderInterstitialStack'
  | 'CameraInterstitialStack'
  | 'SketchInterstitialStack';
/**
 * The compiler doesn't demand an entry for each kind: one left out of either map makes `get`
 * return undefined.
 */
export const INTERSTITIAL_TYPE_TO_STACK_MAP: ReadonlyMap<NoteInterstitialType, IntroductionRoute> = new Map([
  [Audio, 'AudioInterstitialStack'],
  [Reminder, 'ReminderInterstitialStack'],
  [Camera, 'CameraInterstitialStack'],
  [Sketch, 'SketchInterstitialStack'],
]);
