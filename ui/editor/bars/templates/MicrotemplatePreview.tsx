/*
 * Shows a full-screen sketch of one template and, on a press of the button, hands its text and
 * title to the editor that opened it. The template is looked up by the id in the route's params,
 * and its content is produced once and then used for both the sketch and the note. Applying closes
 * the screen first and leaves the saving to the callback from the params. On a tablet the screen
 * also takes the focus from the editor while it is open and gives it back when it goes.
 */
import { useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { recordEvent } from '../../../../core/telemetry';
import type { Screen } from '../../../app/navigation/routes';
import { sendNoteEditorEvent } from '../../../app/shell/noteEditorEvent';
import { textsOf } from '../../../i18n';
import {
  barFontScale,
  corners,
  fonts,
  HalcyonText,
  host,
  shadows,
  space,
  useBackHandler,
  useNavigation,
  useSafeAreaInsets,
  useScreenTitleID,
  useTheme,
} from '../../../kit';
import type { MicrotemplateButtonData } from '../../../onboarding/microtemplates/events';
import {
  fullMicrotemplateData,
  type MicrotemplateObject,
} from '../../../onboarding/microtemplates/microtemplates';
import { TemplateSketch } from './TemplateSketch';

const logger = createLogger('editor');
const text = textsOf('Microtemplates');
/**
 * Shared by the view and the create event, so that both are recorded under the same label.
 */
const label = 'microtemplate-picker>template-selection-panel';

export interface MicrotemplatePreviewParams {
  /**
   * The callback travels in the params with the template's data, so the preview itself needs no
   * access to the open note.
   */
  editorPayload: {
    templatePayload: MicrotemplateButtonData;
    /** Fills the open note, and resolves when it is saved. */
    applyTemplate(template: { qdml: string; title: string }): Promise<void>;
  };
}

/** Shows the note that a template would create, before it does. */
export const MicrotemplatePreview: Screen = () => {
  const navigation = useNavigation<'MicrotemplatePreviewStack'>();
  const { templatePayload, applyTemplate } = navigation.getParam('editorPayload');
  const { microtemplatePreview, formattingBar, editButton } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const titleID = useScreenTitleID();
  // Looked up on the first render only. An id without an entry gives undefined; the screen then
  // shows neither title nor sketch, and the button just closes it.
  const [template] = useState<MicrotemplateObject | undefined>(
    () => fullMicrotemplateData[templatePayload.id],
  );
  // Kept in state so that content() runs once. What the user sees is then the same string that
  // apply hands over, even if a second call would give another text.
  const [content] = useState(() => template?.content());
  useBackHandler(true, () => navigation.pop());
  const word = template?.trackingEvent;
  // The word stays the same while the screen is mounted, so later renders don't record the view
  // again. Without a template there is no word and no event.
  useEffect(() => {
    if (word) recordEvent({ category: 'note', action: `view-text-${word}`, label });
  }, [word]);

  useEffect(() => {
    // On a tablet, the note with its keyboard is visible beside this.
    if (!host().device.isTablet) return;
    sendNoteEditorEvent('blur');
    // Runs when the preview is unmounted, however it was closed. On a phone the effect returns
    // before this, so no focus event is sent without a blur before it.
    return () => sendNoteEditorEvent('focusEditorEditMode');
  }, []);

  // Nobody waits for the promise, as the screen is already closing when the note is filled. A
  // rejection is therefore caught here and goes to the log.
  const apply = () => {
    navigation.pop();
    // Comes after the pop, so the button closes the screen even when there is nothing to apply.
    // Empty content counts as nothing too.
    if (!template || !content) return;
    recordEvent({ category: 'note', action: `create-text-${word}`, label });
    applyTemplate({ qdml: content, title: template.title() }).catch((error) =>
      logger.error('The template could not be saved', error),
    );
  };
  // The bottom inset is added to the foot's height and also used as its padding, so the button
  // keeps its room above the inset. With an inset of 34, the foot is at least 124 high, of which
  // 90 are left above the padding.
  return (
    <View style={[styles.screen, { backgroundColor: microtemplatePreview.backgroundColor }]}>
      <ScrollView contentContainerStyle={styles.area}>
        <View style={[styles.sheet, { backgroundColor: formattingBar.backgroundColor }]}>
          {template ? (
            <HalcyonText
              id={titleID}
              role="heading"
              look="title"
              style={{ color: microtemplatePreview.textColor }}
            >
              {template.title()}
            </HalcyonText>
          ) : null}
          {content ? <TemplateSketch content={content} /> : null}
        </View>
      </ScrollView>
      <View
        style={[
          styles.foot,
          { minHeight: 90 + bottom, paddingBottom: bottom },
          {
            backgroundColor: formattingBar.backgroundColor,
            borderTopColor: microtemplatePreview.borderColor,
          },
        ]}
      >
        <Pressable
          role="button"
          onPress={apply}
          style={[styles.apply, { backgroundColor: editButton.backgroundColor }]}
        >
          {({ pressed }) => (
            <HalcyonText
              look="body"
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.bold, { color: editButton.titleColor, opacity: pressed ? 0.7 : 1 }]}
            >
              {text('cta')}
            </HalcyonText>
          )}
        </Pressable>
      </View>
    </View>
  );
};

const styles = StyleSheet.create({
  screen: { flex: 1 },
  area: { flexGrow: 1, padding: space.lg },
  sheet: { flexGrow: 1, padding: space.xl, gap: space.lg, borderRadius: corners.card, ...shadows.middle },
  foot: { borderTopWidth: 1, alignItems: 'center', justifyContent: 'center' },
  apply: {
    minWidth: 155,
    minHeight: 48,
    paddingHorizontal: space.lg,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: corners.thumbnail,
  },
});
