/*
 * Fills the shared introduction page for four kinds of note. Each component looks up its own group
 * of texts, pairs a drawing with three uses and names the label under which the view is recorded.
 * None takes props: the callback for the button travels with the route and is read by the shared
 * page.
 */
import { HelpEventNoteInterstitialTypes as labels } from '../../data';
import { textsOf } from '../../i18n';
import { NoteTypeInterstitialModal } from './NoteTypeInterstitialModal';

/**
 * Texts are looked up while rendering, not when the module loads. The `key` of a use is never
 * displayed, but has to be unique within its list.
 */
export function AudioNoteModal() {
  const text = textsOf('AudioInterstitial');
  return (
    <NoteTypeInterstitialModal
      imageSource="introAudio"
      title={text('title')}
      usages={[
        { key: 'meeting', title: text('meetingTitle'), description: text('meetingDescription') },
        { key: 'lecture', title: text('lectureTitle'), description: text('lectureDescription') },
        { key: 'life', title: text('lifeTitle'), description: text('lifeDescription') },
      ]}
      callToAction={text('callToAction')}
      eventLabel={labels.Audio}
    />
  );
}
/**
 * The callback behind this button may open the camera, which is why the shared page runs it
 * without any delay after the press.
 */
export function CameraNoteModal() {
  const text = textsOf('CameraInterstitial');
  return (
    <NoteTypeInterstitialModal
      imageSource="introCamera"
      title={text('title')}
      usages={[
        { key: 'documents', title: text('documentsTitle'), description: text('documentsDescription') },
        { key: 'receipts', title: text('receiptsTitle'), description: text('receiptsDescription') },
        { key: 'whiteboards', title: text('whiteboardsTitle'), description: text('whiteboardsDescription') },
      ]}
      callToAction={text('callToAction')}
      eventLabel={labels.Camera}
    />
  );
}
/**
 * Differs from its siblings in data alone, so a change of layout or of behaviour on press belongs
 * in the shared page.
 */
export function ReminderNoteModal() {
  const text = textsOf('ReminderInterstitial');
  return (
    <NoteTypeInterstitialModal
      imageSource="introReminder"
      title={text('title')}
      usages={[
        { key: 'todo', title: text('todoTitle'), description: text('todoDescription') },
        { key: 'project', title: text('projectTitle'), description: text('projectDescription') },
        { key: 'task', title: text('taskTitle'), description: text('taskDescription') },
      ]}
      callToAction={text('callToAction')}
      eventLabel={labels.Reminder}
    />
  );
}
/**
 * Its views are recorded under the `Handwriting` label, although texts, drawing and route say
 * sketch. Look for that label when counting them.
 */
export function SketchNoteModal() {
  const text = textsOf('SketchInterstitial');
  return (
    <NoteTypeInterstitialModal
      imageSource="introSketch"
      title={text('title')}
      usages={[
        { key: 'drawings', title: text('drawingsTitle'), description: text('drawingsDescription') },
        { key: 'diagrams', title: text('diagramsTitle'), description: text('diagramsDescription') },
        { key: 'graphs', title: text('graphsTitle'), description: text('graphsDescription') },
      ]}
      callToAction={text('callToAction')}
      eventLabel={labels.Handwriting}
    />
  );
}
