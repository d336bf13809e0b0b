/*
 * A form that makes a new space or, if the route has an id, changes an existing one. What the
 * service has saved and what the user has changed are kept apart and laid over each other on each
 * render, which also tells whether there is anything to save. Pressing the button or submitting
 * the name goes through useKeptPress to saveOnce, which checks again and shows failures, and from
 * there to save, which calls the service and closes the form. Access is held as people choose it
 * and translated by fromService and toService at the edges.
 */
import { useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { isLimitReached } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import {
  QDRS_WORKSPACE_DESCRIPTION_LEN_MAX,
  QDRS_WORKSPACE_NAME_LEN_MAX,
} from '../../../../protocol/service/limits';
import type { Screen } from '../../../app/navigation/routes';
import { useShowSpace } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { useIsStepMeant } from '../../../base/back';
import {
  createSpaceMutation,
  failureText,
  gql,
  updateSpaceMutation,
  useSubscription,
  useTransitionSafeNavigate,
} from '../../../data';
import { FormField } from '../../../editor/screen/forms/FormField';
import { getSystemLocale, I18NTable, textsOf, translate } from '../../../i18n';
import {
  ArrowDownIcon,
  EditIcon,
  EyeIcon,
  GrowingIcons,
  HalcyonSwitch,
  HalcyonText,
  HeaderTextButton,
  LockIcon,
  NewNoteIcon,
  space,
  useKeptPress,
  useNavigation,
  useTheme,
  useWork,
} from '../../../kit';
import { cleanName } from '../../../notes/organize/NameForm';
import { fromService, DefaultSpacePermissionLevel as Level, type SpaceAccess, toService } from './access';

const logger = createLogger('ui');
const text = textsOf('SpaceCreation');

/**
 * Used only to find duplicate names; the ids let a space be left out of the comparison with
 * itself.
 */
const spaceNamesQuery = gql('{ WorkspaceList { list { id label } } }');
const spaceDetailsQuery = gql(
  'query ($spaceId: String!) { Workspace(id: $spaceId) { description workspaceType defaultRole } }',
);
/**
 * chooseLevel looks up an icon for each level, so a new level needs one here too.
 */
const levelIcons = {
  [Level.PermissionRequestAccess]: LockIcon,
  [Level.PermissionJoinWithViewAccess]: EyeIcon,
  [Level.PermissionJoinWithEditAccess]: EditIcon,
  [Level.PermissionJoinWithEditAndInviteAccess]: NewNoteIcon,
};

interface Details extends SpaceAccess {
  description: string;
}
/**
 * What a new space starts with. Unchanged, toService makes it DISCOVERABLE without a role: people
 * see it in the directory and have to ask for access.
 */
const newSpace: Details = { description: '', isInDirectory: true, level: Level.PermissionRequestAccess };

/** Undefined until an existing space's details are known: saving must not overwrite what wasn't shown. */
function useSavedDetails(id: string | undefined): Details | undefined {
  // A new space is complete from the first render and needs no query. For an existing one the
  // description and access fields stay hidden, and nothing is saved, while this is undefined.
  const [details, setDetails] = useState(id ? undefined : newSpace);
  useEffect(() => {
    if (!id) return;
    // Turned off by the cleanup, so that an answer arriving after the form has closed or the id
    // has changed is ignored.
    let isShown = true;
    spaceDetailsQuery.execute({ spaceId: id }).then(
      (found) => {
        if (!isShown || !found) return;
        // Translates the service's two values into one choice, for example OPEN with EDIT into a
        // listed space that people join with edit access.
        const access = fromService(found.workspaceType, found.defaultRole);
        setDetails({ description: found.description ?? '', ...access });
      },
      (error) => logger.error('Failed to get additional space info: ', error),
    );
    return () => {
      isShown = false;
    };
  }, [id]);
  return details;
}

const savingFailure = (error: unknown): string =>
  isLimitReached(error) ? text('spaceLimitExceededErrorDescription') : failureText(error);

/** Makes a new space, or changes the name, description and access of one. */
export const SpaceCreation: Screen = () => {
  const navigation = useNavigation<'SpaceEditingStack'>();
  const { getParam } = navigation;
  // Kept from the first render, so the form can't switch between making and changing a space while
  // it is open.
  const [id] = useState(getParam('id'));
  const oldName = getParam('label') ?? '';
  // Without the parameter, as for a new space, the access settings can be changed.
  const canManage = getParam('isManager') ?? true;
  const showSpace = useShowSpace();
  const navigate = useTransitionSafeNavigate();

  const { data: spaces, loading: areNamesUnknown } = useSubscription(spaceNamesQuery);
  const saved = useSavedDetails(id);
  const [typed, setTyped] = useState(oldName);
  // Holds only the fields the user has touched. If just the description was edited, the access
  // still comes from the saved details.
  const [changes, setChanges] = useState<Partial<Details>>({});
  const [failure, setFailure] = useState<string>();
  const details = saved && { ...saved, ...changes };
  const name = cleanName(typed);
  // The space's own old name is never a duplicate, nor is an empty one. Other labels are trimmed
  // before they are compared, and case counts: " Team" on another space clashes with "Team",
  // "team" doesn't.
  const isTaken =
    name !== '' && name !== oldName && !!spaces?.some((one) => one.id !== id && one.label?.trim() === name);
  // A duplicate name goes before a failure from the last attempt, as it already concerns what is
  // typed now.
  const error = isTaken ? text('duplicateSpaceNameError', { trimmedLabel: name }) : failure;
  // A new space always counts as changed. For an existing one only the name can differ until its
  // details are known. Descriptions are compared without outer spaces, so adding a blank at the
  // end enables nothing, and neither does switching the directory off and on again.
  const isChanged =
    !id ||
    name !== oldName ||
    (saved !== undefined &&
      details !== undefined &&
      (details.description.trim() !== saved.description.trim() ||
        details.isInDirectory !== saved.isInDirectory ||
        details.level !== saved.level));
  const canSave = name !== '' && !isTaken && isChanged;

  const isInFront = useIsStepMeant();
  const save = async ({ description, ...access }: Details) => {
    const { type, role } = toService(access);
    const common = { spaceLabel: name, spaceDescription: description, spaceType: type };
    if (id) {
      // The form closes only after the service has agreed. If the call fails, the error goes to
      // saveOnce and the form stays open with all that was typed.
      await updateSpaceMutation.execute({ ...common, spaceId: id, spaceDefaultPrivilegeLevel: role });
      navigation.pop();
      logger.info('Updated space:', id, name);
      return;
    }
    const made = await createSpaceMutation.execute({ ...common, spaceDefaultRole: role });
    // Caught in saveOnce like a failure of the service, so the form stays open and shows an error
    // instead of opening a space without an id.
    if (!made) throw new Error('The new space has no id');
    // The callback and the decision to open the space are settled before pop takes this form away.
    // The callback runs even if the space isn't opened.
    const onSpaceCreated = getParam('onSpaceCreated');
    // The service may take long over it: whoever has left meanwhile does something else.
    const isToOpen = isInFront() && !getParam('disableOpenSpaceOnCreation');
    navigation.pop();
    logger.info('Created space:', made, name);
    if (isToOpen) showSpace(made);
    onSpaceCreated?.(made, typed);
  };
  const [saveOnce, isSaving] = useWork(async () => {
    // The disabled button alone isn't enough: submitting from the keyboard doesn't go through it,
    // and a press kept until the names were loaded may turn out to concern a name that is taken.
    if (!canSave || !details) return;
    setFailure(undefined);
    try {
      await save(details);
    } catch (problem) {
      logger.error(id ? 'Failed to update space:' : 'Error creating space:', id, name, '->', problem);
      setFailure(savingFailure(problem));
    }
  });
  // Saving waits for the details, so that they aren't overwritten unseen, and for the names, so
  // that duplicates can be found. While a press is waiting, isDue keeps the header button
  // disabled.
  const [press, isDue] = useKeptPress(details !== undefined && !areNamesUnknown, saveOnce);
  useBar({
    title: translate(I18NTable.Actions, id ? 'manageSpaceActionTitle' : 'newSpaceActionTitle'),
    leading: 'cancel',
    buttons: (
      <HeaderTextButton isBold disabled={!canSave || isSaving || isDue} onPress={press}>
        {text(id ? 'updateSpace' : 'createSpace')}
      </HeaderTextButton>
    ),
  });

  // Merges into the latest changes and not into those of this render, so two quick edits of
  // different fields both last. A message about the previous attempt goes away with the first
  // edit.
  const change = (next: Partial<Details>) => {
    setChanges((before) => ({ ...before, ...next }));
    setFailure(undefined);
  };
  const chooseLevel = () => {
    // The levels appear in the order in which they are declared, and each value is also the key of
    // its text.
    const data = Object.values(Level).map((level) => ({
      key: level,
      title: text(level),
      image: levelIcons[level],
      isSelected: level === details?.level,
      onDismissAfterPress: () => change({ level }),
    }));
    // The locale matters for capitals: in Turkish a small i becomes İ and not I.
    const title = text('spacePermissionTitle').toLocaleUpperCase(getSystemLocale());
    navigate({ routeName: 'ActionSheet', params: { sections: [{ key: 'main-options', title, data }] } });
  };
  const { bgPrimaryColor, list, iconTintColor } = useTheme();
  const line = { borderBottomWidth: 1, borderBottomColor: list.dividerColor };
  const subtitle = { color: list.subtitleColor };
  // The name can be typed at once, while the other fields wait for the details. The level is shown
  // only for a listed space, since an unlisted one is saved as INVITE_ONLY whatever the level.
  // People who don't manage the space can still change its name and description, but neither the
  // switch nor the level.
  return (
    <ScrollView
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={styles.form}
    >
      {!id && (
        <HalcyonText look="detail" style={subtitle}>
          {text('spaceEducationalDescription')}
        </HalcyonText>
      )}
      <FormField
        autoFocus={!id}
        label={text('spaceNamePlaceholderText')}
        value={typed}
        error={error}
        maxLength={QDRS_WORKSPACE_NAME_LEN_MAX}
        onChangeText={(next) => {
          setTyped(next);
          setFailure(undefined);
        }}
        onSubmitEditing={press}
      />
      {details && (
        <>
          <FormField
            multiline
            label={text('spaceDescriptionHeader')}
            placeholder={text('spaceDescriptionPlaceholderText')}
            value={details.description}
            maxLength={QDRS_WORKSPACE_DESCRIPTION_LEN_MAX}
            onChangeText={(description) => change({ description })}
          />
          <View>
            <View style={[styles.row, line]}>
              <HalcyonText look="name" style={styles.texts}>
                {text('shouldListInDirectory')}
              </HalcyonText>
              <HalcyonSwitch
                value={details.isInDirectory}
                disabled={!canManage}
                accessibilityLabel={text('shouldListInDirectory')}
                onValueChange={(isInDirectory) => change({ isInDirectory })}
              />
            </View>
            {details.isInDirectory && (
              <View style={line}>
                <Pressable
                  role="button"
                  disabled={!canManage}
                  onPress={chooseLevel}
                  style={({ pressed }) => [
                    styles.row,
                    styles.toEdges,
                    pressed && { backgroundColor: list.highlightColor },
                  ]}
                >
                  <View style={styles.texts}>
                    <HalcyonText look="name">{text('spacePermissionTitle')}</HalcyonText>
                    <HalcyonText look="detail" style={subtitle}>
                      {text(details.level)}
                    </HalcyonText>
                  </View>
                  <GrowingIcons>{canManage && <ArrowDownIcon color={iconTintColor} />}</GrowingIcons>
                </Pressable>
              </View>
            )}
            {!id && (
              <Pressable
                role="link"
                onPress={() => {
                  // The form goes first, so that the way back from the directory doesn't lead to
                  // an abandoned form.
                  navigation.pop();
                  navigate({ routeName: 'SpaceDirectory', params: { isBackButtonVisible: true } });
                }}
                style={[styles.row, styles.toEdges]}
              >
                <HalcyonText look="name" style={[styles.texts, { color: list.creationTitleColor }]}>
                  {text('viewSpaceDirectory')}
                </HalcyonText>
              </Pressable>
            )}
          </View>
        </>
      )}
    </ScrollView>
  );
};

/**
 * The negative margin of `toEdges` cancels the padding of `form` and its own padding restores it:
 * the highlight of a pressed row reaches the edges while its text stays in line with the other
 * fields.
 */
const styles = StyleSheet.create({
  form: { padding: space.lg, gap: space.xl },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: 60,
    paddingVertical: space.sm,
  },
  toEdges: { marginHorizontal: -space.lg, paddingHorizontal: space.lg },
  texts: { flex: 1 },
});
