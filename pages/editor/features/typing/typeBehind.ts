import { InputRule, inputRules, undoInputRule } from 'prosemirror-inputrules';
import { type Command, type EditorState, Selection, type Transaction } from 'prosemirror-state';
import { after, insertBlocks } from '../../core/blocks';
import type { CommonEditorHeading, TypeBehind } from '../../protocol';
import { M, N, schema } from '../../schema';
import { toggleCode } from '../code/commands';
import { setHeading } from '../format/headings';
import { addresses } from '../links/addresses';
import { beginList } from '../lists/commands';
import { newTable } from '../tables/commands';
import { addSpareLine } from './writing';

const smileys: Record<string, string> = {
  ':)': '😃',
  ':-)': '😃',
  ';)': '😉',
  ';-)': '😉',
  ':(': '🙁',
  ':-(': '🙁',
  ':D': '😀',
  ':P': '😛',
  '<3': '❤️',
};

/** A phone number that may go on behind a blank. Those of North America are complete with eleven digits. */
const unfinishedNumber = /^tel:\+(?!1\d{10}$)\d{1,11}$/;

/** What may follow an address. A closing bracket belongs to the address if it was opened within it. */
const follower = /[.,;:!?]|(?<!\([^)]*)\)/.source;
const followers = new RegExp(`(?<!${follower})(?:${follower})+$`);

/** Makes a link of the address that ends at the caret, if there is one. */
export function linkWord(
  state: EditorState,
  tr: Transaction,
  isOn: (rule: keyof TypeBehind) => boolean,
): boolean {
  const { $from } = state.selection;
  if ($from.parent.type !== N.paragraph) return false;
  const text = $from.parent.textBetween(0, $from.parentOffset, undefined, '\ufffc');
  const end = /(?:\+[\d ().-]+[,;:!?]*|(?<![^\s\ufffc])[^\s\ufffc]+)$/.exec(text)?.[0] ?? '';
  const word = end.replace(followers, '');
  const found = addresses.find(({ rule, match }) => isOn(rule) && match.test(word));
  const start = $from.pos - end.length;
  if (!found || state.doc.rangeHasMark(start, start + word.length, M.link)) return false;
  tr.addMark(start, start + word.length, M.link.create({ href: found.href(word) }));
  return true;
}

/** Undoes what was just made of typed characters. The library would leave the caret in the line below. */
export const takeBackRule: Command = (state, dispatch) =>
  undoInputRule(
    state,
    dispatch &&
      ((tr) => {
        let end = 0;
        tr.mapping.maps.at(-1)!.forEach((_from, _to, _start, to) => {
          end = to;
        });
        dispatch(tr.setSelection(Selection.near(tr.doc.resolve(end), -1)).scrollIntoView());
      }),
  );

type Run = (state: EditorState, found: RegExpMatchArray, start: number, end: number) => Transaction | null;

/**
 * Replaces typed characters by what they stand for. Each rule can be switched off, and Backspace directly after it undoes
 * it.
 */
export function typeBehind(isOn: (rule: keyof TypeBehind) => boolean) {
  /** Text that replaces a selection isn't changed. */
  const writtenRule = (match: RegExp, run: Run, options?: { undoable: boolean }) =>
    new InputRule(
      match,
      (state, found, start, end) => (state.selection.empty ? run(state, found, start, end) : null),
      options,
    );
  const rule = (name: keyof TypeBehind, match: RegExp, run: Run) =>
    writtenRule(match, (state, found, start, end) => {
      const tr = isOn(name) ? run(state, found, start, end) : null;
      // Add the line below here. If its plugin did that later, Backspace couldn't undo the change.
      return tr && addSpareLine(tr);
    });
  const block = (name: keyof TypeBehind, match: RegExp, command: (found: RegExpMatchArray) => Command) =>
    rule(name, match, (state, found, start, end) =>
      after(state, state.tr.delete(start, end), command(found)),
    );

  return inputRules({
    rules: [
      block('heading', /^(#{1,3}) $/, (found) => setHeading(`h${found[1]!.length}` as CommonEditorHeading)),
      block('list', /^[-+*] $/, () => beginList('ul')),
      block('list', /^(\d+)[.)] $/, ([, number]) => beginList('ol', Number(number))),
      rule('todo', /^\[( ?|x)\] $/i, (state, found, start, end) => {
        const tr = after(state, state.tr.delete(start, end), beginList('todolist'));
        const $from = tr?.selection.$from;
        if (found[1]?.trim() && $from?.node(-1).type === N.item)
          tr?.setNodeAttribute($from.before(-1), 'checked', true);
        return tr;
      }),
      block('code', /^```$/, () => toggleCode),
      block('horizontalrule', /^(---|___|\*\*\*|===)$/, () => insertBlocks([N.rule.create()])),
      // A pair of brackets for each column, then the number of rows.
      block('table', /^((?:\[\]){1,9}) ?x([1-9])$/, ([, columns = '', rows]) =>
        insertBlocks([newTable(Number(rows), columns.length / 2)], true),
      ),
      rule('emoticon', /(?:^|\s)([:;]-?[)(DP]|<3) $/, (state, found, start, end) => {
        const smiley = smileys[found[1]!];
        // The text only contains the blank if it was composed by a phone keyboard.
        const from = start + found[0].indexOf(found[1]!);
        return smiley ? state.tr.replaceWith(from, end, schema.text(`${smiley} `)) : null;
      }),
      writtenRule(/\S $/, (state, _, _start, end) => {
        const { tr } = state;
        return linkWord(state, tr, isOn) ? tr.insertText(' ', end).removeStoredMark(M.link) : null;
      }),
      // If the phone number goes on behind a blank, its link would lead to a wrong number. So the link is removed, and added
      // again at the end of the number.
      writtenRule(
        /\+\d[\d().-]* [\d ().-]* \d$/,
        ({ doc, tr }, [number], start, end) => {
          const link = M.link.isInSet(doc.nodeAt(start)?.marks ?? []);
          if (!isOn('phone') || !link || !unfinishedNumber.test(link.attrs.href)) return null;
          // A composed digit is in the text already.
          return tr.removeMark(start, end, link).insertText(number.slice(end - start), end);
        },
        { undoable: false },
      ),
    ],
  });
}
