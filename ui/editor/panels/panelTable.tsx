/*
 * Maps the name of each panel to its component and derives from that map which props belong to
 * which name. Callers can thus describe a panel as plain data, a name and its props, and have
 * Panel draw it.
 */
import type { ComponentType } from 'react';
import { ColorPanel } from './ColorPanel';
import type { EditorPanel } from './EditorPanel';
import { FontFamilyPanel } from './FontFamilyPanel';
import { FormattingPanel } from './FormattingPanel';
import { HighlightPanel } from './HighlightPanel';
import { InsertPanel } from './InsertPanel';
import { ListPanel } from './ListPanel';
import { MicrotemplatePanel } from './MicrotemplatePanel';
import { SemanticStyleOptionsPanel } from './SemanticStyleOptionsPanel';
import { SemanticStylePanel } from './SemanticStylePanel';
import { TableAlignmentPanel, TableCellColorPanel, TableDeletePanel, TableInsertPanel } from './tablePanels';

/**
 * With satisfies, a missing panel is a type error, yet each component keeps its own type, which
 * PanelProps needs.
 */
const panels = {
  Color: ColorPanel,
  FontFamily: FontFamilyPanel,
  Formatting: FormattingPanel,
  Highlight: HighlightPanel,
  Insert: InsertPanel,
  List: ListPanel,
  Microtemplate: MicrotemplatePanel,
  SemanticStyle: SemanticStylePanel,
  SemanticStyleOptions: SemanticStyleOptionsPanel,
  TableAlignment: TableAlignmentPanel,
  TableCellColor: TableCellColorPanel,
  TableDelete: TableDeletePanel,
  TableInsert: TableInsertPanel,
} satisfies Record<EditorPanel, unknown>;

type PropsOf<C> = C extends (props: infer P) => unknown ? P : never;
/** What each panel is given. */
export type PanelProps = { [P in EditorPanel]: PropsOf<(typeof panels)[P]> };
export type AnyPanelProps = Readonly<Record<string, unknown>>;

export function Panel({ name, props }: { name: EditorPanel; props: AnyPanelProps }) {
  // The cast gives up the link between name and props, so the caller has to pair them as
  // PanelProps says.
  const Component = panels[name] as unknown as ComponentType<AnyPanelProps>;
  // Another name mounts another component with fresh state. The same name with new props keeps the
  // state, so marks that were seeded from props stay.
  return <Component {...props} />;
}
