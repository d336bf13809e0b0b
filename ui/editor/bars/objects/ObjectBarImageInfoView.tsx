/*
 * Renders two captions, each followed by its value: the file name, cut to one line, and the type.
 * showImageOptions in objectEvents binds the resource to it and uses the result as the first row
 * of the image menu.
 */
import { StyleSheet, View } from 'react-native';
import type { CommonEditorResource } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import { HalcyonText, space, useTheme } from '../../../kit';

const text = textsOf('Actions');

const objectBarImageInfoViewHeight = 120;
const objectBarImageInfoViewMarginVertical = 15;

/**
 * Types without an entry are shown as they come: image/png reads PNG, while image/gif stays
 * image/gif.
 */
const typeNames: Record<string, string> = { 'image/jpeg': 'JPEG', 'image/png': 'PNG' };

/** What an image is called and of which type it is. */
export function ObjectBarImageInfoView({ resource }: { resource?: CommonEditorResource | undefined }) {
  const { actionMenu, list } = useTheme();
  if (!resource) return null;
  // Only an undefined mime becomes '?', which has no entry in typeNames and so is shown as it is.
  const { filename, mime = '?' } = resource;
  const label = { color: list.subtitleColor };
  return (
    <View style={[styles.info, { borderColor: actionMenu.dividerColor }]}>
      <HalcyonText look="body" style={label}>
        {text('imageInfoTitleLabel')}
      </HalcyonText>
      <HalcyonText look="body" numberOfLines={1}>
        {filename}
      </HalcyonText>
      <HalcyonText look="body" style={[label, styles.second]}>
        {text('imageInfoTypeLabel')}
      </HalcyonText>
      <HalcyonText look="body">{typeNames[mime] ?? mime}</HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  info: {
    minHeight: objectBarImageInfoViewHeight,
    paddingVertical: objectBarImageInfoViewMarginVertical,
    paddingHorizontal: space.lg,
    borderBottomWidth: 1,
  },
  second: { marginTop: space.sm },
});
