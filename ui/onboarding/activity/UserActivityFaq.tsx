/*
 * Lists questions with their answers as a dropdown panel below a heading, all in one scroll view.
 * The entries come from a constant list of text keys, which are turned into words during
 * rendering. As on the activity screen, either the bar is given the title or the header is
 * rendered within the page.
 */
import { ScrollView } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import { fonts, HalcyonText, looks, space, useHasLargeTitle, useTheme } from '../../kit';
import { ActivityHeader } from './ActivityHeader';
import { DropdownPanel, DropdownTitle } from './DropdownPanel';

const text = textsOf('UserActivity');

/**
 * Pairs of text keys, the question before its answer. `as const` keeps each key a literal type and
 * each pair a tuple of two, which the destructuring below relies on. The first key also serves as
 * the item's id, so it must not occur twice. The entry at index 0 is the one passed as open.
 */
const questions = [
  ['whatAreTokensTitle', 'whatAreTokensDesctiption'],
  ['howDoIEarnTokensTitle', 'howDoIEarnTokensDesctiption'],
  ['howDoIEarnBadgesTitle', 'howDoIEarnBadgesDesctiption'],
  ['areThereMoreLevelsTitle', 'areThereMoreLevelsDesctiption'],
  ['canIShareMyBadgesTitle', 'canIShareMyBadgesDesctiption'],
] as const;

export const UserActivityFaq: Screen = () => {
  const { list, dropdownPanel, textColor } = useTheme();
  const hasLargeTitle = useHasLargeTitle();
  useBar({ isList: true, ...(!hasLargeTitle && { title: text('myActivity') }) });
  return (
    <ScrollView style={{ backgroundColor: list.backgroundColor }}>
      {hasLargeTitle && <ActivityHeader />}
      <HalcyonText
        role="heading"
        style={[fonts.main.semiBold, { ...looks.body, margin: space.lg, color: textColor }]}
      >
        {text('frequentlyAskedQuestions')}
      </HalcyonText>
      <DropdownPanel
        dropdownItems={questions.map(([title, description], at) => ({
          id: title,
          title: (
            <DropdownTitle minHeight={47}>
              <HalcyonText look="name" style={{ flexShrink: 1, color: dropdownPanel.textColor }}>
                {text(title)}
              </HalcyonText>
            </DropdownTitle>
          ),
          description: text(description),
          open: at === 0,
        }))}
      />
    </ScrollView>
  );
};
