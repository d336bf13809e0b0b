import { useTraitCollection } from '../../kit';
import { FormattingBar, type FormattingBarProps } from './FormattingBar';
import { MicrotemplateToolbar } from './templates/MicrotemplateToolbar';
import { useInteractionLock } from './useInteractionLock';

interface Props extends Omit<FormattingBarProps, 'interactionsDisabled'> {
  isEmptyNote?: boolean;
  isMicrotemplateToolbarEnabled?: boolean;
}

/** The tools, and above them the templates for a note that is still empty. */
export function FormattingBarContainer({
  isEmptyNote = false,
  isMicrotemplateToolbarEnabled = false,
  ...bar
}: Props) {
  const isLocked = useInteractionLock();
  const { isVerticalSizeCompact } = useTraitCollection();
  return (
    <>
      {isEmptyNote && isMicrotemplateToolbarEnabled && !isVerticalSizeCompact ? (
        <MicrotemplateToolbar owner={bar.owner} />
      ) : null}
      <FormattingBar {...bar} interactionsDisabled={isLocked} />
    </>
  );
}
