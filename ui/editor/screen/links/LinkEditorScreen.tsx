/*
 * A form for the text and address of a link. It changes nothing itself: the result goes to the
 * callbacks in the route's params, applyLink on success and cancelLink on leaving, and then the
 * screen closes. An address that can't be opened or looks mistyped keeps the screen open with an
 * error below the field.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { isMistyped } from '../../../../core/urls';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { textsOf } from '../../../i18n';
import { ApplyButton, space, useBackHandler, useNavigation, useTheme } from '../../../kit';
import { FormField } from '../forms/FormField';
import { canOpen, type LinkEditorParams } from './links';

const text = textsOf('NoteEditor');

/** The words of a link and where it leads. */
export const LinkEditorScreen: Screen = () => {
  const navigation = useNavigation<'LinkEditorStack'>();
  const { bgPrimaryColor } = useTheme();
  // The params may be absent, so all are optional here, and the callbacks are called only if they
  // exist.
  const params: Partial<LinkEditorParams> = navigation.state.params ?? {};
  const [title, setTitle] = useState(params.title ?? '');
  const [link, setLink] = useState(params.link ?? '');
  const [isRefused, setIsRefused] = useState(false);
  // Compared with the same empty defaults that the fields start from, so a form opened without
  // params counts as unchanged.
  const isChanged = title !== (params.title ?? '') || link !== (params.link ?? '');
  const canApply = title !== '' && link !== '' && isChanged;
  // Shared by the bar and the back handler, so that cancelLink runs on both ways out.
  const cancel = () => {
    params.cancelLink?.();
    navigation.pop();
  };
  const apply = () => {
    // The disabled button isn't enough, since submitting from the keyboard calls this too.
    if (!canApply) return;
    // An unchanged address is always accepted, even if it leads nowhere.
    if (link !== params.link && (!canOpen(link) || isMistyped(link))) return setIsRefused(true);
    params.applyLink?.(title, link);
    navigation.pop();
  };
  useBar({
    title: text('noteEditorLinkScreenTitle'),
    leading: 'cancel',
    onLeave: cancel,
    buttons: <ApplyButton isBold disabled={!canApply} onPress={apply} />,
  });
  useBackHandler(true, cancel);
  // Looks at the title the screen was opened with, not the typed one. The title gets the focus
  // only if it can be edited and was empty; otherwise the address does.
  const isTitleWanted = params.isTitleEditable === true && !params.title;
  return (
    <ScrollView
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={styles.form}
    >
      {params.isTitleEditable ? (
        <FormField
          multiline
          autoFocus={isTitleWanted}
          label={text('noteEditorLinkTitleLabel')}
          value={title}
          onChangeText={(next) => {
            // Typing in either field removes the error, which returns only if the next attempt is
            // refused as well.
            setTitle(next);
            setIsRefused(false);
          }}
        />
      ) : null}
      <FormField
        multiline
        autoFocus={!isTitleWanted}
        label={text('noteEditorLinkContentLabel')}
        value={link}
        error={isRefused ? text('noteEditorLinkRefused') : undefined}
        onChangeText={(next) => {
          setLink(next);
          setIsRefused(false);
        }}
        inputMode="url"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        spellCheck={false}
        onSubmitEditing={apply}
      />
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  form: { padding: space.lg, gap: space.xl },
});
