/*
 * Draws the label of a node, either alone or as a header title with an icon and a subtitle.
 * NodeLabel builds a query from the node's type, subscribes to it with the node's id and shows the
 * answer as a heading. NodeLabelHeaderTitle works out from the platform and the height class
 * whether a subtitle may appear, and NodeLabelHeaderTitleContent lays out the rows and lowers the
 * title's font cap when there are two.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { isAndroid } from '../../base/host';
import { gqlFromParts, useSubscription } from '../../data/client';
import { I18NTable, translate } from '../../i18n';
import { barFontScale, useTraitCollection } from '../environment';
import { useScreenTitleID } from '../header/screenTitle';
import { type PictureLike, TintedPicture } from '../icons';
import { HalcyonText } from '../text';
import { fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

const log = createLogger('ui');

export interface NodeRef {
  id: string;
  type: string;
}

/**
 * GraphQL takes no variable for a field name, so the type is written into the text and only the id
 * travels as a variable. For Notebook the selection becomes Notebook(id: $id) { label }.
 */
const labelQuery = (type: string) =>
  gqlFromParts<string, { id: string }>(`query ($id: String!) { ${type}(id: $id) { label } }`);
/** The type becomes part of the query's text, so it must be a plain name. */
const isNodeType = (type: string) => /^[A-Z][A-Za-z]*$/.test(type);

/** "Stack:Travel" is announced as "Travel". */
const stackName = (id = '') => id.slice('Stack:'.length).replace(':', '');

/**
 * A stack's announcement is made from its id and ignores the label. Other types than these two
 * return undefined, which leaves the heading without a label of its own.
 */
function announced({ id, type }: NodeRef, label: string) {
  if (type === 'Stack')
    return translate(I18NTable.Stacks, 'stackListTitleAccessibilityLabel', { stack_name: stackName(id) });
  if (type === 'Notebook')
    return translate(I18NTable.Notebooks, 'notebookTitleAccessibilityLabel', { notebook: label });
  return undefined;
}

interface NodeLabelProps {
  node: NodeRef;
  accessibilityLabel?: string;
}
/** The label of any node; a rename shows at once. */
export function NodeLabel({
  node,
  accessibilityLabel,
  maxFontSizeMultiplier = barFontScale,
}: NodeLabelProps & { maxFontSizeMultiplier?: number }) {
  const { titleColor } = useTheme().navbar;
  const id = useScreenTitleID();
  // The query text is built even for a type that fails the check, so the skip option has to stay
  // beside it.
  const { data, loading, error, errors } = useSubscription(
    labelQuery(node.type),
    { id: node.id },
    { skip: !isNodeType(node.type) },
  );
  // Logging in an effect keeps an unrelated render from writing the same failure again.
  useEffect(() => {
    if (error) log.error(`Failed to load node label for type: ${node.type}, id: ${node.id}, errors:`, errors);
  }, [error, errors, node.type, node.id]);
  // An empty label counts as no data, so no empty heading is drawn.
  if (loading || error || !data) return null;
  return (
    <HalcyonText
      id={id}
      role="heading"
      numberOfLines={1}
      maxFontSizeMultiplier={maxFontSizeMultiplier}
      accessibilityLabel={accessibilityLabel ?? announced(node, data)}
      style={[fonts.main.semiBold, { ...looks.heading, color: titleColor }, isAndroid() && { flex: 1 }]}
    >
      {data}
    </HalcyonText>
  );
}

interface HeaderTitleProps extends NodeLabelProps {
  icon?: PictureLike;
  subtitle?: string;
  /**
   * The title's flex share beside its siblings: 2 next to a 1 takes two thirds of the free space.
   */
  flexRatio?: number;
}
export function NodeLabelHeaderTitle(props: HeaderTitleProps) {
  const { isVerticalSizeCompact } = useTraitCollection();
  // The flag comes after the spread so that props can't replace it. Android keeps the subtitle
  // even at compact height.
  return <NodeLabelHeaderTitleContent {...props} subtitleAllowed={isAndroid() || !isVerticalSizeCompact} />;
}

export function NodeLabelHeaderTitleContent({
  node,
  icon,
  subtitle,
  flexRatio = 1,
  accessibilityLabel,
  subtitleAllowed,
}: HeaderTitleProps & { subtitleAllowed: boolean }) {
  const { shortcutList, navbar } = useTheme();
  // A bar has room for two lines of the usual size, no more.
  const hasSubtitle = !!subtitle && subtitleAllowed;
  // Title and subtitle share this row style, so both start or centre alike. With a subtitle the
  // title's font cap is 1; without one, undefined lets NodeLabel fall back to barFontScale.
  const row = [styles.row, { justifyContent: isAndroid() ? 'flex-start' : 'center' } as const];
  return (
    <View style={{ flex: flexRatio, alignItems: 'center', justifyContent: 'center' }}>
      <View style={row}>
        {icon && (
          <TintedPicture
            picture={icon}
            tint={shortcutList.iconTintColor}
            style={{ marginTop: space.sm, marginEnd: space.sm, marginBottom: hasSubtitle ? 2 : 8 }}
          />
        )}
        <NodeLabel
          node={node}
          accessibilityLabel={accessibilityLabel}
          maxFontSizeMultiplier={hasSubtitle ? 1 : undefined}
        />
      </View>
      {hasSubtitle && (
        <View style={row}>
          <HalcyonText
            numberOfLines={1}
            allowFontScaling={false}
            style={[
              fonts.main.semiBold,
              { ...looks.detail, marginEnd: space.sm, color: navbar.titleColor },
              isAndroid() ? { flex: 1, marginBottom: 5 } : { marginBottom: space.sm },
            ]}
          >
            {subtitle}
          </HalcyonText>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ row: { width: '100%', flexDirection: 'row', alignItems: 'center' } });
