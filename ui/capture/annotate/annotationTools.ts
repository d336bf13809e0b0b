/*
 * Says which tools, colours and sizes one starts with when drawing on pictures and PDFs, so both
 * offer the same.
 */
import { textsOf } from '../../i18n';
import { annotationColors } from '../drawing/inks';
import { groupIcons, type ToolGroup } from '../drawing/ToolBar';
import { Tool } from '../drawing/tools';

const text = textsOf('Pintle');

/**
 * A function, so the names are looked up at each call and not once when the module loads. The
 * groups without a name hold a single tool.
 */
export const annotationGroups = (): readonly ToolGroup[] => [
  { tools: [Tool.Arrow] },
  {
    name: text('shapes'),
    icon: groupIcons.shapes,
    tools: [Tool.Rectangle, Tool.RoundedRectangle, Tool.Ellipse, Tool.Line],
  },
  { tools: [Tool.Text] },
  { name: text('pens'), tools: [Tool.Pen, Tool.Highlighter, Tool.Eraser] },
  {
    name: text('stamps'),
    icon: groupIcons.stamps,
    tools: [Tool.Reject, Tool.Exclaim, Tool.Question, Tool.Accept, Tool.Perfect],
  },
  { tools: [Tool.Pixelate] },
];

/** What both kinds of attachments are drawn on with. */
export const annotationInk = {
  colors: annotationColors,
  choice: { color: annotationColors[7], size: 2 },
  highlighter: { color: annotationColors[5], size: 2 },
  zoom: { start: 'fit' },
} as const;
