/*
 * Leads a person through a list of bodies, each beneath a heading, and keeps the answers given on
 * the way. Bodies and headings are separate lists with their own positions: onContinue moves both
 * on, nextHeaderStep only the heading, so one body can have several headings. The answers are kept
 * here because each body is mounted anew, while the template picker, the making of the note and
 * the recap need what was chosen earlier. After the last body, the first note goes to the running
 * flow or is opened directly.
 */
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { useBar } from '../../app/shell/useBar';
import { tellFirstRun } from '../../base/firstRunAhead';
import { currentFlow, Flows, next } from '../../base/onboardingFlow';
import { textsOf } from '../../i18n';
import { corners, space, useAnyNavigation, useSafeAreaInsets, useTheme } from '../../kit';
import { AnimatedHeaderContainer } from './AnimatedHeaderContainer';
import { GoalPickers, TemplatePickers, UserPickers } from './choices';
import { Header } from './headers';
import { LoadingBody } from './LoadingBody';
import { NoteCreationAnimation } from './NoteCreationAnimation';
import { OnboardingPermissions } from './OnboardingPermissions';
import {
  GoalPicker,
  HomeTemplatePicker,
  SchoolTemplatePicker,
  UserPicker,
  WorkTemplatePicker,
} from './pickers';
import { Recap } from './Recap';

const text = textsOf('PersonalizationOnboarding');
/** As long as the stack takes to bring in a screen. */
const COMING_IN_MS = 400;

/**
 * BodyName comes from this list, and the record of drawn bodies must have an entry for each name.
 * A name added here without one fails the type check.
 */
const bodyNames = [
  'tempBody',
  'userPicker',
  'chooseTemplatePicker',
  'goalPicker',
  'onboardingPermissions',
  'noteCreationAnimation',
  'recap',
] as const;
type BodyName = (typeof bodyNames)[number];
const isBody = (name: string): name is BodyName => bodyNames.some((known) => known === name);

const templatePickers = {
  [UserPickers.WORK]: WorkTemplatePicker,
  [UserPickers.SCHOOL]: SchoolTemplatePicker,
  [UserPickers.PERSONAL]: HomeTemplatePicker,
  // As everywhere, who has told nothing counts as working.
  [UserPickers.NONE]: WorkTemplatePicker,
};

