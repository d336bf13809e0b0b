/*
 * Supplies what the first run shows for a goal. The hook joins translated texts with icons from
 * the theme into three records, and returns them together with a lookup that falls back to an
 * empty record.
 */
import { useMemo } from 'react';
import { type TextKey, translate } from '../../i18n';
import { type PictureSource, useTheme } from '../../kit';
import { GoalPickers } from './choices';

interface GoalData {
  itemKey: string;
  titleShort: string;
  title: string;
  description: string;
  asset: PictureSource;
}
const unknownGoal: GoalData = {
  itemKey: 'unknownGoal',
  titleShort: '',
  title: '',
  description: '',
  // Draws an empty fragment, so a goal without a record still has an asset that can be rendered.
  asset: () => <></>,
};

/** How each goal is called and drawn. */
export function useGoalData() {
  const { goalIcons } = useTheme().personalizedOnboarding;
  // The records keep their identity until the theme's icons change. The texts are looked up at
  // that moment too, not at each render.
  return useMemo(() => {
    const text = (key: TextKey<'PersonalizationOnboarding'>) => translate('PersonalizationOnboarding', key);
    const noteTaker: GoalData = {
      itemKey: 'goalNoteTaker',
      titleShort: text('goalNoteTakerTitleShort'),
      title: text('goalNoteTakerTitle'),
      description: text('goalNoteTakerDescription'),
      asset: goalIcons.noteTaker,
    };
    const organizer: GoalData = {
      itemKey: 'goalOrganizer',
      titleShort: text('goalOrganizerTitleShort'),
      title: text('goalOrganizerTitle'),
      description: text('goalOrganizerDescription'),
      asset: goalIcons.organizer,
    };
    const creative: GoalData = {
      itemKey: 'goalCreative',
      titleShort: text('goalCreativeTitleShort'),
      title: text('goalCreativeTitle'),
      description: text('goalCreativeDescription'),
      asset: goalIcons.creative,
    };
    // Partial, since a picker value may have no record here; `getGoalData` then gives
    // `unknownGoal` instead of undefined.
    const goals: Partial<Record<GoalPickers, GoalData>> = {
      [GoalPickers.NOTE_TAKER]: noteTaker,
      [GoalPickers.ORGANIZER]: organizer,
      [GoalPickers.CREATIVE]: creative,
    };
    return { noteTaker, organizer, creative, getGoalData: (goal: GoalPickers) => goals[goal] ?? unknownGoal };
  }, [goalIcons]);
}
