/*
 * Builds the bodies of the note templates as QDML markup. Small helpers wrap strings in tags, and
 * each template function lists its blocks and hands them to note(), which joins them and puts them
 * in the root of a note. The tag helpers escape nothing, so words must be escaped where they
 * enter: text() does so for translations, and weekdays() for the names of days. Texts and dates
 * are looked up when a template function is called, so a body reflects the day on which it is
 * made.
 */
import { dateFormat, withCapital } from '../../../core/dateFormat';
import { escapeText, QDML_DOCTYPE } from '../../../qdml';
import { firstWeekday } from '../../data/dateTexts';
import { getLocale, getSystemLocale, type TextKey, textsOf } from '../../i18n';

type Key = TextKey<'Microtemplates'>;
const translated = textsOf('Microtemplates');
/**
 * Gives markup, not plain text: a "&" or "<" in a translation can't break the note. Escaping the
 * result once more would show the entities to the user.
 */
const text = (key: Key) => escapeText(translated(key));

/**
 * Expects finished markup. An empty body is fine and gives a note with nothing in it, which is how
 * the blank note is made.
 */
export const wrapInNote = (body: string): string => `${QDML_DOCTYPE}<qd-note>${body}</qd-note>`;
export const bold = (markup: string): string => `<b>${markup}</b>`;

const div = (content: string) => `<div>${content}</div>`;
const span = (content: string) => `<span>${content}</span>`;
const italic = (content: string) => `<i>${content}</i>`;
const br = '<br/>';
const emptyLine = div(br);
const todo = '<qd-todo/>';
/**
 * An empty string still makes a bullet, so list('', '') gives two empty ones to fill in, while
 * list() would give a bare <ul></ul>. The same goes for numbered().
 */
