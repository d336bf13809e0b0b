export { DropdownItemBox } from './DropdownItemBox';
export { EmptyRow, EmptyStateContainer, EmptyStateContent, EmptyStateWithoutSafeView } from './EmptyState';
export { ListSectionHeader } from './ListSectionHeader';
export { type PullToRefresh, setForceDownload, usePullGesture, usePullToRefresh } from './refresh';
export { SettingsHeader, SettingsRow } from './SettingsRow';
export { VirtualList, type VirtualListHandle, type VirtualListProps } from './VirtualList';
