/*
 * Builds the menu row that switches between showing a resource as an image or as an attachment.
 * The chosen value lives twice: as state in ViewAsPicker, so that the mark moves on a tap, and as
 * a variable in viewAsOption, which gives the row its title and the picker its starting value. A
 * tap updates the first and then, through onChoose, the second.
 */
import { useState } from 'react';
import type { ResourceViewAs, ResourceViewAsOptions } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import { type ActionSheetOption, ActionSheetSublist, ImageIcon } from '../../../kit';
import type { Editor } from '../../screen/Editor';

const text = textsOf('NoteEditor');
const ROW_HEIGHT = 50;

const titleOf = (viewAs: ResourceViewAs): string =>
  text(viewAs === 'image' ? 'objectBarViewAsImage' : 'objectBarViewAsAttachment');

interface Props extends ResourceViewAsOptions {
  onChoose(viewAs: ResourceViewAs): void;
}

/** Whether a picture is shown or only named, within the row of an action sheet. */
function ViewAsPicker({ options, current, onChoose }: Props) {
  const [chosen, setChosen] = useState(current);
  return (
    <ActionSheetSublist
      items={options.map((_, key) => ({ key }))}
      titleForRow={(index) => titleOf(options[index]!)}
      selectedOptions={[options.indexOf(chosen)]}
      onPressRow={(index) => {
        setChosen(options[index]!);
        onChoose(options[index]!);
      }}
    />
  );
}

export const viewAsOption = (
  { page }: Editor,
  reference: string,
  { current: first, options }: ResourceViewAsOptions,
): ActionSheetOption => {
  /** Stays up to date while the menu is open. */
  let current = first;
  return {
    key: 'viewas',
    title: text('objectBarViewAs'),
    image: ImageIcon,
    // A function, so that the title is taken from current at each call rather than fixed when the
    // row is built.
    selectedOption: () => titleOf(current),
    renderExpandedArea: () => (
      <ViewAsPicker
        current={current}
        options={options}
        onChoose={(viewAs) => {
          // Compared before current is overwritten, so tapping the marked option again sends
          // nothing.
          if (viewAs !== current) page?.send('setResourceViewAs', reference, viewAs);
          current = viewAs;
        }}
      />
    ),
    // Three options, for example, give a height of 150.
    expandedAreaHeight: () => options.length * ROW_HEIGHT,
  };
};
