/*
 * Shows the empty calendar picture with a button that starts connecting Google Calendar, through
 * the connection taken from context.
 */
import { useContext } from 'react';
import { View } from 'react-native';
import { CalendarConnectionContext } from '../../app/shell/later';
import { WidgetEmptyState } from '../../home/frame/WidgetEmptyState';
import { textsOf } from '../../i18n';
import { useTheme } from '../../kit';

const text = textsOf('CalendarWidget');

export function CalendarWidgetUnconnected() {
  const { emptyCalendarSrc } = useTheme().emptyStateAssets;
  // The context may hold no connection. The optional call on press then does nothing, instead of
  // throwing.
  const connection = useContext(CalendarConnectionContext);
  return (
    <View style={{ minHeight: 290 }}>
      <WidgetEmptyState
        imageSrc={emptyCalendarSrc}
        descText={text('unconnectedTitle')}
        ctaText={text('connectGoogleCalendarCta')}
        onPress={() => void connection?.connect()}
      />
    </View>
  );
}
