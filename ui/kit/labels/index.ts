export { NodeLabel, NodeLabelHeaderTitle, NodeLabelHeaderTitleContent, type NodeRef } from './NodeLabel';
export { NodeLabelTextInput } from './NodeLabelTextInput';
