/*
 * Turns a record of the selection into the ordered list of bars to show, each with its starting
 * properties. The parts of the context are tested independently, so a link inside a table can give
 * both bars. Only a resource has to pick one of three. The function keeps no state and changes
 * nothing it is given.
 */
import type { ContextRecord } from '../../../pages/editor/protocol';
import type { BarInfo, BarName } from './barTable';
import type { Owners } from './owners';

interface BarChoice {
  owners: Owners;
  isNoteEmpty: boolean;
  isMicrotemplateToolbarEnabled: boolean;
  /** Shown as a file although it is a picture. */
  isShownAsAttachment: boolean;
  areTasksOn: boolean;
  /** The selected file can be opened to be drawn on. */
  canBeDrawnOn: boolean;
}

const inkMime = 'application/vnd.quilldex.ink';

/** The bars for what is selected, in the order of their tabs. */
export function chooseBars(
  { context, enabled }: ContextRecord,
  {
    owners,
    isNoteEmpty,
    isMicrotemplateToolbarEnabled,
    isShownAsAttachment,
    areTasksOn,
    canBeDrawnOn,
  }: BarChoice,
): BarInfo[] {
  // The order of the checks below is the order of the tabs, so moving one moves its tab. If
  // nothing applies, the list stays empty.
  const bars: BarInfo[] = [];
  // The type of `barName` allows just the names in the table, so a misspelt one fails to compile.
  const add = (barName: BarName, initialProps: BarInfo['initialProps']) =>
    bars.push({ barName, initialProps });
  const { paragraph, codeblock, table, resource, foreigncontent, link, richlink, contact, task } = context;
  if (paragraph || codeblock)
    add('FormattingBar', {
      owner: owners.formattingBar,
      enabled,
      paragraphState: paragraph?.state,
      highlight: paragraph?.value.highlight,
      fontColor: paragraph?.value.forecolor,
      isEmptyNote: isNoteEmpty,
      isMicrotemplateToolbarEnabled,
    });
  if (table)
    add('TableObjectBar', {
      owner: owners.tableObjectBar,
      currentCellColor: table.value.tablecellcolor,
    });
  // There is no file, whatever its type was. It can only be deleted.
  const isRefused = resource?.state === 'error' && !resource.url;
  // A refused picture or PDF falls through to the file bar with the state 'error'. One whose state
  // is 'error' but that still has a `url` keeps its own bar.
  if (resource?.type === 'image' && !isRefused)
    add('ImageObjectBar', {
      owner: owners.imageObjectBar,
      isInk: resource.isInk === true,
      canSketch: enabled.ink === true && canBeDrawnOn,
      canAnnotate: enabled.annotate === true && canBeDrawnOn,
      disabled: !resource.hash,
      canOpenImageInGallery: !isShownAsAttachment && resource.mime !== inkMime,
    });
  else if (resource?.type === 'pdf' && !isRefused) add('PDFObjectBar', { owner: owners.pdfObjectBar });
  else if (resource)
    add('GenericAttachmentObjectBar', {
      owner: owners.genericAttachmentObjectBar,
      resourceState: isRefused || resource.state === 'capturing' ? resource.state : undefined,
    });
  if (foreigncontent)
    add('ForeignContentObjectBar', {
      owner: owners.foreignContentObjectBar,
      hasSource: !!foreigncontent.url,
    });
  if (link) add('LinkObjectBar', { owner: owners.linkObjectBar, link: link.href });
  if (richlink) add('RichlinkObjectBar', { owner: owners.richlinkObjectBar });
  if (contact) add('ContactObjectBar', { owner: owners.contactObjectBar });
  // An empty task object adds no bar, nor does a task while tasks are off.
  if (task && areTasksOn && Object.keys(task.value.task).length)
    add('TaskObjectBar', { owner: owners.taskObjectBar, task: task.value.task });
  return bars;
}
