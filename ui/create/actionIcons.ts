import { ButtonAction } from '../data';
import {
  AttachmentIcon,
  CalendarIcon,
  CameraIcon,
  type IconComponent,
  MicrophoneIcon,
  NoteIcon,
  ReminderIcon,
  ScanIcon,
  SketchIcon,
  TaskIcon,
  TasksIcon,
  TemplateIcon,
} from '../kit';

/** One drawing for each thing that can be created, wherever it is offered. */
export const actionIcons: Record<Exclude<ButtonAction, typeof ButtonAction.SwapSides>, IconComponent> = {
  [ButtonAction.NewNote]: NoteIcon,
  [ButtonAction.Task]: TaskIcon,
  [ButtonAction.TaskNote]: TasksIcon,
  [ButtonAction.Camera]: CameraIcon,
  [ButtonAction.Audio]: MicrophoneIcon,
  [ButtonAction.Template]: TemplateIcon,
  [ButtonAction.Attachment]: AttachmentIcon,
  [ButtonAction.Sketch]: SketchIcon,
  [ButtonAction.Calendar]: CalendarIcon,
  [ButtonAction.Reminder]: ReminderIcon,
  [ButtonAction.Scan]: ScanIcon,
};
