import { Colors } from '../../../kit';
import { GoalPickers } from '../../firstRun/choices';

/** Not a level's number: that is its place on the way to a goal. */
export const LEVEL_IDS = {
  ADVENTURER: 0,
  COLLECTOR: 1,
  TAGGER: 2,
  INVENTOR: 3,
  VISUAL_THINKER: 4,
  LIBRARIAN: 5,
  VISIONARY: 6,
  MEMORY_MAGNET: 7,
  DETECTIVE: 8,
  CREATIVE_BRAINS: 9,
  QUILL_NERD_1: 10,
  QUILL_NERD_2: 11,
  QUILL_NERD_3: 12,
  QUILL_NERD_4: 13,
  QUILL_NERD_5: 14,
  QUILL_NERD_6: 15,
} as const;
export type LevelID = (typeof LEVEL_IDS)[keyof typeof LEVEL_IDS];
/** Of cards and seals. */
export const levelColors = {
  green: Colors.QuilldexGreen,
  blue: Colors.OceanBoatBlue,
  yellow: Colors.KeyLimePie,
  orange: Colors.TenneLightest,
  pink: Colors.Raisin,
} as const;
export type LevelColor = keyof typeof levelColors;

const level = <Name extends string>(name: Name, themeColors: LevelColor, milestones: string) => ({
  /** Its key among the texts. */
  name,
  themeColors,
  /**
   * What leads to the next level, in order. A name begins with its kind: a lesson on a feature (`howTo`), an article (`read`),
   * a video (`watch`) or something to do in the app, as often as the name says (`do`).
   */
  milestones: milestones.split(' '),
});
const nerd = <Name extends string>(name: Name, notes: number, multimediaNotes: number, tags: number) =>
  level(
    name,
    'pink',
    `doCreate${notes}Notes doCreate${multimediaNotes}MultimediaNotes doAdd${tags}Tags doAdd1Notebook`,
  );
export const levelData = {
  [LEVEL_IDS.ADVENTURER]: level('adventurer', 'green', 'howToTourNoteEditor doCreate1Notes'),
  [LEVEL_IDS.COLLECTOR]: level(
    'collector',
    'blue',
    'howToScanWhiteboards doCreate3Notes doAddAttachement doUseQuilldex2Days',
  ),
  [LEVEL_IDS.TAGGER]: level('tagger', 'blue', 'howToCreateTags doCreate3Notes doAddATag doUseQuilldex2Days'),
  [LEVEL_IDS.INVENTOR]: level(
    'inventor',
    'blue',
    'read5CreativeMinds readQuilldexsBeginnerGuide howToCaptureWebContent doAttachAWebClip',
  ),
  [LEVEL_IDS.VISUAL_THINKER]: level(
    'visualThinker',
    'yellow',
    'howToChangeViewOptions doCreate6Notes doAddSketchNote doUseQuilldex3Days',
  ),
  [LEVEL_IDS.LIBRARIAN]: level(
    'librarian',
    'yellow',
    'howToCreateNotebooks doCreate6Notes doAddANotebook doUseQuilldex3Days',
  ),
  [LEVEL_IDS.VISIONARY]: level(
    'visionary',
    'yellow',
    'read38Things readGoingPaperless doAttachAFile doAttachAnImage',
  ),
  [LEVEL_IDS.MEMORY_MAGNET]: level(
    'memoryMagnet',
    'orange',
    'howToSetupShortcutNote doCreate9Notes doSetAReminder doRecordAudioNote',
  ),
  [LEVEL_IDS.DETECTIVE]: level(
    'detective',
    'orange',
    'howToSearch doSaveSearch doCreate10Notes howToUseFiltersToSearch',
  ),
  [LEVEL_IDS.CREATIVE_BRAINS]: level(
    'creativeBrain',
    'orange',
    'readGettingThingsDone watchQuilldexForGmail doCreateProjectPlan howToConnectIFTTT',
  ),
  [LEVEL_IDS.QUILL_NERD_1]: nerd('quillnerd1', 40, 10, 2),
  [LEVEL_IDS.QUILL_NERD_2]: nerd('quillnerd2', 55, 20, 5),
  [LEVEL_IDS.QUILL_NERD_3]: nerd('quillnerd3', 60, 40, 10),
  [LEVEL_IDS.QUILL_NERD_4]: nerd('quillnerd4', 70, 80, 15),
  [LEVEL_IDS.QUILL_NERD_5]: nerd('quillnerd5', 80, 120, 25),
  [LEVEL_IDS.QUILL_NERD_6]: nerd('quillnerd6', 90, 160, 50),
};

/** The ten levels on the way to a goal; only the second to the fourth differ. */
const wayThrough = (...levels: readonly LevelID[]): readonly LevelID[] => [
  LEVEL_IDS.ADVENTURER,
  ...levels,
  LEVEL_IDS.QUILL_NERD_1,
  LEVEL_IDS.QUILL_NERD_2,
  LEVEL_IDS.QUILL_NERD_3,
  LEVEL_IDS.QUILL_NERD_4,
  LEVEL_IDS.QUILL_NERD_5,
  LEVEL_IDS.QUILL_NERD_6,
];
export const levelsOfGoal: Record<GoalPickers, readonly LevelID[]> = {
  [GoalPickers.NOTE_TAKER]: wayThrough(
    LEVEL_IDS.COLLECTOR,
    LEVEL_IDS.VISUAL_THINKER,
    LEVEL_IDS.MEMORY_MAGNET,
  ),
  [GoalPickers.ORGANIZER]: wayThrough(LEVEL_IDS.TAGGER, LEVEL_IDS.LIBRARIAN, LEVEL_IDS.DETECTIVE),
  [GoalPickers.CREATIVE]: wayThrough(LEVEL_IDS.INVENTOR, LEVEL_IDS.VISIONARY, LEVEL_IDS.CREATIVE_BRAINS),
  [GoalPickers.NONE]: [],
};
