/*
 * Checks how joinTexts brings together what two people have made of one text. It gets no old text,
 * only the marks that marksOf takes from the old text and mine, then mine and theirs, and answers
 * with the joined markup or null. Fixed examples are written in a short notation that textOf turns
 * into markup. Behind them come inputs that must not take long, and then random changes, where a
 * seed makes two versions and a model that knows the words, lines, rows or items by their identity
 * tells what the joined text should hold.
 */
import { expect, test } from 'vitest';
import { type Chance, chanceOf } from '../core/chance';
import { joinTexts } from './joining';
import { marksOf } from './textLines';
import { parseQdml, serializeQdml } from './tree';

const note = (markup: string) => `<qd-note>${markup}</qd-note>`;
/** Lines between "|", as the editor writes them: "*" begins an item, "#" a numbered one, also deeper ones, "[ ]" and "[x]" a box. */
function textOf(lines: string): string {
  let out = '';
  // The lists that are still open, outermost first: *# is a numbered list within an item of a
  // bulleted one.
  let open = '';
  // Closes from the inside out, since the last character is the deepest list. The last item is
  // closed along with its list, because it was left without an end tag so that deeper lists could
  // stand in it.
  const closeTo = (depth: number) => {
    for (; open.length > depth; open = open.slice(0, -1))
      out += open.endsWith('*') ? '</li></ul>' : '</li></ol>';
  };
  // Splitting an empty string would give one blank line, so that case is kept apart: nothing at
  // all is a note without lines, while a lone "|" is a note with two blank ones.
  for (const line of lines ? lines.split('|') : []) {
    const [, lists = '', box, words] = /^([*#]*)(?:\[(.)\])?(.*)$/.exec(line)!;
    // Levels that the line shares with the open lists stay open, the others are closed. In
    // *a|**b|*c the second line shares one level and opens a list within the first item. The third
    // shares one as well, so the deeper list is closed, and as there is nothing left to open, the
    // item ends and the next one begins.
    let depth = 0;
    while (depth < lists.length && lists[depth] === open[depth]) depth++;
    closeTo(depth);
    const [todo, element] = [box ? `<qd-todo checked="${box === 'x'}"/>` : '', words || '<br/>'];
    const content = `${todo}<div>${element}</div>`;
    // Outside of lists a line that begins with a bracket is markup already, such as a table, and
    // goes in as it is. Other lines get a div with the box inside it, whereas in an item the box
    // stands before the div.
    if (!lists) out += words!.startsWith('<') ? words : `<div>${todo}${element}</div>`;
    else if (depth === lists.length) out += `</li><li>${content}`;
    else
      out +=
        [...lists.slice(depth)].map((list) => (list === '*' ? '<ul><li>' : '<ol><li>')).join('') + content;
    open = lists;
  }
  closeTo(0);
  return note(out);
}

/**
 * A blank cell gets a break, as a blank line does. Words go in unescaped, so an example can end
 * the div within them and begin another one to have two lines in a cell.
 */
const tableOf = (...rows: string[][]) => {
  const cells = rows.map(
    (row) => `<tr>${row.map((words) => `<td><div>${words || '<br/>'}</div></td>`).join('')}</tr>`,
  );
  return `<table style="border-collapse:collapse;width:100%;"><tbody>${cells.join('')}</tbody></table>`;
};
const [box, ticked] = ['<qd-todo checked="false"/>', '<qd-todo checked="true"/>'];
/**
 * With a string to look for, replace takes the first match only. So just the first row goes into
 * the heading, and the body begins behind it.
 */
const headedOf = (...rows: string[][]) =>
  tableOf(...rows)
    .replace('<tbody>', '<thead>')
    .replace('</tr>', '</tr></thead><tbody>');
/** Its first cell goes on into the next column or row. */
const mergedOf = (span: string, ...rows: string[][]) =>
  tableOf(['Party', 'When'], ...rows).replace('<td>', `<td ${span}="2">`);
/**
 * 900 cells that span 99 columns each make 89,100 columns, far more than there are cells, so work
 * done for every single column would be felt.
 */
const wideOf = (words: string) =>
  tableOf(Array.from({ length: 900 }, () => words)).replaceAll('<td>', '<td colspan="99">');
const table = tableOf(['a']);
const file = (hash: string) => `<div><qd-media type="image/png" hash="${hash}"/></div>`;

/** A text, what two have made of it, and the joined one. */
test.each([
  ['each line counts alone', 'aaa|bbb|ccc|ddd', 'aaa 1|bbb|ccc|x|ddd', 'aaa|bbb 2|ddd', 'aaa 1|bbb 2|x|ddd'],
  ['between two lines that the other has rewritten', 'aaa|bbb', 'aaa|x|bbb', 'ccc|ddd', 'ccc|x|ddd'],
  ['between two lines that the other has taken out', 'a|bbb|ccc|d', 'a|bbb|x|ccc|d', 'a|d', 'a|x|d'],
  ['both add lines at the end', '*a', '*a|*b|*c', '*a|*d|*e', '*a|*b|*c|*d|*e'],
  ['both add the same line, at the beginning and at the end', '*a|*b', '*c|*a|*b', '*a|*b|*c', '*c|*a|*b|*c'],
  ['both write in one blank line', '*a|*', '*a|*b', '*a|*d|*e', '*a|*b|*d|*e'],
  ['one goes on with a new line there', '*a|*', '*a|*b', '*a|*d|*', '*a|*b|*d|*'],
  ['both write in an empty note', '', 'a', 'b', 'a|b'],
  ['both write in an empty line', '|', 'a', 'b', 'a|b'],
  ['both have the same new line', 'a|z', 'a|x|y|z', 'a|w|x|z', 'a|w|x|y|z'],
  ['a text comes again', 'a|b', 'a 1|x|b', 'a 1|x|c|b|d', 'a 1|x|c|b|d'],
  [
    'a tick stands beside new words',
    '*[ ]milk|*[ ]tea',
    '*[x]milk|*[x]tea',
    '*[ ]milk, fresh|*[ ]Tea',
    '*[x]milk, fresh|*[x]Tea',
  ],
  [
    'a tick finds its line among others like it',
    '[ ]call Ann|[ ]call Ben',
    '[x]call Ann|[ ]call Ben',
    '[ ]call Eve|[ ]call Ann today|[ ]call Ben',
    '[ ]call Eve|[x]call Ann today|[ ]call Ben',
  ],
  [
    'a tick stays when the other corrects its line, or how many, and writes below it',
    '[ ]2 eggs|[ ]Btter',
    '[x]2 eggs|[x]Btter',
    '[ ]4 eggs|[ ]Butter|[ ]tea',
    '[x]4 eggs|[x]Butter|[ ]tea',
  ],
  ['one corrects what the other takes out', '*Btter|*tea', '*Butter|*tea', '*tea', '*Butter|*tea'],
  ['both correct a line, and one takes out the next', '*tea|*Btter', '*tea|*Butter', '*Butter', '*Butter'],
  [
    'one corrects all lines, the other two of them in the same way, below a new one',
    'Btter|tomatos|chese|lemn',
    'Butter|tomatoes|cheese|lemon',
    'milk|Butter|tomatos|cheese|lemn',
    'milk|Butter|tomatoes|cheese|lemon',
  ],
  [
    'one ticks what the other replaces',
    '*[ ]B2|*[ ]tea|*[ ]12a|*[ ]jam|*[ ]C12|*[ ]ham|*[ ]A-7',
    '*[x]B2|*[ ]tea|*[x]12a|*[ ]jam|*[x]C12|*[ ]ham|*[x]A-7',
    '*[ ]B4|*[ ]tea|*[ ]14a|*[ ]jam|*[ ]C2|*[ ]ham|*[ ]A-15',
    '*[ ]B4|*[ ]tea|*[ ]14a|*[ ]jam|*[ ]C2|*[ ]ham|*[ ]A-15',
  ],
  [
    'one ticks a line above which the other adds one like it',
    '[ ]9:00 Kim',
    '[x]9:00 Kim',
    '[ ]8:00 Kim|[ ]9:00 Kim, late',
    '[ ]8:00 Kim|[x]9:00 Kim, late',
  ],
  [
    'one ticks what the other goes on with, above a new one like it',
    '*[ ]Room 2|*[ ]milk',
    '*[x]Room 2|*[ ]milk',
    '*[ ]Room 2, clean|*[ ]Room 3|*[ ]milk',
    '*[x]Room 2, clean|*[ ]Room 3|*[ ]milk',
  ],
  [
    'one ticks what the other takes out of a list with letters in front',
    '*[ ]a) Room 4|*[ ]b) Room 5|*[ ]c) Room 6',
    '*[ ]a) Room 4|*[x]b) Room 5|*[ ]c) Room 6',
    '*[ ]a) Room 4|*[ ]b) Room 6',
    '*[ ]a) Room 4|*[ ]b) Room 6',
  ],
  [
    'one ticks what the other needs more of, without blanks between words',
    '*[ ]3個の卵|*[ ]牛乳',
    '*[x]3個の卵|*[ ]牛乳',
    '*[ ]5個の卵|*[ ]牛乳',
    '*[x]5個の卵|*[ ]牛乳',
  ],
  [
    'one ticks what the other parts behind its first letter',
    '*[ ]Q: train|*[ ]milk',
    '*[x]Q: train|*[ ]milk',
    '*[ ]Q:|*[ ]train|*[ ]milk',
    '*[x]Q:|*[ ]train|*[ ]milk',
  ],
  [
    'one adds words while the other is writing another amount',
    '*2 eggs|*50 g jam',
    '*2 eggs, large|*50 g jam, red',
    '*4 eggs|*g jam',
    '*4 eggs, large|*g jam, red',
  ],
  ['a tick goes with its line', '*[ ]milk|*[ ]tea', '*[x]milk|*[ ]tea', '*[ ]tea', '*[ ]tea'],
  ['one ticks a line that the other moves', '[ ]a|[ ]b|[ ]c', '[x]a|[ ]b|[ ]c', '[ ]b|[ ]c|[ ]a', null],
  ['both tick', '[ ]a|[x]b|[ ]c', '[x]a|[x]b|[ ]c', '[ ]a|[ ]b|[x]c', '[x]a|[ ]b|[x]c'],
  [
    'one makes numbers of bullets, the other ends the list in its middle',
    '*a|*b|*c',
    '#a|#b|#c',
    '*a|*b|x|*c',
    '#a|#b|x|#c',
  ],
  [
    'one makes numbers of bullets, the other adds one',
    '*a|*b',
    '#a|#b',
    '*y|*a|*x|**z|*b',
    '#y|#a|#x|#*z|#b',
  ],
  ['both begin a list at one place', 'a|b', 'a|*x|b', 'a|#y|b', 'a|*x|#y|b'],
  [
    'an item stays in its list when the other writes below it',
    '*a|**b',
    '*a|**b|**c',
    '*a|**b|d',
    '*a|**b|**c|d',
  ],
  [
    'an item stays in its list when the other goes on with it and writes below it',
    '*a',
    '*a|*b',
    '*a|*c|d',
    '*a|*b|*c|d',
  ],
  ['both go on with a list and write below it', '*a', '*a|*b|x', '*a|*c|**d|y', '*a|*b|*c|**d|x|y'],
  [
    'deeper items stay below their item when both write below the list',
    '*a',
    '*a|**b|x',
    '*a|*c|y',
    '*a|**b|*c|x|y',
  ],
  ['an item stays in its list when the other writes above it', '*a', 'b|*a', '*c|*a', 'b|*c|*a'],
  ['several lines in place of one stay together', 'a', '*b|*c', 'a|*d', '*b|*c|*d'],
  ['deeper items are lines, too', '*a|**b|*c', '*a|**b|**x|*c', '*a 1|**b|*c|*d', '*a 1|**b|**x|*c|*d'],
  ['an item is taken out above a new one', '*a|*b', '*a|*b|**x', '*a', '*a|**x'],
  [
    'files and tables',
    `a|${table}`,
    `a|${file('1')}|${table}`,
    `a|${file('2')}|${tableOf(['b'])}`,
    `a|${file('1')}|${file('2')}|${tableOf(['b'])}`,
  ],
  [
    'markup of other clients',
    "<div><qd-todo checked='true'/>a</div>|<ul><li></li><li>b</li></ul>|c",
    "<div><qd-todo checked='true'/>a</div>|<ul><li></li><li>b</li></ul>|c 1",
    "<div><qd-todo checked='true'/>a</div>|<ul><li></li><li>b</li></ul>|c|d",
    '[x]a|<ul><li></li><li>b</li></ul>|c 1|d',
  ],
  [
    'an element around a bare line, which the editor adds when a line comes below it',
    '<b>milk</b><br/>|<br/>|c',
    '<div><b>milk</b></div>|x|<div><br/></div>|c',
    '<b>milk, fresh</b><br/>|<br/>|c',
    '<b>milk, fresh</b><br/>|x|<br/>|c',
  ],
  [
    'breaks with attributes, as other programs write them and the editor does not',
    '<b>milk</b><br clear="all"/>|<b>tea</b><br clear="all"/>|c',
    '<b>milk</b><br/>|<b>tea, green</b><br/>|c',
    '<b>milk, fresh</b><br clear="all"/>|<b>tea</b><br clear="all"/>|c',
    '<b>milk, fresh</b><br clear="all"/>|<b>tea, green</b><br/>|c',
  ],
  [
    'one puts a bare line into the middle, the other changes it',
    '<b>milk</b><br/>|c',
    '<div style="text-align:center;"><b>milk</b></div>|c',
    '<b>milk, fresh</b><br/>|c',
    '<div style="text-align:center;"><b>milk, fresh</b></div>|c',
  ],
  [
    'a table that one has changed and the other has taken out',
    `${tableOf(['a', 'b', 'c', 'd'])}|e`,
    `${tableOf(['a', 'b', 'c 1', 'd'])}|e`,
    'e',
    null,
  ],
  ['both make something else of one line', 'a|b', '*a|b', '#a|b', null],
  [
    'one ticks a line in which the other changes how much',
    '[ ]200g flour',
    '[x]200g flour',
    '[ ]300g flour',
    '[x]300g flour',
  ],
  ['both go on with one line', 'milk|b', 'milk, fresh|b', 'milk, cold|b', 'milk, fresh, cold|b'],
  [
    'one changes how many, the other goes on',
    '*2 eggs|*b',
    '*4 eggs|*b',
    '*2 eggs, large|*b',
    '*4 eggs, large|*b',
  ],
  [
    'both write in one item',
    '*milk|*[ ]tea and jam',
    '*milk, fresh|*[x]tea and red jam',
    '*milk, cold|*[ ]green tea and jam',
    '*milk, fresh, cold|*[x]green tea and red jam',
  ],
  [
    'a blank behind which one pauses stays, also before the other’s words',
    'milk',
    'milk and&#160;',
    'milk or jam&#160;',
    'milk and&#160; or jam&#160;',
  ],
  ['so does one without words', 'milk', 'milk and jam', 'milk&#160;', 'milk&#160; and jam'],
  [
    'both begin with the same word behind a line',
    'Trip: I&#160;',
    'Trip: I do not mind.',
    'Trip: I bring cards. I&#160;',
    'Trip: I bring cards. I do not mind.',
  ],
  [
    'one deletes a sentence that the other moves',
    'Ann is ill. We start at 7.',
    'Ann is ill.',
    'We start at 7. Ann is ill.',
    null,
  ],
  [
    'one changes a sentence, the other adds one like it',
    'Ask Ann on Sunday.',
    'Ask Ann on Monday.',
    'Ask Ann on Sunday. Ask Ben on Sunday.',
    null,
  ],
  ['one moves a line, the other adds another one like it', 'a 4|b 1', 'a 4|b 1|a 4', 'b 1|a 4', null],
  [
    'one makes items of lines in which the other writes',
    'milk|tea',
    '*milk|*tea',
    'milk, fresh|tea',
    '*milk, fresh|*tea',
  ],
  ['one parts a line in which the other writes', 'a b c d', 'a b|c d', 'a b c d, e', 'a b|c d, e'],
  [
    'one presses Enter before the other’s words and writes there, while the other goes on and ticks',
    '*[ ]milk, fre bread',
    '*[ ]milk, fresh|*[ ]wine and jam bread',
    '*[x]milk, fre bread and tea|*[ ]salt',
    '*[x]milk, fresh|*[ ]wine and jam bread and tea|*[ ]salt',
  ],
  [
    'one goes on within bold words, the other behind them',
    '*<b>milk</b>',
    '*<b>milk, fresh</b>',
    '*<b>milk</b> and tea',
    '*<b>milk, fresh</b> and tea',
  ],
  [
    'others have gone on from a text that comes again',
    'a',
    'a|fresh milk',
    'a|fresh milk and tea',
    'a|fresh milk and tea',
  ],
  ['both write something else in place of one line', 'milk|b', 'tea|b', 'jam|b', null],
  ['one changes what the other takes out', 'milk|b', 'milk, fresh|b', 'b', null],
  ['both move one line to other places', 'a|b|c|d', 'b|c|d|a', 'b|c|a|d', null],
  ['both move one line to the same place', 'a|b|c|d', 'b|c|d|a', 'b|c|d|a|e', 'b|c|d|a|e'],
  ['one moves what the other takes out', 'a|b|c|d', 'b|c|d|a', 'b|c|d', null],
  ['equal lines', '-|a|-|b|-', '-|a|-|x|b|-', '-|a 1|-|b|-|-', '-|a 1|-|x|b|-|-'],
  ['a row without a table, as a stranger may write', '<tr>a</tr>', '<tr>a b</tr>', '<tr>a c</tr>', null],
  ['both write something else in a cell', table, tableOf(['b']), tableOf(['c']), null],
  [
    'one adds a column while the other fills cells and adds a row',
    tableOf(['Who', 'What'], ['Ann', ''], ['Ben', 'tea']),
    tableOf(['Who', 'When', 'What'], ['Ann', '', ''], ['Ben', 'Monday', 'tea']),
    tableOf(['Who', 'What'], ['Ann', 'jam'], ['Ben', 'tea'], ['Cora', 'cake']),
    tableOf(['Who', 'When', 'What'], ['Ann', '', 'jam'], ['Ben', 'Monday', 'tea'], ['Cora', '', 'cake']),
  ],
  [
    'one adds a column before all others while the other changes these',
    tableOf(['Ann', 'tea'], ['Ben', 'cake']),
    tableOf(['', 'Ann', 'tea'], ['1', 'Ben', 'cake']),
    tableOf(['Ann', 'tea'], ['Ben, Cora', 'cake']),
    tableOf(['', 'Ann', 'tea'], ['1', 'Ben, Cora', 'cake']),
  ],
  [
    'one takes away a column while the other fills the next one',
    tableOf(['Who', 'When', 'What'], ['Ann', 'Monday', '']),
    tableOf(['Who', 'What'], ['Ann', '']),
    tableOf(['Who', 'When', 'What'], ['Ann', 'Monday', 'jam']),
    tableOf(['Who', 'What'], ['Ann', 'jam']),
  ],
  [
    'one takes away a column in which the other writes',
    tableOf(['Who', 'When', 'What'], ['Ann', 'Monday', '']),
    tableOf(['Who', 'What'], ['Ann', '']),
    tableOf(['Who', 'When', 'What'], ['Ann', 'Monday, late', '']),
    null,
  ],
  [
    'each adds a column',
    tableOf(['Who', 'What'], ['Ann', 'jam']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'jam', '']),
    tableOf(['Who', 'What', 'Where'], ['Ann', 'jam', '']),
    null,
  ],
  [
    'one corrects a word in a row while the other fills its next cell, and both write in another one',
    tableOf(['Who', 'What', 'When'], ['Ann', 'tae', ''], ['Ben', 'cake', '']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tea', ''], ['Ben', 'cake and jam', '']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tae', 'Monday'], ['Ben', 'cake or bread', '']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tea', 'Monday'], ['Ben', 'cake and jam or bread', '']),
  ],
  [
    'one corrects the heading of a column while the other fills it',
    tableOf(['Who', 'Waht'], ['Ann', '']),
    tableOf(['Who', 'What'], ['Ann', '']),
    tableOf(['Who', 'Waht'], ['Ann', 'tea']),
    tableOf(['Who', 'What'], ['Ann', 'tea']),
  ],
  [
    'one takes away the first row while the other fills the next one',
    tableOf(['Who', 'What'], ['Ann', '']),
    tableOf(['Ann', '']),
    tableOf(['Who', 'What'], ['Ann', 'tea']),
    tableOf(['Ann', 'tea']),
  ],
  [
    'one changes the order of columns while the other fills one',
    tableOf(['Who', 'What', 'When'], ['Ann', '', '']),
    tableOf(['Who', 'When', 'What'], ['Ann', '', '']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tea', '']),
    null,
  ],
  [
    'one takes away the column that the other fills, and adds one behind the next, which has the same words',
    tableOf(['Who', 'Sat', 'Sun'], ['Ann', 'yes', 'yes'], ['Ben', '', 'yes']),
    tableOf(['Who', 'Sun', 'Mon'], ['Ann', 'yes', 'yes'], ['Ben', 'yes', '']),
    tableOf(['Who', 'Sat', 'Sun'], ['Ann', 'yes', 'yes'], ['Ben', 'late', 'yes']),
    null,
  ],
  [
    'one fills a column without a heading, the other adds a row',
    tableOf(['Ann', '', 'maybe', 'yes'], ['Zoe', '', '', '']),
    tableOf(['Ann', '', 'maybe', 'yes, late'], ['Zoe', '', '', ''], ['Kim', 'yes', 'no', '']),
    tableOf(['Ann', '', 'maybe', 'yes'], ['Zoe', '', 'no', '']),
    tableOf(['Ann', '', 'maybe', 'yes, late'], ['Zoe', '', 'no', ''], ['Kim', 'yes', 'no', '']),
  ],
  [
    'two columns with the same words, and numbers as headings, change places while the other fills one',
    tableOf(['', '1', '2'], ['Ann', 'yes', 'yes'], ['Ben', '', 'yes']),
    tableOf(['', '2', '1'], ['Ann', 'yes', 'yes'], ['Ben', 'yes', '']),
    tableOf(['', '1', '2'], ['Ann', 'yes', 'yes'], ['Ben', 'late', 'yes']),
    null,
  ],
  [
    'both write in one blank cell, and one goes on in another one after a lost answer',
    tableOf(['Who', 'What', 'When'], ['Ann', '', '']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tea', 'Monday, late']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'jam', 'Monday']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tea</div><div>jam', 'Monday, late']),
  ],
  [
    'both begin in one blank row',
    tableOf(['Who', 'What'], ['', '']),
    tableOf(['Who', 'What'], ['Ann', '']),
    tableOf(['Who', 'What'], ['', 'wine']),
    tableOf(['Who', 'What'], ['Ann', ''], ['', 'wine']),
  ],
  [
    'one fills a cell of a table with a heading, the other adds a row',
    headedOf(['Who', 'What'], ['Ann', '']),
    headedOf(['Who', 'What'], ['Ann', 'wine']),
    headedOf(['Who', 'What'], ['Ben', ''], ['Ann', '']),
    headedOf(['Who', 'What'], ['Ben', ''], ['Ann', 'wine']),
  ],
  [
    'both fill a row below merged cells and add one',
    mergedOf('colspan', ['Ann', '', '']),
    mergedOf('colspan', ['Ann', 'wine', ''], ['Ben', '', '']),
    mergedOf('colspan', ['Ann', '', 'Monday'], ['Cora', '', '']),
    mergedOf('colspan', ['Ann', 'wine', 'Monday'], ['Ben', '', ''], ['Cora', '', '']),
  ],
  [
    'one adds a row to a table with a high cell, the other fills one',
    mergedOf('rowspan', ['Ann', '']),
    mergedOf('rowspan', ['Ann', ''], ['Ben', '', '']),
    mergedOf('rowspan', ['Ann', 'wine']),
    mergedOf('rowspan', ['Ann', 'wine'], ['Ben', '', '']),
  ],
  [
    'both add a row to a table with a high cell, which may have become higher',
    mergedOf('rowspan', ['Ann', '']),
    mergedOf('rowspan', ['Ann', ''], ['Ben', '', '']),
    mergedOf('rowspan', ['Ann', ''], ['Cora', '', '']),
    null,
  ],
  [
    'one puts a row above others and numbers them anew while the other fills one of these',
    tableOf(['1', 'Ann', ''], ['2', 'Ben', ''], ['3', 'Cora', '']),
    tableOf(['1', 'Ann', ''], ['2', 'Zoe', ''], ['3', 'Ben', ''], ['4', 'Cora', '']),
    tableOf(['1', 'Ann', ''], ['2', 'Ben', 'jam'], ['3', 'Cora', '']),
    tableOf(['1', 'Ann', ''], ['2', 'Zoe', ''], ['3', 'Ben', 'jam'], ['4', 'Cora', '']),
  ],
  [
    'somebody else has a row’s number now',
    tableOf(['1', 'Ann', ''], ['2', 'Ben', '']),
    tableOf(['1', 'Max', ''], ['2', 'Ben', '']),
    tableOf(['1', 'Ann', 'jam'], ['2', 'Ben', '']),
    null,
  ],
  [
    'one moves to another time while the other writes beside the name',
    tableOf(['10:00', 'Kim', ''], ['11:00', '', '']),
    tableOf(['10:00', 'Zoe', ''], ['11:00', 'Kim', '']),
    tableOf(['10:00', 'Kim', 'beamer'], ['11:00', '', '']),
    null,
  ],
  [
    'one changes what is planned for a day and adds another day, the other fills the first',
    tableOf(['When', 'Where', 'Bring'], ['14.5.', 'Beach', ''], ['15.5.', 'Town', '']),
    tableOf(['When', 'Where', 'Bring'], ['14.5.', 'Lake', ''], ['15.5.', 'Town', ''], ['16.5.', 'Park', '']),
    tableOf(['When', 'Where', 'Bring'], ['14.5.', 'Beach', 'towels'], ['15.5.', 'Town', '']),
    tableOf(
      ['When', 'Where', 'Bring'],
      ['14.5.', 'Lake', 'towels'],
      ['15.5.', 'Town', ''],
      ['16.5.', 'Park', ''],
    ),
  ],
  [
    'one puts something else before what was planned, and gives all of it new times',
    tableOf(['9:00', 'Kim', ''], ['10:00', 'Ben', '']),
    tableOf(['9:00', 'Zoe', ''], ['10:00', 'Kim, late', ''], ['11:00', 'Ben', '']),
    tableOf(['9:00', 'Kim', 'jam'], ['10:00', 'Ben', '']),
    tableOf(['9:00', 'Zoe', ''], ['10:00', 'Kim, late', 'jam'], ['11:00', 'Ben', '']),
  ],
  [
    'one adds a row like the one that the other fills, and changes that',
    tableOf(['Food', '40', ''], ['Train', '12', '']),
    tableOf(['Food', '9', ''], ['Food', '42', ''], ['Train', '12', '']),
    tableOf(['Food', '40', 'paid'], ['Train', '12', '']),
    null,
  ],
  [
    'one changes the name of the row that the other fills, and adds one that has the old name',
    tableOf(['Cora', 'cake', ''], ['Dan', 'cake', '']),
    tableOf(['Cora', 'cake', ''], ['Dan', '', '64'], ['Dan, late', 'cake', '']),
    tableOf(['Cora', 'cake', ''], ['Dan', 'cake', 'paid']),
    null,
  ],
  [
    'each fills one of two rows that are alike',
    tableOf(['Cake', ''], ['Cake', ''], ['Salad', '']),
    tableOf(['Cake', 'Ann'], ['Cake', ''], ['Salad', '']),
    tableOf(['Cake', ''], ['Cake', 'Ben'], ['Salad', '']),
    tableOf(['Cake', 'Ann'], ['Cake', 'Ben'], ['Salad', '']),
  ],
  [
    'one gives a row another name while the other ticks it',
    tableOf(['Ann', box]),
    tableOf(['Zoe', box]),
    tableOf(['Ann', ticked]),
    null,
  ],
  [
    'both change a table of numbers',
    tableOf(['1', '2'], ['3', '4']),
    tableOf(['1', '5'], ['3', '4']),
    tableOf(['1', '2'], ['3', '6']),
    tableOf(['1', '5'], ['3', '6']),
  ],
  ['each takes away one of two rows', tableOf(['Ann'], ['Ben']), tableOf(['Ann']), tableOf(['Ben']), null],
  [
    'one writes the headings of a new table, the other a row',
    tableOf(['', ''], ['', ''], ['', '']),
    tableOf(['Who', 'What'], ['', ''], ['', '']),
    tableOf(['', ''], ['Ann', 'tea'], ['', '']),
    tableOf(['Who', 'What'], ['Ann', 'tea'], ['', '']),
  ],
  [
    'one writes the headings anew while the other adds a row below them',
    tableOf(['Who', 'What'], ['Food', 'cake'], ['Train', 'cake']),
    tableOf(['Why', 'What'], ['Zoe', ''], ['Foot', 'cake'], ['Train', 'cake']),
    tableOf(['Who', 'What'], ['Hotel', 'jam'], ['Food', 'cake'], ['Train', 'cake']),
    null,
  ],
  [
    'one adds a column before one whose heading is corrected while the other fills that',
    tableOf(['Who', 'Waht'], ['Ann', '']),
    tableOf(['Who', 'Where', 'What'], ['Ann', '', '']),
    tableOf(['Who', 'Waht'], ['Ann', 'cake']),
    tableOf(['Who', 'Where', 'What'], ['Ann', '', 'cake']),
  ],
  [
    'one takes away the column that the other fills, and gives the next one another heading',
    tableOf(['Who', 'What', 'When'], ['Ann', '', '']),
    tableOf(['Who', 'Day'], ['Ann', '']),
    tableOf(['Who', 'What', 'When'], ['Ann', 'cake', '']),
    null,
  ],
  [
    'one takes away a blank column beside check boxes while the other adds a row',
    tableOf(['Ann', 'cake', '', box], ['Ben', 'cake', '', box]),
    tableOf(['Ann', 'cake', box], ['Ben', 'cake', box]),
    tableOf(['Ann', 'cake', '', box], ['Zoe', '', '', box], ['Ben', 'cake', '', box]),
    tableOf(['Ann', 'cake', box], ['Zoe', '', box], ['Ben', 'cake', box]),
  ],
  [
    'one takes away a column of check boxes in which the other ticks',
    tableOf(['Who', 'Here', 'Paid'], ['Ann', box, box], ['Ben', box, ticked]),
    tableOf(['Who', 'Here'], ['Ann', box], ['Ben', box]),
    tableOf(['Who', 'Here', 'Paid'], ['Ann', box, ticked], ['Ben', box, ticked]),
    null,
  ],
  [
    'one takes away a column and adds a row while the other writes elsewhere',
    tableOf(['Who', 'What', 'Day'], ['Ann', '', ''], ['Ben', '', '']),
    tableOf(['Who', 'What'], ['Ann', ''], ['Zoe', ''], ['Ben', '']),
    tableOf(['Who', 'What', 'Day'], ['Ann', 'tea', ''], ['Ben', '', '']),
    tableOf(['Who', 'What'], ['Ann', 'tea'], ['Zoe', ''], ['Ben', '']),
  ],
  [
    'one replaces a word in the only cell of a column that has words, the other adds some there',
    tableOf(['Ann', '', ''], ['Ben', 'tea</div><div>jam', '']),
    tableOf(['Ann', '', ''], ['Ben', 'tea</div><div>ham', '']),
    tableOf(['Ann', '', ''], ['Ben', 'tea now</div><div>jam', '']),
    tableOf(['Ann', '', ''], ['Ben', 'tea now</div><div>ham', '']),
  ],
  [
    'one clears a cell that has most words of its table while the other fills one elsewhere',
    tableOf(['Ann', '', ''], ['Ben', '', 'call the plumber on Monday'], ['Cora', '', '']),
    tableOf(['Ann', '', ''], ['Ben', '', ''], ['Cora', '', '']),
    tableOf(['Ann', '', ''], ['Ben', '', 'call the plumber on Monday'], ['Cora', 'jam', '']),
    tableOf(['Ann', '', ''], ['Ben', '', ''], ['Cora', 'jam', '']),
  ],
  [
    'each adds a column without a heading',
    tableOf(['Who'], ['Ann']),
    tableOf(['Who', ''], ['Ann', 'tea']),
    tableOf(['Who', ''], ['Ann', 'noon']),
    null,
  ],
  [
    'one merges cells while the other fills one elsewhere',
    tableOf(['Who', 'What', 'When'], ['Ann', '', 'noon']),
    tableOf(['Who, What', 'When'], ['Ann', '', 'noon']).replace('<td>', '<td colspan="2">'),
    tableOf(['Who', 'What', 'When'], ['Ann', 'tea', 'noon']),
    tableOf(['Who, What', 'When'], ['Ann', 'tea', 'noon']).replace('<td>', '<td colspan="2">'),
  ],
  [
    'cells go on over thousands of columns, as a stranger may write',
    wideOf(''),
    wideOf('a'),
    wideOf('b'),
    null,
  ],
  [
    'one goes on in a line, the other changes its end and writes below what that was about',
    'the plumber comes on Monday',
    'the plumber comes on Monday, please be at home',
    'the plumber comes on Friday|we are away on Monday',
    null,
  ],
  [
    'a line that one adds isn’t about the other’s new heading',
    'milk',
    'milk|<h2>Party</h2>|wine',
    'milk|bread',
    'milk|bread|<h2>Party</h2>|wine',
  ],
  ['Japanese words come again', '映画', '映画明日牛肉', '映画傘明日牛肉', '映画傘明日牛肉'],
])('%s', (_, before, mine, theirs, joined) => {
  // The whole markup is compared, so the order of lines, their lists, boxes and attributes count
  // as much as the words. A null in the table says that these two versions must not be joined.
  expect(joinTexts(marksOf(textOf(before), textOf(mine)), textOf(mine), textOf(theirs))).toBe(
    joined === null ? null : textOf(joined),
  );
});

test('a change that waits since an earlier version is joined where the two have changed other lines', () => {
  const [before, mine] = [textOf('milk|tea|jam'), textOf('milk, fresh|tea|jam')];
  // Replaces what stands behind a tab and a quote, up to the end of each line of the marks, by two
  // other fields. With such marks, changes in the first and the third line are still joined. Two
  // changes in the first line, "milk, fresh" and "cold milk", give null, although current marks
  // let two people go on with one line.
  const marks = marksOf(before, mine).replaceAll(/\t".*/g, '\t1ab\t2cd');
  expect(joinTexts(marks, mine, textOf('milk|tea|jam, red'))).toBe(textOf('milk, fresh|tea|jam, red'));
  expect(joinTexts(marks, mine, textOf('cold milk|tea|jam'))).toBe(null);
});

/**
 * Behind a start tag of some 400,000 characters, 3000 items are enough to show code that reads the
 * tag again for each of them: that would be 1.2 billion characters.
 */
const items = Array.from({ length: 3000 }, (_, i) => `<li>${i}</li>`).join('');
test.each([
  ['a huge start tag', `<ul title="${'x'.repeat(400_000)}">${items}</ul>`],
  ['tags without an end', `<ul><li>${'<'.repeat(200_000)}</li></ul>`],
  ['boxes without an end', `<ul><li>${'<qd-todo'.repeat(50_000)}</li></ul>`],
])('%s in a text, as a stranger may write, costs no time', { timeout: 10_000 }, (_, text) => {
  // Mine puts a line before the strange text and theirs puts one behind it. Neither touches the
  // text itself, so it has to come out unchanged between the two.
  const [a, b] = ['<div>a</div>', '<div>b</div>'];
  const joined = joinTexts(marksOf(note(text), note(a + text)), note(a + text), note(text + b));
  // Compared before expect sees it, so that a failure says true or false instead of working out
  // the difference between texts of hundreds of thousands of characters.
  expect(joined === note(a + text + b)).toBe(true);
});

test('a row of underscores in a line that both change costs no time', { timeout: 3000 }, () => {
  // An underscore is a word character to a regular expression, so 48,000 of them are one huge word
  // at the beginning of the line. The three texts differ only behind "milk": nothing, " and tea"
  // and ", cold". Both additions must get in, theirs before mine.
  const [before, mine, theirs] = ['', ' and tea', ', cold'].map((end) =>
    textOf(`${'_'.repeat(48_000)} milk${end}`),
  );
  expect(joinTexts(marksOf(before!, mine!), mine!, theirs!)).toContain('milk, cold and tea');
});

test('thousands of numbers in a line that both change cost no time', { timeout: 2000 }, () => {
  // The starts stand directly before these 5000 equal numbers. Mine only ticks the box, while
  // theirs makes 21 of the first 1, so both have changed the same line. It is enough here that the
  // two are joined at all; the words are not looked at.
  const numbers = '1 '.repeat(5000);
  const [before, mine, theirs] = ['[ ]', '[x]', '[ ]2'].map((start) =>
    textOf(`${start}${numbers}|[ ]12|[ ]tea`),
  );
  expect(joinTexts(marksOf(before!, mine!), mine!, theirs!)).not.toBeNull();
});

test('what two write at one place in turns stays together', () => {
  let present = textOf('x');
  // Each writer goes on from a text of their own that never takes in the other's lines; only the
  // present text has both. First a1 goes in, then b1 directly behind x and so above a1. From then
  // on a2 must find a1 and b2 must find b1, or the two would end up mixed.
  const writers = ['a', 'b'].map((name) => ({ name, lines: 'x' }));
  for (let turn = 1; turn <= 3; turn++)
    for (const writer of writers) {
      const before = textOf(writer.lines);
      writer.lines += `|${writer.name}${turn}`;
      const now = textOf(writer.lines);
      present = joinTexts(marksOf(before, now), now, present)!;
    }
  expect(present).toBe(textOf('x|b1|b2|b3|a1|a2|a3'));
});

/** No two begin or end alike, so that it is clear what has become of a line. */
const wordsOf = (text: string): string[] => text.match(/\w+-\d+-\w+/g) ?? [];

/**
 * What stands before the words: "*[ ]milk" gives "*[ ]". Since both parts may be missing, the
 * pattern matches any string, and the default lets a line that is gone pass as one without a head.
 */
const headOf = (line = '') => /^[*#]*(\[.\])?/.exec(line)![0];
/** Whether one has changed a line that the other has taken out, or both have made something else of one: then a copy is right. */
const isClash = (before: readonly string[], versions: readonly (readonly string[])[]): boolean =>
  before.some((line) => {
    const [id] = wordsOf(line);
    // A line is found again by its first word, whatever has become of its head or of the words
    // behind it. The result is undefined for a version that no longer has it.
    const now = versions.map((lines) => lines.find((one) => id && one.includes(id)));
    const areOthers = now.includes(undefined) || now.every((one) => headOf(one) !== headOf(line));
    // A blank line has no word to follow and never counts. Nor does a line that one of the two has
    // left as it was, since the other's change can then simply be taken. "*a" that became "#a"
    // here and was taken out there is a clash; "*a" untouched here and taken out there is none.
    return id && areOthers && !now.includes(line);
  });

test('random changes by two people: each is there once, and a copy is only left where they can’t both have their way', () => {
  let joinedCount = 0;
  for (let seed = 1; seed <= 1000; seed++) {
    const chance = chanceOf(seed);
    const hasBlanks = seed % 2 === 0;
    let count = 0;
    const newWords = () => {
      // The sum is above 46,656, the cube of 36, so it has four digits in base 36, and turning
      // them round puts the one that changes fastest in front. If chance gives 0, the first word
      // comes from 50,007, which is 12l3, and reads 3l21-1-3l21. The count in the middle makes it
      // the only one of its kind.
      const id = [...(++count * 7 + 1300 * chance.below(20) + 50_000).toString(36)].reverse().join('');
      return `${id}-${count}-${id}`;
    };
    // Entries that come more than once are drawn more often: plain lines and simple items are
    // three of twelve each.
    const heads = ['', '', '', '*', '*', '*', '#', '**', '*#', '[ ]', '*[ ]', '*[x]'];
    const newLine = () => {
      // About one line in ten is a table with a single cell or a file. These are markup, which
      // textOf passes on as it is.
      if (chance.next() < 0.1) return chance.of([table.replace('>a', `>${newWords()}`), file(newWords())])!;
      // Blank lines only come up with even seeds. With odd ones each line can be told from the
      // others, so the joined markup can be compared exactly further down.
      return chance.of(heads)! + (hasBlanks && chance.next() < 0.2 ? '' : newWords());
    };
    const before = Array.from({ length: chance.below(9) }, newLine);
    const change = () => {
      const lines = [...before];
      for (let n = 1 + chance.below(4); n > 0; n--) {
        // May be one past the last line. Then there is no line to change, and a new one goes to
        // the end, which also serves a text without lines.
        const at = chance.below(lines.length + 1);
        const line = lines[at];
        // One number picks the change, so the limits below give the odds: 0.4 for a new line, 0.15
        // for taking one out. Lines of markup are caught before the cases for boxes, words and
        // heads, which are meant for the short notation. A table gets words at the end of its
        // cell; a file has no cell and stays the same.
        const kind = chance.next();
        if (line === undefined || kind < 0.4) lines.splice(at, 0, newLine());
        else if (kind < 0.55) lines.splice(at, 1);
        else if (line.startsWith('<')) lines[at] = line.replace(/(?=<.div><.td)/, `, ${newWords()}`);
        else if (kind < 0.7) lines[at] = line.replace(/\[.\]/, (box) => (box === '[x]' ? '[ ]' : '[x]'));
        else if (kind < 0.85) lines[at] = `${line}, ${newWords()}`;
        else lines[at] = line.replace(/^[*#]*(\[.\])?/, chance.of(heads)!);
      }
      return lines;
    };
    const versions = [change(), change()];
    const all = [before, ...versions];
    const told = `${seed}: ${all.map((lines) => lines.join('|')).join('  >  ')}`;
    const [base, mine, theirs] = all.map((lines) => textOf(lines.join('|')));
    // Also used below with the joined text on one side and either version on the other, in both
    // directions. The text must then stay as it is, so a change that comes in a second time adds
    // nothing.
    const join = (one: string, other: string) => joinTexts(marksOf(base!, one), one, other);
    const joined = join(mine!, theirs!);
    if (joined === null) {
      // Giving up is only right where the two stand in each other's way. In such a case there is
      // no joined text to look at, so the seed ends here.
      expect(isClash(before, versions), told).toBe(true);
      continue;
    }
    joinedCount++;
    const [old, a, b] = [base!, mine!, theirs!].map(wordsOf);
    // A word belongs in the joined text if it is new, or if it is old and both still have it. An
    // old word that just one has taken out goes. The lists are sorted before they are compared, so
    // order doesn't count here, but a word that got in twice would show.
    const expected = new Set(
      [...a!, ...b!].filter((word) => !old!.includes(word) || (a!.includes(word) && b!.includes(word))),
    );
    expect(wordsOf(joined).sort(), told).toEqual([...expected].sort());
    // Reading the result and writing it again must give the same characters, so joinTexts has to
    // answer in the very form that serializeQdml writes.
    expect(note(serializeQdml(parseQdml(joined).children)), told).toBe(joined);
    // Nobody can tell one blank line from another.
    for (const each of [mine!, theirs!])
      for (const again of [join(joined, each), join(each, joined)])
        if (hasBlanks)
          expect(again && wordsOf(again).sort(), `${told}  >  ${joined}`).toEqual(wordsOf(joined).sort());
        else expect(again, told).toBe(joined);
  }
  // Seeds with a clash may end in null, so the checks above alone would also pass if joinTexts
  // gave up on all of those. More than 700 of the 1000 have to be joined.
  expect(joinedCount).toBeGreaterThan(700);
});

const months = ['March', 'April', 'May', 'June', 'July'];
const people = ['Ann', 'Ben', 'Cora', 'Dan'];
/** Some lines and rows are about one of these instead, after a change. */
const [otherMonths, otherPeople] = [
  ['August', 'September'],
  ['Dora', 'Eve'],
];
/** Lines and rows that are alike, but each has a month or a name of its own. */
interface Plan {
  lines: string[][];
  rows: string[][];
}
/**
 * Words of a line are joined by single blanks, and planIn splits at these again, so a plan can be
 * read back from the joined markup.
 */
const planText = ({ lines, rows }: Plan) =>
  note(lines.map((words) => `<div>${words.join(' ')}</div>`).join('') + tableOf(...rows));
const planIn = (text: string): Plan => {
  // What is left of the table begins with its style attribute, since the split has eaten the start
  // of the tag. That is why partsOf also strips a leading style. Each part ends where its end tag
  // was: two divs give two texts and a blank rest, which the slice drops.
  const [lines = '', table = ''] = text.replace(/&#160;|<br\/>/g, ' ').split('<table');
  const partsOf = (markup: string, end: string) =>
    markup
      .split(end)
      .slice(0, -1)
      .map((part) => part.replace(/<[^>]*>|^ style[^>]*>/g, ''));
  return {
    lines: partsOf(lines, '</div>').map((line) => line.split(' ')),
    rows: table
      .split('</tr>')
      .slice(0, -1)
      .map((row) => partsOf(row, '</td>')),
  };
};
/** Where each new word stands: after and before which words of its line, or in whose row and below which word. */
function placesIn({ lines, rows }: Plan): Map<string, string[]> {
  // Holds a list for each word instead of a single place, so that a word which stands in the
  // joined text twice differs from one that was written once.
  const places = new Map<string, string[]>();
  const add = (word: string, place: string) => places.set(word, [...(places.get(word) ?? []), place]);
  const isNew = (word: string) => /^new/.test(word);
  for (const words of lines)
    for (const [i, word] of words.entries())
      if (isNew(word)) {
        // A line is known by its month. In "pay the new1 rent for May and call home" the month is
        // at 5 and the word at 2, which gives "false May false": no line about being away, about
        // May, not behind the month. Without a month the place is blank, so such lines are not
        // told apart.
        const at = words.findIndex((other) => [...months, ...otherMonths].includes(other));
        add(word, at < 0 ? '' : `${words.includes('away')} ${words[at]} ${i > at}`);
      }
  // In the table a place is the person in the row and the heading above the cell, such as "Ann
  // What". Both go along when rows or columns are moved, so a change of order alone makes no
  // difference. A row without a known name gives undefined in place of the name.
  for (const row of rows)
    for (const [column, cell] of row.entries())
      for (const word of cell.split(' ').filter(isNew))
        add(word, `${row.find((one) => [...people, ...otherPeople].includes(one))} ${rows[0]![column]}`);
  return places;
}

test('random changes by two people in the same lines and rows: each word stands where it was written, and a copy is left of no added words', () => {
  let joinedCount = 0;
  for (let seed = 1; seed <= 2000; seed++) {
    const chance = chanceOf(seed);
    let count = 0;
    const before: Plan = {
      lines: months
        .slice(chance.below(5))
        .map((month) => ['pay', 'the', 'rent', 'for', month, 'and', 'call', 'home']),
      rows: [
        ['Who', 'What', 'Number'],
        ...people
          .slice(chance.below(4))
          .map((name) => [name, chance.of(['', 'cake'])!, chance.of(['', '3'])!]),
      ],
    };
    /** Words in lines and cells: these can always be joined, unless both write at one place in the middle of a line. */
    let isOnlyAdded = true;
    const change = (who: number) => {
      const { lines, rows } = structuredClone(before);
      for (let n = 1 + chance.below(3); n > 0; n--) {
        // The first row has the headings and is left out, so that words and new names go into the
        // rows about people.
        const [line, row] = [chance.of(lines), chance.of(rows.slice(1))];
        const kind = chance.below(14);
        // Kinds 0 to 3 and 6 to 8 put a word into a line or cell and take nothing away. The others
        // replace words, add, remove or turn round lines, rows and columns, and after one of these
        // in either version null is a fair answer.
        if ((kind > 3 && kind < 6) || kind > 8) isOnlyAdded = false;
        // The count goes on from one version to the other, so a new word belongs to one of them
        // and its place can be looked up by the word alone.
        const word = `new${++count}`;
        const month = line?.findIndex((one) => months.includes(one)) ?? -1;
        if (kind > 12 && row) row[0] = chance.of(otherPeople)!;
        else if (kind > 11 && month >= 0 && before.lines.length > 1) {
          // The new line below takes over the old month, and after that the line itself gets
          // another one. In this order the month can still be read: "for May" becomes "for August"
          // with "we are away in May" below it. Whoever wrote in the old line must be found there
          // and not in the one that now names May.
          lines.splice(lines.indexOf(line!) + 1, 0, ['we', 'are', 'away', 'in', line![month]!]);
          line![month] = chance.of(otherMonths)!;
        } else if (kind < 2) line?.push(word);
        else if (kind < 4) line?.splice(2 * chance.below(4) + who, 0, word);
        else if (kind < 5) line?.splice(chance.below(4), 1, word);
        else if (kind < 6)
          lines.splice(chance.below(lines.length), chance.below(2), ['pay', 'the', 'rent', word]);
        else if (kind < 9 && row) row[1 + chance.below(2)] += ` ${word}`;
        else if (kind < 10) rows.splice(1 + chance.below(rows.length), chance.below(2), [word, '', '']);
        else if (kind < 11) rows.push(...rows.splice(1).reverse());
        else for (const cells of rows) cells.push(...cells.splice(1, 1));
      }
      return { lines, rows };
    };
    const plans = [change(0), change(1)];
    const [mine, theirs] = plans.map(planText) as [string, string];
    const joined = joinTexts(marksOf(planText(before), mine), mine, theirs);
    if (joined === null) {
      // Words that were only added can be joined, so null after such changes is a failure.
      expect(isOnlyAdded, [planText(before), mine, theirs].join('  >  ')).toBe(false);
      continue;
    }
    joinedCount++;
    // The two maps can be poured into one because no new word stands in both versions. The joined
    // text is then read by the same function, and must give each word the place it had where it
    // was written.
    const written = new Map(plans.flatMap((plan) => [...placesIn(plan)]));
    const told = `${seed}: ${[planText(before), mine, theirs, joined].join('  >  ')}`;
    expect(Object.fromEntries(placesIn(planIn(joined))), told).toEqual(Object.fromEntries(written));
  }
  expect(joinedCount).toBeGreaterThan(700);
});

/** Others are tried, and all that are wrong shown, with FIRST=1000 SEEDS=7500 npx vitest run qdml/joining -t meant */
const first = Number(process.env.FIRST ?? 1);
/**
 * These two count for the random tests further down that loop from first; the tests above have
 * fixed numbers of seeds. Setting SEEDS also changes how many wrong results are let through.
 */
const count = Number(process.env.SEEDS ?? 500);
/** Texts don't always tell what somebody meant. */
const MOST_WRONG = 12;
/** What both still have, and what either has added or written in, each behind what it followed there. */
function joinIds<T>(old: readonly T[], [mine, theirs]: readonly T[][], written = new Set<T>()): T[] {
  // An old one stays if both have kept it, and also if it is in written, even when one of the two
  // has taken it out. New ones always stay.
  const stays = (id: T) =>
    !old.includes(id) || written.has(id) || (mine!.includes(id) && theirs!.includes(id));
  // Mine gives the order, and theirs is worked in below. From old 1 2 3, mine 1 4 2 3 and theirs 1
  // 2 5 comes first 1 4 2, as 3 is gone from theirs, and then 1 4 2 5.
  const ids = mine!.filter(stays);
  for (const [i, id] of theirs!.entries())
    if (stays(id) && !ids.includes(id)) {
      // The nearest one before it in theirs that is already in the result. If there is none, it
      // goes to the beginning. Where both have added something behind the same one, theirs ends up
      // before mine, so callers also work out the result with the versions the other way round.
      const last = theirs!.slice(0, i).findLast((one) => ids.includes(one));
      ids.splice(last === undefined ? 0 : ids.indexOf(last) + 1, 0, id);
    }
  return ids;
}
/**
 * With isCertain there is no excuse for null. Without it null is let through, but a joined text
 * still has to be right.
 */
type Told = { before: string; versions: string[]; isRight: (joined: string) => boolean; isCertain: boolean };
/** Joins what two have made of many texts. A few may be wrong, since it can't always be told what somebody meant. */
function joinMany(make: (chance: Chance) => Told, linesOf: (text: string) => string) {
  const [faults, copies]: [string[], string[]] = [[], []];
  for (let seed = first; seed < first + count; seed++) {
    const { before, versions, isRight, isCertain } = make(chanceOf(seed));
    // Each seed is joined twice, with either version as mine, which is why the message speaks of
    // twice the count.
    for (const [mine, theirs] of [versions, versions.toReversed()] as [string, string][]) {
      const joined = joinTexts(marksOf(before, mine), mine, theirs);
      const told = [before, mine, theirs, joined ?? ''].map((text) => `\n${linesOf(text)}\n`).join('>');
      // A null that was not allowed is a needless copy, and a joined text that the model doesn't
      // expect is wrong. They are counted apart, so a good number of one kind can't hide a bad one
      // of the other.
      if (joined === null ? isCertain : !isRight(joined))
        (joined === null ? copies : faults).push(`${seed}: ${told}`);
    }
  }
  const told = `${faults.length} wrong and ${copies.length} needless copies of ${2 * count}`;
  // The texts that went wrong are only shown when the check fails. Asking for certain seeds
  // therefore sets the limit to 0, so that even a single one is printed.
  const most = process.env.SEEDS ? 0 : MOST_WRONG;
  expect(
    Math.max(faults.length, copies.length),
    [told, ...faults, ...copies].join('\n\n'),
  ).toBeLessThanOrEqual(most);
}

/** Rows and columns keep their numbers wherever they go, so it is known who wrote what where. */
interface Sheet {
  /**
   * The ids of the columns in the order they stand in. Moving or removing a column changes this
   * list and leaves the cells alone.
   */
  columns: number[];
  /**
   * Cells are found by the id of their column, not by its position, so the array may have gaps. In
   * merged cells the words are in the first column of the two and the second one is blank.
   */
  rows: { id: number; cells: string[]; merged?: [from: number, to: number] }[];
}
/**
 * The first five are columns, the last is the id of the row with headings; other rows of the old
 * table follow from 11. Ids of rows and columns must not overlap, since joinSheets keeps both in
 * one set.
 */
const [PLACE, NAME, WHAT, AMOUNT, BOX, HEADING] = [0, 1, 2, 3, 4, 10];
const headingsOf = (rows: Sheet['rows']) => Number(rows[0]!.id === HEADING);
const isText = (column: number) => column !== PLACE && column !== BOX;
const counts = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12].map(String);
const times = counts.map((hour) => `${hour}:00`);

function sheetOf(chance: Chance, places: readonly string[], isBlank: boolean): Sheet {
  // Two to four rows. One list in three repeats its names, so that rows can't be told apart by
  // these.
  const names = chance.of([people, people, ['Food', 'Train', 'Food', 'Train']])!.slice(chance.below(3));
  const rows = names.map((name, i) => {
    // Even amounts from 20 to 36. Rows added later under an old name get 50 or more, so their
    // amounts are always new ones.
    const amount = chance.of(['', `${20 + 2 * chance.below(9)}`])!;
    return { id: HEADING + 1 + i, cells: [places[i] ?? '', name, chance.of(['', 'cake'])!, amount, '☐'] };
  });
  if (chance.below(4)) rows.unshift({ id: HEADING, cells: ['No', 'Who', 'Waht', 'Number', 'Done'] });
  // Leaves just the number or time in each row. What is cut off reads as blank later, and
  // changeSheet knows such a table by its rows with fewer than two cells.
  if (isBlank) for (const { cells } of rows) cells.splice(1);
  return {
    columns: [...(places.length ? [PLACE] : []), NAME, WHAT, AMOUNT, ...(chance.below(3) ? [] : [BOX])],
    rows,
  };
}
/** `risk` tells how hard it is to find out what has become of a row or column. */
function changeSheet(
  old: Sheet,
  places: readonly string[],
  chance: Chance,
  who: number,
): Sheet & { risk: number } {
  const { columns, rows } = structuredClone(old);
  const isBlank = old.rows[0]!.cells.length < 2;
  // A new row in place of one with the same name would be that one, corrected.
  const hasLikes = !chance.below(3);
  // The first person's ids begin at 101, the second's at 201, far from those of the old table and
  // from each other. The new words have the same numbers, which helps to read a failure.
  let [id, risk] = [100 * (who + 1), 0];
  for (let n = 1 + chance.below(3); n > 0; n--) {
    // At least 1, so a new row never goes above the first one, which may hold the headings.
    const [word, place] = [`new${++id}`, 1 + chance.below(rows.length - 1)];
    // Two who begin in one blank row may mean different ones.
    const row = chance.of(rows.filter((_, i) => !isBlank || i % 2 === who))!;
    const picked = chance.of(columns.filter(isText))!;
    // The second of two merged cells can't be written in, so words meant for it go into the first.
    const column = picked === row.merged?.[1] ? row.merged[0] : picked;
    const words = row.cells[column] ?? '';
    const isMerged = rows.some(({ merged }) => merged);
    // In a blank table people only write words. Otherwise 0 to 4 add a word, 5 to 7 a row, 8 ticks
    // a box, 9 and 10 add a column, and from 11 on come the changes that are harder to follow.
    // Once cells are merged the columns stay as they are, and 9 and 10 change a word instead.
    const kind = isBlank ? 0 : chance.below(16);
    if (kind < 5) row.cells[column] = `${words} ${word}`.trim();
    else if (kind < 8) {
      // A row with a name from the old table looks like a corrected old row, so it costs two
      // points and gets an amount of its own: even for the first person, odd for the second.
      const like = hasLikes && chance.below(2) ? chance.of(old.rows.slice(1)) : undefined;
      if (like) risk += 2;
      const amount = like ? `${50 + 2 * chance.below(9) + who}` : '';
      rows.splice(place, 0, { id, cells: [places.at(-1) ?? '', like?.cells[NAME] ?? word, '', amount, '☐'] });
    } else if (kind < 9) row.cells[BOX] = row.cells[BOX]?.replace('☐', '☑') ?? '';
    else if (kind < 11 && !isMerged) {
      // A column without a heading above it is harder to recognise: it costs two points, one with
      // a heading only one. A single column under headings thus leaves the case certain, two of
      // them don't.
      risk += 2 - headingsOf(rows);
      columns.splice(1 + chance.below(columns.length), 0, id);
      chance.of([rows[0]!, row])!.cells[id] = word;
    } else {
      risk += 2;
      const to = columns[columns.indexOf(column) + 1];
      // Changes the last letter of the first word, to x or 7 by the first person and to y or 9 by
      // the second. "cake" becomes "cakx" or "caky", and 24 becomes 27 or 29. Even amounts become
      // odd, so there is always a difference.
      if (kind < 12) row.cells[column] = words.replace(/\w\b/, (end) => (/\d/.test(end) ? '79' : 'xy')[who]!);
      else if (kind < 14) {
        if (hasLikes) continue;
        if (kind < 13) rows.push(...rows.splice(headingsOf(rows)).reverse());
        else if (rows.length > 2) rows.splice(place, 1);
      } else if (kind < 15 && !isMerged && column !== NAME && rows[0]!.cells[column]) {
        // Takes the column out. If fewer than three would be left, or chance gives 0, it comes
        // back at the end, and the column has moved instead. Names and columns without words at
        // their top are not picked.
        const gone = columns.splice(columns.indexOf(column), 1);
        if (columns.length < 3 || !chance.below(3)) columns.push(...gone);
      } else if (kind > 14 && !who && !isMerged && to && isText(to)) {
        // Merging is left to the first person, so at most one version has merged cells in a row.
        // The words of both cells move into the first, and the second is emptied, as sheetText
        // leaves it out.
        row.merged = [column, to];
        row.cells[column] = `${words} ${row.cells[to] ?? ''}`.trim();
        row.cells[to] = '';
      }
    }
    // Often the first column is numbered anew from the top, so a row may get another number though
    // nobody has touched its words. inOrder takes no notice of these numbers.
    if (places.length && chance.below(4))
      for (const [i, { cells }] of rows.filter((one) => one.id !== HEADING).entries())
        cells[PLACE] = places[i]!;
  }
  return { columns, rows, risk };
}
const sheetText = ({ columns, rows }: Sheet) => {
  // The arrow marks the first of two merged cells, and the second is not written at all. After the
  // table is built, the arrow turns into a colspan of 2 and the signs for boxes into elements.
  // Rows without merged cells get -1 twice, which is no column.
  const cellsOf = ({ cells, merged: [from, to] = [-1, -1] }: Sheet['rows'][number]) =>
    columns.flatMap((column) => (column === to ? [] : `${column === from ? '→' : ''}${cells[column] ?? ''}`));
  return note(tableOf(...rows.map(cellsOf)))
    .replace(/<td><div>→/g, '<td colspan="2"><div>')
    .replace(/[☐☑]/g, (box) => `<qd-todo checked="${box === '☑'}"/>`);
};
const wordsIn = (cell: string): string[] => cell.match(/\S+/g) ?? [];
/** The words in each place. Those beside merged cells are blank. */
const rowsOf = (text: string): string[] =>
  text
    .replace(/<qd-todo[^>]*(true|false)[^>]*>/g, (_, isDone) => (isDone === 'true' ? '☑' : '☐'))
    .replace(/<td colspan[^>]*>(.*?)<.td>/g, '<td>$1</td><td></td>')
    .split('</tr>')
    .slice(0, -1)
    .map((row) => {
      // Before this a merged cell has got a blank one behind it, so that cells with the same
      // position belong to the same column in all rows.
      const cells = row.split('</td>').map((cell) => wordsIn(cell.replace(/<[^>]*>/g, ' ')));
      // Words are sorted within their cell: when two write in one, it is not laid down who comes
      // first.
      return cells.map((words) => words.sort().join(' ')).join('|');
    });
/** Headings before the other rows that have words. What counts these may differ. */
const inOrder = (text: string, headings: number) => {
  // Numbers and times at the beginning become "#", also two side by side when both have renumbered
  // the row: "2 3|Ben|cake" gives "#|Ben|cake".
  const rows = rowsOf(text).map((row) => row.replace(/^[\d:]+(?: [\d:]+)?(?=\|)/, '#'));
  // Rows without words or ticks are dropped, and the rest is sorted. So a row that is missing or
  // has a word too many shows, but its place among the others doesn't. Headings have to stay at
  // the top.
  const others = rows.slice(headings).filter((row) => /[^|☐#]/.test(row));
  return [...rows.slice(0, headings), ...others.sort()].join('\n');
};
/** The table if both have their way. What one has taken out stays if the other has written there. */
function joinSheets(old: Sheet, versions: readonly Sheet[]): Sheet {
  const rowIn = ({ rows }: Sheet, id: number) => rows.find((row) => row.id === id);
  const mergedIn = (id: number) => versions.map((sheet) => rowIn(sheet, id)?.merged).find(Boolean);
  // Reads both sheets as if the cells were merged in each of them. If one has merged "Ann" and
  // "cake", the old row also gives both words for the first column and none for the second, and
  // the merging alone doesn't pass for writing. Undefined means that the row or column isn't
  // there.
  const wordsAt = (sheet: Sheet, id: number, column: number): string[] | undefined => {
    const cells = rowIn(sheet, id)?.cells;
    const [from, to] = mergedIn(id) ?? [];
    if (!cells || !sheet.columns.includes(column)) return undefined;
    return column === to ? [] : wordsIn(`${cells[column] ?? ''} ${column === from ? cells[to!] : ''}`);
  };
  const written = new Set<number>();
  // Notes the row and the column of each text cell whose words differ from the old ones. joinIds
  // then keeps them even if the other person has taken them out. Ticks and new numbers don't
  // count, and blank cells in a new row are no writing either.
  for (const sheet of versions)
    for (const { id } of sheet.rows)
      for (const column of sheet.columns.filter(isText))
        if (String(wordsAt(sheet, id, column)) !== String(wordsAt(old, id, column) ?? ''))
          written.add(id).add(column);
  const idsOf = ({ rows }: Sheet) => rows.map(({ id }) => id);
  const columns = joinIds(
    old.columns,
    versions.map((sheet) => sheet.columns),
    written,
  );
  const rows = joinIds(idsOf(old), versions.map(idsOf), written).map((id) => {
    const cells: string[] = [];
    for (const column of columns) {
      const before = wordsAt(old, id, column) ?? [];
      // Whoever no longer has the row or column counts as having changed nothing in this cell, so
      // what the other wrote there remains.
      const [mine, theirs] = versions.map((sheet) => wordsAt(sheet, id, column) ?? before) as [
        string[],
        string[],
      ];
      // New words of both, each once. With "cake" before, "cake new101" in mine and "caky" in
      // theirs, no old word stays, as theirs has lost it, and the cell gets "new101 caky".
      const added = new Set([...mine, ...theirs].filter((word) => !before.includes(word)));
      cells[column] = [
        ...before.filter((word) => mine.includes(word) && theirs.includes(word)),
        ...added,
      ].join(' ');
    }
    const merged = mergedIn(id);
    return { id, cells, ...(merged && { merged }) };
  });
  return { columns, rows };
}

test('random changes by two people in one table: each word stays in the row and column that were meant', () => {
  joinMany(
    (chance) => {
      const places = chance.of([[], counts, counts, times])!;
      // One table in eight is blank, where both begin to write in rows of their own.
      const old = sheetOf(chance, places, !chance.below(8));
      const headings = headingsOf(old.rows);
      const versions = [changeSheet(old, places, chance, 0), changeSheet(old, places, chance, 1)];
      // Which version goes first decides the order where both add at one place. Either result is
      // right, and joinMany also tries both directions.
      const right = [versions, versions.toReversed()].map((both) =>
        inOrder(sheetText(joinSheets(old, both)), headings),
      );
      // Null is a failure if the risk of both changes together is below 2 and no name comes twice
      // in the old table, which is so where there is no "Food". Everything else may be left as a
      // copy.
      return {
        before: sheetText(old),
        versions: versions.map(sheetText),
        isRight: (joined) => right.includes(inOrder(joined, headings)),
        isCertain:
          versions[0]!.risk + versions[1]!.risk < 2 && !old.rows.some(({ cells }) => cells[NAME] === 'Food'),
      };
    },
    (text) => rowsOf(text).join('\n'),
  );
});

/** Words and ends of lines are objects, so that equal ones can be told apart. */
interface Word {
  text: string;
}
const END = '|';
const days = ['Monday', 'Friday', 'Sunday'];
function changeWords(old: readonly Word[], chance: Chance, who: number) {
  // Copies the list but not the words in it. Both versions share the objects of the old text, and
  // joinIds compares by identity; clones would make all words look new.
  const words = [...old];
  let [id, isCertain] = [100 * (who + 1), true];
  const put = (at: number, text: string, gone = 0) =>
    words.splice(at, gone, ...text.split(' ').map((one) => ({ text: one })));
  for (let n = 1 + chance.below(2); n > 0; n--) {
    // Positions of the line ends, with -1 before the first line. In "call Ann | ask Ben |" they
    // are -1, 2 and 5, so the second line begins at 3 and ends at 5. They are worked out again for
    // each change, since the one before has moved them.
    const ends = [-1, ...words.flatMap(({ text }, i) => (text === END ? i : []))];
    const line = 1 + chance.below(ends.length - 1);
    const [start, end] = [ends[line - 1]! + 1, ends[line]!];
    // Lies behind the first word of the line and before its end, so a line parted there has words
    // on both sides.
    const [middle, word] = [start + 1 + chance.below(end - start - 1), `new${++id}`];
    const below = (last?: string) =>
      `${chance.of(['we', 'they'])} ${word} ${chance.of(['are away on', 'wait for', 'like'])} ${last ?? chance.of([...days, ...people])} ${END}`;
    // Kinds 0 to 4 add words at the end of a line or a whole line above or below it, and these
    // must be joined. From 5 on, words go into the middle or are replaced, and lines are parted or
    // taken out, so null is allowed.
    const kind = chance.below(12);
    if (kind < 3) put(end, chance.below(2) ? word : `and ${word} on ${chance.of(days)}`);
    else if (kind < 5) put(chance.below(2) ? start : end + 1, below());
    else {
      isCertain = false;
      if (kind < 7) put(middle, word);
      else if (kind < 9) {
        // The new line takes the last word before this is replaced: "ask Ann on Monday" gets a
        // line such as "they new101 wait for Monday" below it and then becomes "ask Ann on
        // Tuesday". Now the new line names the old day, but it is not the old line.
        if (chance.below(3)) put(end + 1, below(words[end - 1]!.text));
        put(end - 1, chance.of([word, ['Tuesday', 'Eve'][who]!])!, 1);
      } else if (kind < 11) {
        // Lines are parted only at a word of the old text, not at one that this person has just
        // put in.
        if (!old.includes(words[middle]!)) continue;
        // The end comes first. Putting words into the middle moves all that follows, and this
        // position would no longer be the end of the line.
        if (chance.below(2)) put(end, `new${++id}`);
        put(middle, chance.of([who ? `${word} ${END}` : END, `${word} ${END}`, `${END} ${word}`])!);
      } else if (ends.length > 2) words.splice(start, end + 1 - start);
    }
  }
  return { words, isCertain };
}
const linesText = (words: readonly Word[]) => {
  const text = words.map((word) => word.text).join(' ');
  // A text ends with "|", while textOf takes this for a separator and would add a blank line. So
  // the last one is cut off, and blanks around the others go: "call Ann | call Ben |" becomes
  // "call Ann|call Ben".
  return textOf(text.replace(/ ?\| ?/g, END).slice(0, -1));
};

test('random changes by two people in lines that name each other’s words: each word stays in the line that was meant', () => {
  joinMany(
    (chance) => {
      const lineOf = () => {
        const [day, name] = [chance.of(days), chance.of(people)];
        return chance.of([
          `the plumber comes on ${day}`,
          `ask ${name} on ${day}`,
          `ask ${name} about the cake`,
          `call ${name}`,
        ])!;
      };
      // The set drops equal lines, so at the start each line differs from the others in at least
      // one word.
      const lines = new Set(Array.from({ length: 1 + chance.below(4) }, lineOf));
      const old = [...lines].flatMap((line) => `${line} ${END}`.split(' ').map((text) => ({ text })));
      const changes = [changeWords(old, chance, 0), changeWords(old, chance, 1)];
      const versions = changes.map(({ words }) => words);
      // Here the whole markup has to match, including the order of lines and words, in one of the
      // two orders.
      const right = [versions, versions.toReversed()].map((both) => linesText(joinIds(old, both)));
      return {
        before: linesText(old),
        versions: versions.map(linesText),
        isRight: (joined) => right.includes(joined),
        isCertain: changes.every((change) => change.isCertain),
      };
    },
    (text) => text.replace(/<.div>/g, ' | ').replace(/<[^>]*>/g, ''),
  );
});

/** An item is still the same one with another amount, which stands in place of “#”, but “Room 2” and “Room 3” are two. */
interface Item {
  /**
   * Stays the same when the amount changes or the item is ticked, and is what the joined list is
   * searched for.
   */
  id: string;
  words: string;
  amount: string;
  isDone: boolean;
}
const listOf = (items: readonly Item[], isCounted: boolean) =>
  textOf(
    items
      .map(({ words, amount, isDone }, i) => {
        const count = isCounted ? `${i + 1}. ` : '';
        // An item "# g eggs" with the amount 3 reads "3 g eggs", and while the amount is missing
        // "g eggs". Items without "#" are written as they are. In a counted list the number of the
        // position comes first, so that a new item above changes the beginning of those below.
        return `*[${isDone ? 'x' : ' '}]${count}${words.replace('#', amount).trim()}`;
      })
      .join('|'),
  );

test('random changes by two people in lists with numbers: each tick stays with its item', () => {
  let joinedCount = 0;
  for (let seed = first; seed < first + count; seed++) {
    const chance = chanceOf(seed);
    const [isCounted, hasThings] = [!chance.below(3), chance.below(3) > 0];
    const place = chance.of(['Room', 'Bus', 'clean Room'])!;
    // One is taken from the end for each thing. There are at most four at the start and three more
    // for each of two changes, ten in all, so the eleven never run out.
    const things = [
      'tent',
      'pegs',
      'mats',
      'jam',
      'green tea',
      'eggs',
      'rope',
      'soap',
      'wine',
      'salt',
      'towels',
    ];
    // Shared by places and amounts in the whole case, so no number is given out twice and "Room 2"
    // can't come up again as a new place.
    let number = 0;
    const newPlace = (): Item => {
      const id = `${place} ${++number}`;
      return { id, words: id, amount: '', isDone: false };
    };
    const newItem = (): Item => {
      if (!hasThings || !chance.below(3)) return newPlace();
      const id = things.pop()!;
      const words = chance.of([id, `# ${id}`, `# g ${id}`, `${id} #`, `${id}: # g`])!;
      return { id, words, amount: `${++number}`, isDone: false };
    };
    // Begins and ends with a place. Places are replaced but not removed, so no change can leave an
    // empty list.
    const before = [newPlace(), ...Array.from({ length: 1 + chance.below(4) }, newItem), newPlace()];
    // Collects what either of the two has ticked. Nobody takes a tick away, so an item that is
    // still there must have it at the end.
    const ticked = new Set<string>();
    const change = () => {
      const items = structuredClone(before);
      for (let n = 1 + chance.below(3); n > 0; n--) {
        // Kinds 0 to 3 tick, and 4 puts in an item. From 5 on it depends on the item: a place
        // gives way to another one with a new id, and a new number thus means something else. A
        // thing is taken out with 5 and gets another amount, or none, with 6 and 7, and stays the
        // same item.
        const [at, kind] = [chance.below(items.length), chance.below(8)];
        const item = items[at]!;
        if (kind < 4) {
          item.isDone = true;
          ticked.add(item.id);
        } else if (kind < 5) items.splice(at, 0, newItem());
        else if (item.id.startsWith(place)) items[at] = newPlace();
        else if (kind < 6) items.splice(at, 1);
        // Whoever writes another amount has none for a moment.
        else item.amount = chance.of(['', `${++number}`])!;
      }
      return items;
    };
    const versions = [change(), change()];
    const [base, mine, theirs] = [before, ...versions].map((items) => listOf(items, isCounted)) as [
      string,
      string,
      string,
    ];
    const joined = joinTexts(marksOf(base, mine), mine, theirs);
    // Any null is let through here; the number of joined lists is checked after the loop.
    if (joined === null) continue;
    joinedCount++;
    const [old, ...nows] = [before, ...versions].map((items) => items.map(({ id }) => id));
    // No set of written ones is passed, so an item that one of the two has taken out or replaced
    // is gone, even if the other has ticked it.
    const ids = joinIds(old!, nows);
    // Finds the item for each box by its id as whole words: "Room 1" is not found in "Room 10".
    // Words that fit no item give undefined, which makes the comparison fail. Both lists are
    // sorted, so this checks which items there are and their ticks, but not their order.
    const found = [...joined.matchAll(/"(true|false)"\/><div>(.*?)<\/div>/g)].map(
      ([, isDone, words]) => `${ids.find((id) => new RegExp(`\\b${id}\\b`).test(words!))} ${isDone}`,
    );
    const told = `${seed}: ${[base, mine, theirs, joined].join('  >  ')}`;
    expect(found.sort(), told).toEqual(ids.map((id) => `${id} ${ticked.has(id)}`).sort());
  }
  // More than four fifths of the lists have to be joined, whatever number of seeds is asked for.
  expect(joinedCount).toBeGreaterThan(0.8 * count);
});
