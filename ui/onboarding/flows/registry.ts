import { useJexCongratsFlow } from '../../account/split/useJexCongratsFlow';
import { type FlowId, Flows } from '../../base/onboardingFlow';
import {
  useTaskDrawerFlow,
  useTaskEditorDefaultTaskNoteFlow,
  useTaskEditorMetadataFlow,
  useTaskIntroTourFlow,
  useTaskTabsFlow,
} from '../../tasks/tours/flows';
import { useGamificationFlow } from '../firstRun/useGamificationFlow';
import { usePersonalizationOnboardingFlow } from '../firstRun/usePersonalizationOnboardingFlow';
import { useRadicalOBEFlow } from '../permissions/useRadicalOBEFlow';
import { useBusinessAccountNavCalloutFlow, useNonBusinessAccountNavCalloutFlow } from './callouts';
import * as tours from './featureTours';
import type { Flow, UseFlow } from './flow';
import { useCreateButtonOBEFlow } from './useCreateButtonOBEFlow';

/** All tours. Of those that may begin by themselves at the same time, the first one does. */
export const registry: readonly (readonly [FlowId, Flow | UseFlow])[] = [
  [Flows.Camera, tours.cameraFlow],
  [Flows.Gamification, useGamificationFlow],
  [Flows.RadicalOBE, useRadicalOBEFlow],
  [Flows.PersonalizedOnboarding, usePersonalizationOnboardingFlow],
  [Flows.Reminders, tours.remindersFlow],
  [Flows.Sketch, tours.sketchFlow],
  [Flows.Snarfer, tours.snarferFlow],
  [Flows.Notebooks, tours.notebooksFlow],
  [Flows.ShortcutsNav, tours.shortcutsNavFlow],
  [Flows.Tags, tours.tagsFlow],
  [Flows.Audio, tours.audioFlow],
  [Flows.Attachment, tours.attachmentFlow],
  [Flows.Editor, tours.editorFlow],
  [Flows.TaskDrawer, useTaskDrawerFlow],
  [Flows.TaskEditorDefaultTaskNote, useTaskEditorDefaultTaskNoteFlow],
  [Flows.TaskEditorMetadata, useTaskEditorMetadataFlow],
  [Flows.TaskTabs, useTaskTabsFlow],
  [Flows.TaskIntroTour, useTaskIntroTourFlow],
  [Flows.CreateButtonOBE, useCreateButtonOBEFlow],
  [Flows.JexCongrats, useJexCongratsFlow],
  [Flows.TasksPersonalization, tours.taskChecklistFlow],
  [Flows.TagsList, tours.tagsListFlow],
  [Flows.NotebookCreation, tours.notebookCreationFlow],
  [Flows.AttachImage, tours.attachImageFlow],
  [Flows.ReminderCreation, tours.reminderCreationFlow],
  [Flows.InsertPanel, tours.insertPanelFlow],
  [Flows.NonBusinessAccountNavCallouts, useNonBusinessAccountNavCalloutFlow],
  [Flows.BusinessAccountNavCallouts, useBusinessAccountNavCalloutFlow],
];
