/*
 * Turns the template into cards, watches whether each card's promotion is completed, and shows the
 * carousel or, when no card is left to do, the final congratulation. The first unfinished card is
 * the current one, even if later cards are done already.
 */
import { useContext, useMemo } from 'react';
import { combineLatest, startWith } from 'rxjs';
import { featuresEnabled, hasCompletedPromotionObservable, useObservable } from '../../data';
import { TemplatePickers } from '../firstRun/choices';
import { PersonalizationOnboardingContext } from '../firstRun/personalization';
import { Carousel } from './Carousel';
import { CongratsWidget } from './CongratsWidget';
import { cardsFor } from './cards';

/**
 * With this empty list each isDone[at] is undefined, so card 0 is current and the congratulation
 * doesn't show too early.
 */
const none: boolean[] = [];

/** What new people can try next, after the note that they began with. */
export function Checklist({ onDismiss }: { onDismiss(): void }) {
  const { templateType = TemplatePickers.NONE } = useContext(PersonalizationOnboardingContext);
  const cards = useMemo(() => cardsFor(templateType, featuresEnabled.tasks), [templateType]);
  // combineLatest emits nothing until each source has emitted, so startWith(false) gives every
  // card a value at once. Keeping the cards memoised keeps this observable the same between
  // renders.
  const seen = useMemo(
    () =>
      combineLatest(
        cards.map(({ promotion }) => hasCompletedPromotionObservable(promotion).pipe(startWith(false))),
      ),
    [cards],
  );
  const { value: isDone } = useObservable(seen, none);
  const current = cards.findIndex((_, at) => !isDone[at]);
  return current < 0 ? (
    <CongratsWidget onDismiss={onDismiss} />
  ) : (
    <Carousel cards={cards} isDone={isDone} currentCardIndex={current} />
  );
}
