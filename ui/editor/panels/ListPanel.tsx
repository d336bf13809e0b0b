/*
 * Offers the kinds of list as radio rows and marks the one that the text has. A press only emits
 * the chosen kind to the owner; the mark moves when a paragraph context reports the change, so it
 * follows the text and not the finger.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { CommonEditorListStyle } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { ChecklistIcon, ListIcon, NumberedListIcon } from '../../kit';
import { emitItem, useParagraphContext } from '../bars/events';
import { PanelRow } from './PanelRow';

const text = textsOf('NoteEditor');
const rows = [
  { list: 'todolist', title: 'listPanelChecklist', icon: ChecklistIcon },
  { list: 'ul', title: 'listPanelBulletList', icon: ListIcon },
  { list: 'ol', title: 'listPanelNumberList', icon: NumberedListIcon },
] as const;

interface Props {
  owner: string;
  currentList: CommonEditorListStyle;
}
export function ListPanel({ owner, currentList }: Props) {
  const [marked, setMarked] = useState(currentList);
  useParagraphContext(owner, ({ context }) => {
    // A context without a value keeps the mark. An empty value becomes 'none', which matches no
    // row, so nothing is marked.
    if (context?.value) setMarked(context.value.insertunorderedlist || 'none');
  });
  return (
    <View role="radiogroup" aria-label={text('formatBarLists')}>
      {rows.map(({ list, title, icon }) => (
        <PanelRow
          key={list}
          icon={icon}
          title={text(title)}
          isCurrent={list === marked}
          onPress={() => emitItem(owner, { list })}
        />
      ))}
    </View>
  );
}
