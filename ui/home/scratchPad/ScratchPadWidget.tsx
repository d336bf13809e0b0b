/*
 * Connects the scratch pad to its data, its menu and the recording of events. `usePad` supplies
 * the text and the ways to change, convert and clear it, and `ScratchPad` draws it and reports
 * what the user does. Converting can start from the menu or from the band below a full pad, and
 * both run the same work. Clearing goes through a question first. Failures of either are shown as
 * a toast.
 */
import { useState } from 'react';
import { MetricName } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { NewNoteIcon, showAlert, showToast, TooltipLocation, TrashIcon, useWork } from '../../kit';
import { tellOf } from '../../notes/options/tellOf';
import { Widget, WidgetOptionKeys } from '../frame/Widget';
import { useReportWidgetLoaded } from '../HomeContext';
import { ScratchPadHint } from '../hints/hints';
import { useWidgetEvents } from '../widgetEvents';
import { homeLogger, type WidgetProps } from '../widgets';
import { ScratchPad } from './ScratchPad';
import { usePad } from './usePad';

const text = textsOf('Home');

export function ScratchPadWidget(props: WidgetProps) {
  // `words` is the state that is drawn, while `pad.text` is the text at the moment of the call.
  // `on` collects the remaining results, among them `change`, `convert` and `clear`.
  const { pad, words, hasMore, ...on } = usePad(props.widgetData.id);
  useReportWidgetLoaded(!on.isLoading, MetricName.HomeScratchpadAggregatedLoad);
  const recordStep = useWidgetEvents(props, 'Scratchpad', 'scratchpad');
  // By default the length is that of the visible text, without what waits beyond the limit. The
  // limit handlers pass their own, because they run before the change reaches the pad: a paste of
  // 346 characters into an empty pad would otherwise be recorded as 0.
  const record = (step: string, scratchpadCharLength = pad.text.length) =>
    recordStep(step, { scratchpadCharLength });

  const [convert] = useWork(async () => {
    try {
      const title = await on.convert();
      // The title is undefined if there was nothing but white space. No note was made then, so
      // nothing is announced.
      if (title) tellOf(title, (NOTE_TITLE) => text('scratchPadConverted', { NOTE_TITLE }));
    } catch (error) {
      homeLogger.error('Making a note of the scratch pad failed:', error);
      showToast({ data: text('scratchPadConvertFailed'), position: 'bottom' });
    }
  });
  const clear = async () => {
    // When saving fails, `on.clear` has already put the old text back, unless the user has written
    // something new in the meantime.
    if (!(await on.clear())) showToast({ data: text('clearScratchPadFailed'), position: 'bottom' });
  };
  const askToClear = () =>
    showAlert(
      text('clearScratchPadTitle'),
      text('clearScratchPadDescription'),
      [
        { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
        { text: text('clearScratchPad'), style: 'destructive', onPress: () => void clear() },
      ],
      { cancelable: true },
    );

  const [frame, setFrame] = useState({ y: 0, height: 0 });
  return (
    <Widget
      {...props}
      tooltipLocation={TooltipLocation.HomeScratchPad}
      onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}
      options={[
        {
          key: WidgetOptionKeys.ConvertToNote,
          title: text('convertToNote'),
          image: NewNoteIcon,
          isDisabled: !words.trim() && !hasMore,
          onDismissAfterPress: () => {
            record('overflow>convert-to-note');
            convert();
          },
        },
        {
          key: WidgetOptionKeys.ClearScratchPad,
          title: text('clearScratchPad'),
          image: TrashIcon,
          isDisabled: !words && !hasMore,
          onDismissAfterPress: () => {
            // This records the choice in the menu, so it also counts when the user then cancels
            // the alert.
            record('overflow>clear-scratchpad');
            askToClear();
          },
        },
      ]}
      renderContent={() => (
        <>
          <ScratchPadHint frame={frame} />
          <ScratchPad
            isLoading={on.isLoading}
            bodyText={words}
            hasMore={hasMore}
            handleChangeText={on.change}
            handleFocus={() => record('focus')}
            handleBlur={() => void pad.save()}
            handleNearLimit={(length) => record('almost-reach-limit', length)}
            handleReachLimit={(length) => record('reach-limit', length)}
            handleConvertToNote={() => {
              record('convert-to-note-from-reach-limit');
              convert();
            }}
          />
        </>
      )}
    />
  );
}
