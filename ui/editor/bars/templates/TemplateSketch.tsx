/*
 * Turns a template's QDML into plain React Native views. The text is parsed into a tree, and the
 * top-level nodes are walked once: rules, breaks and lists get their own treatment, and any other
 * element becomes one line. Each line is reduced to its joined text, a mark or a check box, and
 * one weight for all of it, so formatting inside a line isn't reproduced. The result is hidden
 * from screen readers.
 */
import { Fragment, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { decodeEntities, parseQdml, type QdmlElement, type QdmlNode } from '../../../../qdml';
import { fonts, HalcyonText, space, useTheme } from '../../../kit';
import { DrawnCheckBox } from '../../../onboarding/microtemplates/DrawnCheckBox';

/** Draws a template as a picture of the note that it creates. Nothing in it can be pressed. */
export function TemplateSketch({ content }: { content: string }) {
  return <View aria-hidden>{blocks(parseQdml(content).children)}</View>;
}

/**
 * Takes the top level only. The start of each node serves as its React key, so it has to differ
 * between siblings.
 */
const blocks = (nodes: readonly QdmlNode[]): ReactNode =>
  nodes.map((node) => {
    if (node.kind !== 'element') return null;
    const { name, children, start } = node;
    if (name === 'hr') return <Rule key={start} />;
    if (name === 'br') return <View key={start} style={styles.gap} />;
    // The items go through line directly, so a list nested in an item isn't drawn as a list; its
    // text runs into that of the item.
    if (name === 'ul' || name === 'ol')
      return <Fragment key={start}>{children.map((item, index) => line(item, name, index))}</Fragment>;
    return line(node, '', 0);
  });

/**
 * The list is 'ul', 'ol' or an empty string for a line outside a list. The index matters for 'ol'
 * only.
 */
function line(node: QdmlNode, list: string, index: number): ReactNode {
  if (node.kind !== 'element') return null;
  const box = find(node, ({ name }) => name === 'qd-todo');
  const isDone = /checked="true"/.test(box?.attributes ?? '');
  // A check box takes the place of the bullet or number. Otherwise index 0 in an 'ol' gives "1.",
  // an item in a 'ul' gets a bullet, and a line outside a list gets no mark.
  const mark = box ? null : list === 'ol' ? `${index + 1}.` : list ? '•' : null;
  // The trimmed lengths decide. If "Date" is bold in "Date:", the difference is 5 - 4 = 1 and the
  // line is bold; in "Date: Monday" it is 12 - 4 = 8, and the line stays regular.
  const bold = find(node, ({ name, attributes }) => name === 'b' || /font-weight: bold/.test(attributes));
  // Draw the line in bold if only a colon follows the bold words. If a sentence follows, don't.
  const isBold = bold !== undefined && textOf(node).trim().length - textOf(bold).trim().length <= 1;
  return (
    <Line
      key={node.start}
      text={textOf(node)}
      mark={mark}
      box={box && (isDone ? 'done' : 'open')}
      isBold={isBold}
    />
  );
}

/**
 * Searches depth first and tests the node itself before its children, so the first match in
 * document order wins, and a line that is bold as a whole finds itself.
 */
function find(node: QdmlNode, isWanted: (element: QdmlElement) => boolean): QdmlElement | undefined {
  if (node.kind !== 'element') return undefined;
  if (isWanted(node)) return node;
  for (const child of node.children) {
    const found = find(child, isWanted);
    if (found) return found;
  }
  return undefined;
}
/**
 * Entities are decoded before lengths are compared, so that "&amp;" counts as one character. Nodes
 * that are neither text nor element add nothing.
 */
const textOf = (node: QdmlNode): string =>
  node.kind === 'text'
    ? decodeEntities(node.raw)
    : node.kind === 'element'
      ? node.children.map(textOf).join('')
      : '';

function Line({
  text,
  mark,
  box,
  isBold,
}: {
  text: string;
  mark: string | null;
  box: 'done' | 'open' | undefined;
  isBold: boolean;
}) {
  const { microtemplatePreview, list } = useTheme();
  return (
    <View style={styles.line}>
      {box ? <DrawnCheckBox isDone={box === 'done'} /> : null}
      {mark ? <HalcyonText look="body">{mark}</HalcyonText> : null}
      <HalcyonText
        look="body"
        style={[
          isBold && fonts.main.semiBold,
          styles.text,
          { color: box === 'done' ? list.subtitleColor : microtemplatePreview.textColor },
        ]}
      >
        {text.trim()}
      </HalcyonText>
    </View>
  );
}

function Rule() {
  const { microtemplatePreview } = useTheme();
  return <View style={[styles.rule, { backgroundColor: microtemplatePreview.borderColor }]} />;
}

/**
 * The flex on the text lets a long line wrap beside its mark or box instead of running out of the
 * row.
 */
const styles = StyleSheet.create({
  gap: { height: space.lg },
  line: { flexDirection: 'row', gap: space.sm, paddingVertical: space.xs },
  text: { flex: 1 },
  rule: { height: 1, marginVertical: space.sm },
});