interface Props {
  bodiesOrder: readonly string[];
  headersOrder: readonly string[];
}
/** Goes through questions and answers one by one. The last one hands the first note to the tour that shows it. */
export function OnboardingController({ bodiesOrder, headersOrder }: Props) {
  const {
    personalizedOnboarding,
    primaryColor,
    list: { dividerColor },
  } = useTheme();
  const insets = useSafeAreaInsets();
  useBar(null);
  useEffect(() => {
    const timer = setTimeout(tellFirstRun, COMING_IN_MS);
    return () => clearTimeout(timer);
  }, []);
  const navigation = useAnyNavigation();
  const showNoteEditor = useShowNoteEditor();
  const scroller = useRef<ScrollView>(null);
  /** The service may name bodies that only later versions have. */
  const bodies = useMemo(() => bodiesOrder.filter(isBody), [bodiesOrder]);
  // A ref, because onContinue sets it and finish may read it in the same call, when a state would
  // still hold the old value.
  const noteID = useRef<string>(undefined);
  // Take the order in GamificationOnboarding: the welcome starts at body 0 and header 0, its
  // nextHeaderStep leads to header 1, and its onContinue to body 1 and header 2, which are
  // goalPicker and chooseGoal. An order of headings has to allow for each such extra step, or the
  // headings no longer match their bodies.
  const [place, setPlace] = useState({ body: 0, header: 0 });
  const [progress, setProgress] = useState(0);
  const [use, setUse] = useState<UserPickers>(UserPickers.NONE);
  const [template, setTemplate] = useState<TemplatePickers>(TemplatePickers.NONE);
  const [goal, setGoal] = useState<GoalPickers>(GoalPickers.NONE);
  const headers = useMemo(
    () => headersOrder.map((name) => <Header key={name} name={name} />),
    [headersOrder],
  );

  const nextHeaderStep = useCallback(() => {
    scroller.current?.scrollTo({ y: 0 });
    // Works from the previous place, so the callback needs no dependencies and stays the same for
    // the bodies that hold on to it.
    setPlace(({ body, header }) => ({ body, header: header + 1 }));
  }, []);
  const advanceProgressBar = useCallback(() => setProgress((count) => count + 1), []);
  const scrollToEnd = useCallback(() => scroller.current?.scrollToEnd(), []);

  const finish = () => {
    const made = noteID.current;
    // While a flow is running, it decides what comes next, so the screen isn't popped here. If no
    // note was made, next gets no note ID.
    if (currentFlow.get() !== Flows.None) return next(made && { noteID: made });
    // The person has come back to a first run that was over.
    navigation.pop();
    // Comes after the pop, so that the editor doesn't open over this finished screen.
    if (made) void showNoteEditor(made);
  };
  // Bodies pass on values of different kinds: the welcome sends the number 0, the making of the
  // note sends its ID. Only a string is kept as the ID.
  const onContinue = (value?: unknown) => {
    if (typeof value === 'string') noteID.current = value;
    // At the last body the place stays as it is, so that body remains drawn while the screen is
    // left. With five bodies this is reached at place.body 4.
    if (place.body + 1 >= bodies.length) return finish();
    scroller.current?.scrollTo({ y: 0, animated: false });
    setPlace(({ body, header }) => ({ body: body + 1, header: header + 1 }));
  };

  const list = { onContinue, nextHeaderStep, scrollToEnd };
  // Follows the answer of the user picker. If that question isn't among the bodies, use stays NONE
  // and the entry for it applies.
  const TemplatePicker = templatePickers[use];
  // Functions rather than elements, so only the body at the current place is created.
  const drawn: Record<BodyName, () => ReactNode> = {
    tempBody: () => <LoadingBody {...{ nextHeaderStep, advanceProgressBar, onContinue }} />,
    userPicker: () => <UserPicker {...list} selectedPicker={use} setSelectedPicker={setUse} />,
    chooseTemplatePicker: () => (
      <TemplatePicker {...list} selectedPicker={template} setSelectedPicker={setTemplate} />
    ),
    goalPicker: () => <GoalPicker {...list} selectedPicker={goal} setSelectedPicker={setGoal} />,
    onboardingPermissions: () => <OnboardingPermissions onContinue={onContinue} />,
    noteCreationAnimation: () => (
      <NoteCreationAnimation selectedTemplate={template} onContinue={onContinue} />
    ),
    recap: () => <Recap selectedUser={use} selectedGoal={goal} onContinue={onContinue} />,
  };
  const name = bodies[place.body];
  // The welcome fills its own bar: 0 at first, then 1 once it calls advanceProgressBar. The body
  // after it gives 1 + 1 = 2, so the bars go on without a jump.
  const filled = name === 'tempBody' ? progress : place.body + 1;
  return (
    <View
      style={[
        styles.screen,
        {
          backgroundColor: personalizedOnboarding.backgroundColor,
          paddingTop: insets.top,
          paddingBottom: insets.bottom,
        },
      ]}
    >
      <ScrollView ref={scroller} contentContainerStyle={styles.content} showsVerticalScrollIndicator={false}>
        <View
          role="progressbar"
          aria-label={text('stepOfSteps', { STEP: place.body + 1, COUNT: bodies.length })}
          aria-valuemin={0}
          aria-valuemax={bodies.length}
          aria-valuenow={filled}
          style={styles.steps}
        >
          {bodies.map((_, at) => (
            <View
              // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place, and the service may name a body twice
              key={at}
              style={[styles.step, { backgroundColor: at < filled ? primaryColor : dividerColor }]}
            />
          ))}
        </View>
        <AnimatedHeaderContainer headers={headers} step={place.header} headersOrder={headersOrder} />
        <View key={place.body} style={{ flexGrow: 1 }}>
          {name && drawn[name]()}
        </View>
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  steps: { flexDirection: 'row', gap: space.xs, width: 160, marginTop: space.xl, alignSelf: 'center' },
  step: { flex: 1, height: 4, borderRadius: corners.round },
});
