export { type PullToRefresh, setForceDownload, usePullToRefresh } from '../../base/pullToRefresh';
export { DropdownItemBox } from './DropdownItemBox';
export { EmptyRow, EmptyStateContainer, EmptyStateContent, EmptyStateWithoutSafeView } from './EmptyState';
export { ListSectionHeader } from './ListSectionHeader';
export { usePullGesture } from './refresh';
export { wayBackTo } from './rowKeys';
export { SettingsHeader, SettingsRow } from './SettingsRow';
export { SortableRow } from './SortableRow';
export { VirtualList, type VirtualListHandle, type VirtualListProps } from './VirtualList';
