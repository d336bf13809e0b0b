import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { HalcyonText, space, usePlaceRowHeight, useTheme } from '../../../kit';
import { CreationRow } from '../CreationRow';
import { hasComma } from './createTag';

// biome-ignore lint/suspicious/noTemplateCurlyInString: the marker itself
const TAG_NAME = '${TAG_NAME}';

/** What a create row says for a name that is being searched for. */
export const createMessage = (tagName: string): string =>
  tagName
    ? textsOf('Tags')('createLabelTag', { tag_name: TAG_NAME })
    : translate(I18NTable.Actions, 'newTagActionTitle');

/** Creates a tag, or says why none can have this name. */
export function CreateButton(props: ComponentProps<typeof CreationRow>) {
  const { errorColor } = useTheme();
  const minHeight = usePlaceRowHeight();
  if (!hasComma(props.tagName)) return <CreationRow {...props} />;
  return (
    <View style={[styles.refusal, { minHeight }]}>
      <HalcyonText role="alert" look="body" style={{ color: errorColor }}>
        {textsOf('TagCreation')('tagInvalid')}
      </HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  refusal: { justifyContent: 'center', marginHorizontal: space.lg },
});
