import { useEffect, useMemo, useRef, useState } from 'react';
import {
  getWidgetContentQuery,
  MetricName,
  onLastCall,
  setScratchPadContentMutation,
  useAppStatus,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { NewNoteIcon, showAlert, showToast, TooltipLocation, TrashIcon } from '../../kit';
import { tellOf } from '../../notes/options/tellOf';
import { Widget, WidgetOptionKeys } from '../frame/Widget';
import { useReportWidgetLoaded } from '../HomeContext';
import { ScratchPadHint } from '../hints/hints';
import { useWidgetEvents } from '../widgetEvents';
import { homeLogger, type WidgetProps } from '../widgets';
import { PadText } from './PadText';
import { makeNoteOf } from './padNotes';
import { ScratchPad } from './ScratchPad';

const text = textsOf('Home');

/** The pad's words, which are saved by and by, and at the latest when the pad or the app goes out of sight. */
function usePadText(id: string) {
  const { data, loading } = useSubscription(getWidgetContentQuery, { id });
  const [words, setWords] = useState('');
  const pad = useMemo(
    () =>
      new PadText({
        save: (content, previousContentHash) =>
          setScratchPadContentMutation.execute({ widget: id, content, previousContentHash }),
        read: () => getWidgetContentQuery.execute({ id }),
        onChange: setWords,
        onFailure: (error) => homeLogger.error('Saving the scratch pad failed:', error),
      }),
    [id],
  );
  useEffect(() => {
    if (data) pad.receive(data);
  }, [data, pad]);
  useEffect(() => {
    const forget = onLastCall(pad.save);
    return () => {
      forget();
      void pad.save();
    };
  }, [pad]);
  const status = useAppStatus();
  useEffect(() => {
    if (status !== 'active') void pad.save();
  }, [status, pad]);
  return { pad, words, isLoading: loading || !data };
}

export function ScratchPadWidget(props: WidgetProps) {
  const { pad, words, isLoading } = usePadText(props.widgetData.id);
  useReportWidgetLoaded(!isLoading, MetricName.HomeScratchpadAggregatedLoad);
  const recordStep = useWidgetEvents(props, 'Scratchpad', 'scratchpad');
  const record = (step: string, scratchpadCharLength = pad.text.length) =>
    recordStep(step, { scratchpadCharLength });
  const isConverting = useRef(false);

  const convert = async () => {
    const converted = pad.text;
    if (isConverting.current || !converted.trim()) return;
    isConverting.current = true;
    try {
      const title = await makeNoteOf(converted);
      // What was written meanwhile is in no note yet.
      if (pad.text === converted) {
        pad.write('');
        await pad.save();
      }
      tellOf(title, (NOTE_TITLE) => text('scratchPadConverted', { NOTE_TITLE }));
    } catch (error) {
      homeLogger.error('Making a note of the scratch pad failed:', error);
      showToast({ data: text('scratchPadConvertFailed'), position: 'bottom' });
    } finally {
      isConverting.current = false;
    }
  };
  const clear = async () => {
    const cleared = pad.text;
    pad.write('');
    if (await pad.save()) return;
    if (!pad.text) pad.write(cleared);
    showToast({ data: text('clearScratchPadFailed'), position: 'bottom' });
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

  const [bottomEdge, setBottomEdge] = useState(0);
  return (
    <Widget
      {...props}
      tooltipLocation={TooltipLocation.HomeScratchPad}
      onLayout={({ nativeEvent: { layout } }) => setBottomEdge(layout.y + layout.height)}
      options={[
        {
          key: WidgetOptionKeys.ConvertToNote,
          title: text('convertToNote'),
          image: NewNoteIcon,
          isDisabled: !words.trim(),
          onDismissAfterPress: () => {
            record('overflow>convert-to-note');
            void convert();
          },
        },
        {
          key: WidgetOptionKeys.ClearScratchPad,
          title: text('clearScratchPad'),
          image: TrashIcon,
          isDisabled: !words,
          onDismissAfterPress: () => {
            record('overflow>clear-scratchpad');
            askToClear();
          },
        },
      ]}
      renderContent={() => (
        <>
          <ScratchPadHint bottomEdge={bottomEdge} />
          <ScratchPad
            isLoading={isLoading}
            bodyText={words}
            handleChangeText={(next) => pad.write(next)}
            handleFocus={() => record('focus')}
            handleBlur={() => void pad.save()}
            handleNearLimit={(length) => record('almost-reach-limit', length)}
            handleReachLimit={(length) => record('reach-limit', length)}
            handleConvertToNote={() => {
              record('convert-to-note-from-reach-limit');
              void convert();
            }}
          />
        </>
      )}
    />
  );
}
