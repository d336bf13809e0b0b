import { type ComponentType, Fragment, type ReactElement, type ReactNode } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import { HalcyonText, type HalcyonTextProps } from './HalcyonText';

interface FormattedMessageProps extends Omit<HalcyonTextProps, 'children'> {
  /** Parts of it stand between tags such as "<button>" and "</button>". */
  text: string;
  tags: Record<string, (enclosed: string) => ReactNode>;
}

/** A translated text whose tagged parts become elements. An unknown tag shows just the text inside. */
export function FormattedMessage({ text, tags, ...paragraph }: FormattedMessageProps) {
  const parts: ReactNode[] = [];
  let at = 0;
  for (const match of text.matchAll(/<([\w-]+)>(.*?)<\/\1>/gs)) {
    const [whole, name = '', enclosed = ''] = match;
    parts.push(text.slice(at, match.index));
    parts.push(<Fragment key={match.index}>{tags[name] ? tags[name](enclosed) : enclosed}</Fragment>);
    at = match.index + whole.length;
  }
  parts.push(text.slice(at));
  return <HalcyonText {...paragraph}>{parts}</HalcyonText>;
}

/** Sets the first phrase in strong tags in bold; what follows a second one is not shown. */
export function TextWithBoldedPhrase({
  htmlString,
  styleProps,
}: {
  htmlString?: string | null;
  styleProps?: StyleProp<TextStyle>;
}) {
  if (!htmlString) return null;
  const [before, phrase, after] = htmlString.split(/<\/?strong>/);
  return (
    <HalcyonText style={styleProps}>
      {before}
      {phrase ? <HalcyonText style={[styleProps, { fontWeight: 'bold' }]}>{phrase}</HalcyonText> : null}
      {phrase ? after : null}
    </HalcyonText>
  );
}

interface WrapperProps {
  /** Two underscores mark its middle part. */
  i18nString: string;
  Template: ComponentType<{ text: string; index: number }>;
  textStyle?: StyleProp<TextStyle>;
}

/** Three pieces for the caller's own text: before the first marker, the middle drawn by `Template`, and the rest. */
export function I18nElementWrapper({ i18nString, Template, textStyle }: WrapperProps): ReactElement {
  const first = i18nString.indexOf('_');
  const last = i18nString.lastIndexOf('_');
  if (first === last) return <HalcyonText style={textStyle}>{i18nString}</HalcyonText>;
  return (
    <>
      <HalcyonText style={textStyle}>{i18nString.slice(0, first)}</HalcyonText>
      <Template text={i18nString.slice(first + 1, last)} index={1} />
      <HalcyonText style={textStyle}>{i18nString.slice(last + 1)}</HalcyonText>
    </>
  );
}
