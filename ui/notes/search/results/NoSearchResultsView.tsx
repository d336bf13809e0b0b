/*
 * Fills the results area when a search has found nothing, and puts another wording above the
 * message when there is one to offer. A press hands that wording to the caller; no search is
 * started here.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { I18NTable, textsOf } from '../../../i18n';
import { EmptyStateWithoutSafeView, fonts, LocalizedHighlighter, looks, space, useTheme } from '../../../kit';

const text = textsOf('Search');

interface Props {
  /**
   * Compared letter by letter with the suggestion, so that what was just searched isn't offered
   * again.
   */
  searchRequest: string;
  /** What may have been meant. */
  suggestion?: string;
  /**
   * Without this handler a suggestion stays hidden, since a press on it would do nothing.
   */
  onPressSuggestion?: (suggestion: string) => void;
}
export function NoSearchResultsView({ searchRequest, suggestion, onPressSuggestion }: Props) {
  const { emptyStateAssets } = useTheme();
  return (
    <View style={styles.view}>
      {suggestion && onPressSuggestion && suggestion !== searchRequest && (
        <DidYouMeanText suggestion={suggestion} onPress={onPressSuggestion} />
      )}
      <View style={styles.fill}>
        <EmptyStateWithoutSafeView
          image={emptyStateAssets.emptySearchSrc()}
          imageAccessibilityLabel={text('searchNoResultsAccessibilityLabel')}
          mainText={text('searchNoResultsFound')}
          secondaryText={text('searchNoResultsFoundSubText')}
        />
      </View>
    </View>
  );
}

function DidYouMeanText({ suggestion, onPress }: { suggestion: string; onPress(suggestion: string): void }) {
  const { list, primaryColor } = useTheme();
  // The whole line takes the press, though only the suggested words are drawn like a link.
  return (
    <Pressable role="button" onPress={() => onPress(suggestion)} style={styles.line}>
      <LocalizedHighlighter
        translationTable={I18NTable.Search}
        translationKey="searchDidYouMean"
        translationVariables={{ SEARCH_SUGGESTION: suggestion }}
        textStyles={{ ...looks.body, color: list.subtitleColor }}
        variableTextStyles={[fonts.main.bold, styles.underlined, { color: primaryColor }]}
      />
    </Pressable>
  );
}

/**
 * The outer view centers its children, so the suggestion line aligns itself to the start, and the
 * empty state needs its full width to be centered across the screen.
 */
const styles = StyleSheet.create({
  view: { flex: 1, alignItems: 'center', justifyContent: 'flex-start' },
  fill: { flex: 1, width: '100%' },
  line: { alignSelf: 'flex-start', minHeight: 44, justifyContent: 'center', paddingHorizontal: space.lg },
  underlined: { textDecorationLine: 'underline' },
});
