import dayjs from 'dayjs';
import { QDML_DOCTYPE } from '../../../qdml';
import { type TextKey, textsOf } from '../../i18n';

const text = textsOf('Microtemplates');

export const wrapInNote = (body: string): string => `${QDML_DOCTYPE}<qd-note>${body}</qd-note>`;
export const bold = (markup: string): string => `<b>${markup}</b>`;

const div = (content: string) => `<div>${content}</div>`;
const span = (content: string) => `<span>${content}</span>`;
const italic = (content: string) => `<i>${content}</i>`;
const br = '<br/>';
const emptyLine = div(br);
const todo = '<qd-todo/>';
const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul>`;
const numbered = (...items: string[]) => `<ol>${items.map((item) => `<li>${item}</li>`).join('')}</ol>`;
const repeat = (count: number, item: string) => Array.from({ length: count }, () => item);
const note = (...blocks: string[]) => wrapInNote(blocks.join('\n'));

export function ToDoV2Microtemplate(): string {
  const section = (title: TextKey<'Microtemplates'>, ...items: string[]) =>
    div(bold(text(title))) + list(...items) + br;
  return note(
    section('toDoV2Today', `<qd-todo checked="true"/>${text('toDoV2StartAToDoList')}`, todo),
    section('toDoV2Tomorrow', todo),
    section('toDoV2ThisWeek', todo),
    section('toDoV2Someday', todo),
  );
}

export function DailyReflectionMicrotemplate(): string {
  return note(
    div(`${bold(text('dailyReflectionProTipsBold'))} ${italic(text('dailyReflectionProTips'))}`),
    br,
    div(`<span style="font-size: 20px">${bold(text('dailyReflectionDaySummary'))}</span>`),
    div(italic(text('dailyReflectionNotableThings'))) + br,
    div(italic(text('dailyReflectionThinkingAbout'))) + br,
    div(italic(text('dailyReflectionWhatsTomorrow'))) + br,
  );
}

const months = [
  'monthlyGoalsJanuary',
  'monthlyGoalsFebruary',
  'monthlyGoalsMarch',
  'monthlyGoalsApril',
  'monthlyGoalsMay',
  'monthlyGoalsJune',
  'monthlyGoalsJuly',
  'monthlyGoalsAugust',
  'monthlyGoalsSeptember',
  'monthlyGoalsOctober',
  'monthlyGoalsNovember',
  'monthlyGoalsDecember',
] as const satisfies TextKey<'Microtemplates'>[];

export function MonthlyGoalsMicrotemplate(): string {
  const month = text(months[dayjs().month()]!);
  return note(
    div(`${bold(text('monthlyGoalsProTipsBold'))} ${italic(text('monthlyGoalsProTips'))}`),
    br + br,
    div(span(bold(text('monthlyGoalsYearlyGoalOverview')))),
    list('', ''),
    `${br}<hr/>${br}`,
    div(span(bold(text('monthlyGoalsMonthlyGoals')))),
    div(`${span(text('monthlyGoalsMonth'))} ${italic(month)}`),
    div(span(text('monthlyGoalsTargetDate'))),
    div(span(text('monthlyGoalsActions'))),
    list(todo, todo, todo),
    div(span(text('monthlyGoalsRewards'))),
    br + br + br,
  );
}

export function IdeaNoteV2Microtemplate(): string {
  return note(
    div(span(bold(text('ideaNoteV2IdeaDescription')))),
    list('') + br,
    div(bold(text('ideaNoteV2Photos'))),
    div(span(text('ideaNoteV2AddAPhoto'))) + br,
    div(bold(text('ideaNoteV2InspirationLinks'))),
    list('', '', ''),
    br + br + br,
  );
}

export function MeetingMicrotemplate(): string {
  const heading = (content: string) => div(`<span style="font-weight: bold;">${content}</span>`);
  const openTodo = '<qd-todo checked="false"/>';
  return note(
    heading(text('meetingNoteListFirstHeader')),
    div(`${openTodo}${text('meetingNoteListSecondHeader')}${br}`),
    div(openTodo),
    openTodo,
    heading(br),
    heading(text('meetingNoteListThirdHeader')),
    list(div(bold(br))),
    heading(br),
    heading(text('meetingNoteListFourthHeader')),
    numbered(...repeat(3, emptyLine)),
    emptyLine,
    heading(text('meetingNoteListFifthHeader')),
    list(...repeat(3, emptyLine)),
    emptyLine,
    heading(text('meetingNoteListSixthHeader')),
    div(openTodo) + div(openTodo),
    emptyLine,
  );
}

export function LectureMicrotemplate(): string {
  const label = (key: TextKey<'Microtemplates'>) => div(`${bold(text(key))}:`);
  return note(
    label('lectureNotesListFirstHeader'),
    label('lectureNotesListSecondHeader'),
    label('lectureNotesListThirdHeader'),
    label('lectureNotesListFourthHeader'),
    emptyLine,
    div(bold(`${text('lectureNotesListFifthHeader')}:`)),
    emptyLine,
    div(bold(text('lectureNotesListSixthHeader'))),
    numbered(...repeat(3, emptyLine)),
    emptyLine,
  );
}
