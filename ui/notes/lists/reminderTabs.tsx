import { type ReactElement, useEffect, useState } from 'react';
import { useEffectSafeNavMethods } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { TabComponent } from '../../kit';
import { NotelistTabs, useRemindersTabs } from '../listQuery';

/** Writes a value into the screen's parameters, where the bar reads it, once it is known and whenever it changes. */
export function useScreenParam(name: string, value: unknown): void {
  const { getParam, setParams } = useEffectSafeNavMethods();
  useEffect(() => {
    if (value !== undefined && getParam(name) !== value) setParams({ [name]: value });
  }, [name, value, getParam, setParams]);
}

interface ReminderTabs {
  /** None while there are no reminders. */
  tabId: NotelistTabs | undefined;
  isInReminders: boolean;
  tabBar: ReactElement | null;
}
/**
 * Separate tabs for a list's notes and its reminders. It begins with the notes, and returns to them after the last reminder
 * has gone.
 */
export function useReminderTabs(hasReminders: boolean | undefined, dueCount: number): ReminderTabs {
  const { NotelistTab, RemindersTab } = NotelistTabs;
  const tabs = useRemindersTabs(dueCount);
  const [tabId, setTabId] = useState<NotelistTabs>(NotelistTab);
  if (hasReminders === false && tabId !== NotelistTab) setTabId(NotelistTab);
  useScreenParam('hasReminders', hasReminders);
  if (!hasReminders) return { tabId: undefined, isInReminders: false, tabBar: null };
  const isInReminders = tabId === RemindersTab;
  return {
    tabId,
    isInReminders,
    tabBar: (
      <TabComponent
        accessibilityLabel={translate(I18NTable.Collections, 'notes')}
        tabs={tabs}
        defaultSelectedTabId={isInReminders ? 1 : 0}
        onNavigate={(id) => setTabId(id as NotelistTabs)}
      />
    ),
  };
}
