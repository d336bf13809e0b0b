/*
 * Wraps the checklist in a Home widget, measures once how long Home took to get this far, and
 * removes the widget when the checklist is dismissed. The frame hands its own removal function to
 * the content, and remove combines that with the deletion in the data layer.
 */
import { useContext, useEffect, useRef } from 'react';
import { createMeasurement, endMeasurement, MetricName, widgetSoftDeleteMutation } from '../../data';
import { Widget } from '../../home/frame/Widget';
import { HomeRenderTimeContext } from '../../home/HomeContext';
import { homeLogger, type WidgetProps } from '../../home/widgets';
import type { Navigation } from '../../kit';
import { useIsGamificationOBEEligible } from '../firstRun/eligibility';
import { Checklist } from './Checklist';

const openActivity = ({ push }: Navigation) => push('UserActivityStack');

/** The checklist on Home, until it is done and closed. */
export function OnboardingChecklistWidget(props: WidgetProps) {
  const hasGoals = useIsGamificationOBEEligible();
  const start = useContext(HomeRenderTimeContext);
  // A ref, because setting it needs no render. It keeps a later change of start from being
  // measured again; a null start is skipped without using up the one chance.
  const isTold = useRef(false);
  useEffect(() => {
    if (start === null || isTold.current) return;
    isTold.current = true;
    endMeasurement(createMeasurement(MetricName.HomeOnboardingAggregatedLoad, start));
  }, [start]);

  // Neither step waits for the other: the widget leaves Home even if the mutation fails, and that
  // failure is only logged.
  const remove = (removeFromHome: () => Promise<void>) => {
    const widget = props.widgetData.id;
    widgetSoftDeleteMutation
      .execute({ widget })
      .catch((error) => homeLogger.warn('The checklist couldn’t be deleted', error));
    void removeFromHome();
  };
  return (
    <Widget
      {...props}
      options={[]}
      onHeaderPress={hasGoals ? openActivity : undefined}
      renderContent={({ handleRemoveWidget }) => <Checklist onDismiss={() => remove(handleRemoveWidget)} />}
    />
  );
}
