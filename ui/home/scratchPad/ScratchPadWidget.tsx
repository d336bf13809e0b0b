import { useEffect, useMemo, useState } from 'react';
import {
  getWidgetContentQuery,
  MetricName,
  onLastCall,
  setScratchPadContentMutation,
  useAppStatus,
  useFormDraft,
  useFormDrafts,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { NewNoteIcon, showAlert, showToast, TooltipLocation, TrashIcon, useWork } from '../../kit';
import { tellOf } from '../../notes/options/tellOf';
import { Widget, WidgetOptionKeys } from '../frame/Widget';
import { useReportWidgetLoaded } from '../HomeContext';
import { ScratchPadHint } from '../hints/hints';
import { useWidgetEvents } from '../widgetEvents';
import { homeLogger, type WidgetProps } from '../widgets';
import { splitAtLimit } from './limits';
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
  const drafts = useFormDrafts();
  const key = `pad ${id}`;
  /** What was pasted beyond the pad's limit. */
  const rest = useFormDraft<string>(drafts, key) ?? '';
  const change = (next: string) => {
    const [kept, more] = splitAtLimit(next);
    // One letter more is typed, and has no room.
    if (more && next.length === pad.text.length + 1) return;
    if (more) drafts?.set(key, kept === pad.text ? rest + more : more + rest);
    else if (!next) drafts?.set(key, null);
    pad.write(kept);
  };
  return { pad, words, rest, change, isLoading: loading || !data || !drafts };
}

export function ScratchPadWidget(props: WidgetProps) {
  const { pad, words, rest, change, isLoading } = usePadText(props.widgetData.id);
  useReportWidgetLoaded(!isLoading, MetricName.HomeScratchpadAggregatedLoad);
  const recordStep = useWidgetEvents(props, 'Scratchpad', 'scratchpad');
  const record = (step: string, scratchpadCharLength = pad.text.length) =>
    recordStep(step, { scratchpadCharLength });

  const [convert] = useWork(async () => {
    const converted = pad.text;
    const whole = converted + rest;
    if (!converted.trim()) return;
    try {
      const title = await makeNoteOf(whole);
      // What was written meanwhile is in no note yet.
      if (pad.text === converted) {
        change('');
        await pad.save();
      }
      tellOf(title, (NOTE_TITLE) => text('scratchPadConverted', { NOTE_TITLE }));
    } catch (error) {
      homeLogger.error('Making a note of the scratch pad failed:', error);
      showToast({ data: text('scratchPadConvertFailed'), position: 'bottom' });
    }
  });
  const clear = async () => {
    const cleared = pad.text + rest;
    change('');
    if (await pad.save()) return;
    if (!pad.text) change(cleared);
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
            convert();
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
            hasMore={rest !== ''}
            handleChangeText={change}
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
