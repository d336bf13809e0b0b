/** What this build of the app has; nothing changes it while the app runs. */
export const featuresEnabled = {
  tasks: false,
  home: false,
  taskEditor: false,
  taskEditorDueDate: false,
  taskEditorReminder: false,
  taskDetails: false,
  taskTimeZoneSelector: false,
  backgroundSync: false,
  taskFilters: false,
  adaptiveSync: true,
  kibAsDevice: false,
  hostSwitcherInReleaseMode: false,
  taskDefaultReminders: false,
  taskSettings: false,
  taskNoteEditor: false,
  taskFleBeta: false,
  calendarWidget: false,
  taskFleIntro: false,
  taskDefaultTaskNote: false,
  creationButtonCustomization: false,
};

// `npm start` switches on what `tools/finished.json` lists; nothing reads the others yet. `VITE_FEATURES=tasks npm start`
// takes a list of your own.
for (const name of String(import.meta.env.VITE_FEATURES ?? '').split(','))
  if (Object.hasOwn(featuresEnabled, name)) featuresEnabled[name as keyof typeof featuresEnabled] = true;
