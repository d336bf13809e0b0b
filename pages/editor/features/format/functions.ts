/*
 * Turns the page's formatting requests into commands and passes them to `editor.run`, with the
 * name of the control and the `from` of the request. Updating a heading works the other way round:
 * it reads the formatting at the selection and makes it the style of all lines of that kind.
 */
import { normalColor } from '../../core/colors';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { M } from '../../schema';
import {
  align,
  clearFormat,
  lookOfLine,
  plainColor,
  setMark,
  stepFontSize,
  toggle,
  unsetMark,
} from './commands';
import { changeHeading, headingStyle, setHeading } from './headings';
import { fontFamilies } from './marks';

export const formatFunctions = (editor: Editor) =>
  ({
    toggleBoldface: (from) => void editor.run(toggle(M.bold), 'bold', from),
    toggleItalics: (from) => void editor.run(toggle(M.italic), 'italic', from),
    toggleUnderline: (from) => void editor.run(toggle(M.underline), 'underline', from),
    toggleStrikethrough: (from) => void editor.run(toggle(M.strike), 'strikethrough', from),
    toggleSuperscript: (from) => void editor.run(toggle(M.sup), 'superscript', from),
    toggleSubscript: (from) => void editor.run(toggle(M.sub), 'subscript', from),
    increaseFontSize: (from) => void editor.run(stepFontSize(true), 'fontsizeincrease', from),
    decreaseFontSize: (from) => void editor.run(stepFontSize(false), 'fontsizedecrease', from),
    removeFormat: (from) => void editor.run(clearFormat(false), 'removeformat', from),
    simplifyFormat: (from) => void editor.run(clearFormat(true), 'simplifyformat', from),
    // An empty value is passed on as it is, which makes `setMark` remove the highlight.
    setHighlight: (value, from) =>
      void editor.run(setMark(M.highlight, value && { value }), 'highlight', from),
    setForeColor: (color, from) =>
      void editor.run(
        color ? setMark(M.color, { value: normalColor(color) }) : unsetMark(M.color, 'color', plainColor),
        'forecolor',
        from,
      ),
    setFontFamily(value, from) {
      // Unknown names are ignored. `hasOwn` also keeps out inherited ones such as `toString`.
      if (!Object.hasOwn(fontFamilies, value)) return;
      // This family is what text has without a mark, so the mark is removed. It is only set if a
      // selected line has a family of its own, which would show otherwise.
      const command =
        value === 'sans-serif' ? unsetMark(M.family, 'font-family', value) : setMark(M.family, { value });
      editor.run(command, 'fontfamily', from);
    },
    justifyLeft: (from) => void editor.run(align('left'), 'justifyleft', from),
    justifyCenter: (from) => void editor.run(align('center'), 'justifycenter', from),
    justifyRight: (from) => void editor.run(align('right'), 'justifyright', from),
    setHeading: (heading, from) => void editor.run(setHeading(heading), 'heading', from),
    updateHeading(heading, from) {
      // There is no paragraph context in code, so all values may be missing.
      const { value, state } = editor.context().context.paragraph ?? {};
      const { parent } = editor.view.state.selection.$from;
      // The context knows only marks here, but a heading may be bold through the style of its
      // line. Without the second check, updating such a heading would lose that.
      const has = (isOn: boolean | undefined, look: Parameters<typeof lookOfLine>[1], wanted: string) =>
        isOn || lookOfLine(parent, look)?.includes(wanted);
      // Both lines must go into one declaration, because a second `text-decoration` would replace
      // the first.
      const lines = [
        has(state?.underline, 'text-decoration', 'underline') && 'underline',
        has(state?.strikethrough, 'text-decoration', 'line-through') && 'line-through',
      ].filter(Boolean);
      // `mixed` isn't a key of the table, so different families add nothing to the style.
      const family = value?.fontfamily && fontFamilies[value.fontfamily];
      const looks = [
        value?.fontsize && `font-size:${value.fontsize}px;`,
        family && value.fontfamily !== 'sans-serif' && `font-family:${family};`,
        value?.forecolor && value.forecolor !== 'mixed' && `color:${value.forecolor};`,
        has(state?.italic, 'font-style', 'italic') && 'font-style:italic;',
        has(state?.bold, 'font-weight', 'bold') && 'font-weight:bold;',
        lines.length && `text-decoration:${lines.join(' ')};`,
      ];
      // The marker comes first, so even a heading without other looks is recognised. Bold text of
      // 22px gives `--qd-heading:custom;font-size:22px;font-weight:bold;`.
      const style = headingStyle + looks.filter(Boolean).join('');
      editor.run(changeHeading(heading, style), 'updateheading', from);
    },
    resetHeading: (heading, from) => void editor.run(changeHeading(heading, undefined), 'resetheading', from),
  }) satisfies Partial<PageFunctions>;