const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul>`;
const numbered = (...items: string[]) => `<ol>${items.map((item) => `<li>${item}</li>`).join('')}</ol>`;
/**
 * Meant to be spread into a list: numbered(...repeat(3, emptyLine)) gives three numbers with an
 * empty line at each.
 */
const repeat = (count: number, item: string) => Array.from({ length: count }, () => item);
/**
 * Separate arguments end up on separate lines of the markup. Blocks that are joined with +
 * beforehand stay together on one.
 */
const note = (...blocks: string[]) => wrapInNote(blocks.join('\n'));

const proTip = (tip: Key, words: Key) => div(`${bold(text(tip))} ${italic(text(words))}`);

export function ToDoV2Microtemplate(): string {
  // The first item under today is already ticked and carries words. The other sections begin with
  // one open, empty item.
  const section = (title: Key, ...items: string[]) => div(bold(text(title))) + list(...items) + br;
  return note(
    section('toDoV2Today', `<qd-todo checked="true"/>${text('toDoV2StartAToDoList')}`, todo),
    section('toDoV2Tomorrow', todo),
    section('toDoV2ThisWeek', todo),
    section('toDoV2Someday', todo),
  );
}

/**
 * Every question is followed by a line break, which leaves room for the answer beneath it.
 */
export function DailyReflectionMicrotemplate(): string {
  return note(
    proTip('dailyReflectionProTipsBold', 'dailyReflectionProTips'),
    br,
    div(`<span style="font-size: 20px">${bold(text('dailyReflectionDaySummary'))}</span>`),
    div(italic(text('dailyReflectionNotableThings'))) + br,
    div(italic(text('dailyReflectionThinkingAbout'))) + br,
    div(italic(text('dailyReflectionWhatsTomorrow'))) + br,
  );
}

/**
 * The order matters: monthName() uses the number from getMonth(), which counts from 0, as the
 * index. The "satisfies" makes the compiler reject a key that has no text.
 */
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
] as const satisfies Key[];

/**
 * In March getMonth() is 2, which picks 'monthlyGoalsMarch'. The result is plain text because the
 * title of the note uses it too, so whoever puts it in markup has to escape it.
 */
export const monthName = (): string => translated(months[new Date().getMonth()]!);

export function MonthlyGoalsMicrotemplate(): string {
  return note(
    proTip('monthlyGoalsProTipsBold', 'monthlyGoalsProTips'),
    br + br,
    div(span(bold(text('monthlyGoalsYearlyGoalOverview')))),
    list('', ''),
    `${br}<hr/>${br}`,
    div(span(bold(text('monthlyGoalsMonthlyGoals')))),
    div(`${span(text('monthlyGoalsMonth'))} ${italic(escapeText(monthName()))}`),
    div(span(text('monthlyGoalsTargetDate'))),
    div(span(text('monthlyGoalsActions'))),
    list(todo, todo, todo),
    div(span(text('monthlyGoalsRewards'))),
    br + br + br,
  );
}

/**
 * The body behind the idea button above the keyboard. The items for a first note and the toolbar
 * use IdeaMicrotemplate instead, so a change to one doesn't reach the other.
 */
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

export const IdeaMicrotemplate = (): string =>
  note(
    div(bold(text('ideaNoteListFirstHeader'))),
    list(emptyLine) + emptyLine,
    div(bold(text('ideaNoteListSecondHeader'))),
    div(text('ideaNoteListThirdHeader')) + emptyLine,
    div(bold(text('ideaNoteListFourthHeader'))),
    list(emptyLine, emptyLine, div('<span style="font-size: 14px;"><br/></span>')) + emptyLine,
  );

export function MeetingMicrotemplate(): string {
  // Takes markup and hides the outer heading(), which takes a key. That is why heading(br) works
  // here, as an empty bold line between the parts.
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
  // Leaves the colon outside the bold part. The fifth header below has it inside, so it isn't made
  // with this.
  const label = (key: Key) => div(`${bold(text(key))}:`);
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

const heading = (key: Key) => div(bold(text(key)));
const hint = (key: Key) => div(italic(text(key)));
/**
 * The space after the label keeps it apart from what the user types behind it.
 */
const field = (key: Key) => div(`${text(key)} `);

/** Of this week, as the user's country counts it. */
export function startOfWeek(): Date {
  const now = new Date();
  // Days since the week began, from 0 to 6. Adding 7 keeps the remainder from being negative: on a
  // Sunday (0) in a week that starts on Monday (1), (0 - 1 + 7) % 7 is 6. This needs
  // firstWeekday() to count from Sunday as 0, like getDay().
  const past = (now.getDay() - firstWeekday(getSystemLocale()) + 7) % 7;
  // A day below 1 rolls back into the month before: 2 March less 6 days is day -4, which is 24
  // February in a year of 365 days. The result is midnight in local time.
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() - past);
}
/**
 * The names of seven days in a row, from the first day of the week, already escaped. Their
 * language follows getLocale(), while the day they start with follows getSystemLocale(), so the
 * two can differ.
 */
function weekdays(): string[] {
  const start = startOfWeek();
  const locale = getLocale();
  const format = dateFormat(locale, { weekday: 'long' });
  return Array.from({ length: 7 }, (_, day) => {
    // Counts in calendar days and not in steps of 24 hours, so a change of the clocks can't repeat
    // or skip a day. Days past the end of the month roll over into the next.
    const name = format.format(new Date(start.getFullYear(), start.getMonth(), start.getDate() + day));
    return escapeText(withCapital(name, locale));
  });
}

export const ProjectPlanMicrotemplate = (): string =>
  note(
    heading('projectPlanGoal'),
    hint('projectPlanGoalHint'),
    emptyLine,
    field('projectPlanStart'),
    field('projectPlanDue'),
    emptyLine,
    heading('projectPlanTeam'),
    list('', '') + br,
    heading('projectPlanMilestones'),
    numbered('', '', '') + br,
    heading('projectPlanNextSteps'),
    list(todo, todo, todo) + br,
    heading('projectPlanOpenQuestions'),
    list(''),
  );

export const EssayResearchMicrotemplate = (): string =>
  note(
    field('essayResearchTopic'),
    field('essayResearchDue'),
    emptyLine,
    heading('essayResearchQuestion'),
    emptyLine,
    heading('essayResearchThesis'),
    hint('essayResearchThesisHint'),
    emptyLine,
    heading('essayResearchSources'),
    hint('essayResearchSourcesHint'),
    numbered('', '', '') + br,
    heading('essayResearchQuotes'),
    list('', '') + br,
    heading('essayResearchOutline'),
    numbered(
      text('essayResearchIntroduction'),
      text('essayResearchMainPoints'),
      text('essayResearchConclusion'),
    ),
  );

export const ReadingListMicrotemplate = (): string =>
  note(
    heading('readingListReadingNow'),
    list(todo) + br,
    heading('readingListUpNext'),
    list(todo, todo, todo) + br,
    heading('readingListFinished'),
    list('<qd-todo checked="true"/>') + br,
    heading('readingListWorthRemembering'),
    hint('readingListWorthRememberingHint'),
    list('', ''),
  );

/**
 * The days are finished markup and not keys, so they go through bold() directly and not through
 * heading().
 */
export const WeeklyPlannerMicrotemplate = (): string =>
  note(
    heading('weeklyPlannerTopPriorities'),
    numbered('', '', '') + br,
    ...weekdays().map((day) => div(bold(day)) + list(todo) + br),
    heading('weeklyPlannerNextWeek'),
    list(''),
  );

export const StrategyPlanMicrotemplate = (): string =>
  note(
    heading('strategyPlanVision'),
    hint('strategyPlanVisionHint'),
    emptyLine,
    heading('strategyPlanWhereWeAre'),
    field('strategyPlanStrengths'),
    field('strategyPlanWeaknesses'),
    field('strategyPlanOpportunities'),
    field('strategyPlanRisks'),
    emptyLine,
    heading('strategyPlanGoals'),
    numbered('', '', '') + br,
    heading('strategyPlanFirstSteps'),
    list(todo, todo, todo) + br,
    heading('strategyPlanMeasures'),
    list(''),
  );

export function HabitTrackerMicrotemplate(): string {
  // Made once and put under both habits, so the two always show the same days in the same order.
  const week = list(...weekdays().map((day) => todo + day)) + br;
  return note(
    proTip('habitTrackerProTipsBold', 'habitTrackerProTips'),
    emptyLine,
    heading('habitTrackerFirstHabit'),
    week,
    heading('habitTrackerSecondHabit'),
    week,
    heading('habitTrackerLookingBack'),
    hint('habitTrackerWhatWorked') + emptyLine,
    hint('habitTrackerWhatToChange') + emptyLine,
  );
}
