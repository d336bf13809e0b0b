/*
 * Shows the templates in two sections and hands the chosen one to whoever opened the gallery. A
 * press loads the whole template, closes the screen and then calls didChooseTemplate. Leaving in
 * another way calls didCancel when the screen unmounts. Both paths share the isChosen flag, which
 * keeps a choice from being made twice or being taken for a cancellation.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { qdmlToOutline, withDotsAtLineEnds } from '../../../qdml';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { useSubscription } from '../../data/client';
import { textsOf } from '../../i18n';
import {
  HalcyonText,
  ListSectionHeader,
  SettingsRow,
  space,
  useBackHandler,
  useNavigation,
  useTheme,
} from '../../kit';
import { FailedList } from '../../notes/lists/RowsToCome';
import { defaultMicrotemplates, fullMicrotemplateData } from '../../onboarding/microtemplates/microtemplates';
import { templatesQuery } from './documents';
import {
  fetchAhead,
  findTemplate,
  type NoteTemplate,
  OUTLINE_LENGTH,
  tellFailedTemplate,
  withName,
} from './noteTemplates';

const text = textsOf('TemplateScreen');

export interface TemplateGalleryParams {
  noteID?: string;
  payload?: unknown;
  didChooseTemplate(template: NoteTemplate): void;
  /** The gallery was left without a choice. */
  didCancel?(): void;
}

interface TemplateRow {
  id: string;
  label: string;
  outline: string;
}
/**
 * Each id must have an entry in fullMicrotemplateData, or this throws while the gallery renders.
 */
const commonTemplates = () =>
  defaultMicrotemplates().map(({ id, buttonText }) => ({
    id,
    label: buttonText,
    outline: qdmlToOutline(fullMicrotemplateData[id]!.content(), OUTLINE_LENGTH),
  }));

/** The person's own templates, and those that come with the app. */
export const TemplateGallery: Screen = () => {
  const navigation = useNavigation<'TemplateStack'>();
  useBar({ title: text('templateScreenTemplates') });
  const { list } = useTheme();
  // Passed as a function, so the outlines are computed at the first render only.
  const [common] = useState(commonTemplates);
  const { data: own, error } = useSubscription(templatesQuery);
  useEffect(() => fetchAhead((own ?? []).flatMap(({ files }) => files)), [own]);
  useBackHandler(true, () => navigation.pop());

  // A ref and not state, because a second press can come before the next render, and the cleanup
  // below must see the present value.
  const isChosen = useRef(false);
  const didCancel = navigation.getParam('didCancel');
  // The cleanup runs on unmounting, but also when didCancel changes, so the caller should pass one
  // function that stays the same.
  useEffect(
    () => () => {
      if (!isChosen.current) didCancel?.();
    },
    [didCancel],
  );
  const choose = async (id?: string) => {
    if (isChosen.current || !id) return;
    // Set before the first wait, so that a double press loads and hands over one template.
    isChosen.current = true;
    try {
      // Loaded while the gallery is still open: if this fails, the person stays here and can
      // choose again.
      const template = await findTemplate(id);
      navigation.pop();
      navigation.getParam('didChooseTemplate')(template);
    } catch (failure) {
      // Without this, later presses would be ignored and leaving wouldn't count as cancelling.
      isChosen.current = false;
      tellFailedTemplate(failure);
    }
  };

  const section = (title: string, templates: readonly TemplateRow[]) => (
    <View>
      <View style={styles.head}>
        <ListSectionHeader title={title} />
      </View>
      {templates.map(({ id, label, outline }, index) => (
        <SettingsRow
          key={id}
          id={id}
          text={label}
          subText={withDotsAtLineEnds(outline)}
          showDividerBelow={index < templates.length - 1}
          onPress={(chosen) => void choose(chosen)}
        />
      ))}
      {templates.length === 0 && (
        <HalcyonText look="body" style={[styles.hint, { color: list.subtitleColor }]}>
          {text('noOwnTemplates')}
        </HalcyonText>
      )}
    </View>
  );
  // Nothing is listed until the own templates or an error arrive. An error without a list shows
  // the failure above the common templates; a list that was loaded before stays.
  return (
    <ScrollView style={{ backgroundColor: list.backgroundColor }} contentContainerStyle={styles.list}>
      {error && !own && <FailedList />}
      {own && section(text('ownTemplates'), own.map(withName))}
      {/* Show this section after the others, so that nothing moves under a finger. */}
      {(own || error) && section(text('commonTemplates'), common)}
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  list: { paddingBottom: space.xxxl },
  head: { paddingTop: space.xl },
  hint: { padding: space.lg },
});
