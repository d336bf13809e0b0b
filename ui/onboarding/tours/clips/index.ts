import { fill, film, type LottieDocument, layer, rect, transform } from '../../../kit/theme/lottie';

export type ClipName =
  | 'audio'
  | 'projectPlan'
  | 'classNotes'
  | 'research'
  | 'timeManagement'
  | 'writing'
  | 'planning'
  | 'organizing'
  | 'meetingNote'
  | 'todo'
  | 'clipperApple'
  | 'clipperAndroid'
  | 'notebooks'
  | 'shortcuts'
  | 'tags'
  | 'camera';
export const makeClip = (name: ClipName): LottieDocument =>
  film(
    name,
    90,
    1458,
    [],
    [
      layer(
        1,
        90,
        4,
        'x',
        transform([0, 0], {
          position: [
            [0, [423, 700]],
            [89, [423, 900]],
          ],
        }),
        { shapes: [rect(0, 0, 300, 300, 20, fill('#0E7C4A'))] },
      ),
    ],
  );
