import { type ComponentType, useContext } from 'react';
import { createLogger } from '../../../core/logger';
import { useNavigator } from '../../app/navigation/controller';
import { useShowAddReminder, useShowNewNoteEditor, useShowNoteEditor } from '../../app/shell/accessors';
import { OverlayScreenContext } from '../../app/shell/later';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { forceCloseFlow, next } from '../../base/onboardingFlow';
import {
  ModalPresenterContext,
  OrbletContext,
  type OrbletLocation,
  TooltipContext,
  type TooltipLocation,
  type TooltipOptions,
  useLatest,
} from '../../kit';

import {
  initialState,
  type OnboardingAction,
  OnboardingActionTypes,
  PersonalizationOnboardingContext,
} from '../firstRun/personalization';

const logger = createLogger('tours');

/** What hasn't appeared by then never will, and the tour ends. */
const LONGEST_WAIT_MS = 3000;
/** A slow phone takes long to open the first note. Nothing is dimmed or locked meanwhile. */
const LONGEST_OPENING_MS = 10_000;
const LOOKED_AFTER_MS = 500;

/** What tours use of the screens around them. */
export function useTourServices() {
  return useLatest({
    navigator: useNavigator(),
    showNewNoteEditor: useShowNewNoteEditor(),
    showNoteEditor: useShowNoteEditor(),
    showAddReminder: useShowAddReminder(),
    editorOpenSubject: useContext(MainStackContext).editorOpenSubject,
    tooltips: useContext(TooltipContext),
    orblets: useContext(OrbletContext),
    overlay: useContext(OverlayScreenContext),
    personalization: useContext(PersonalizationOnboardingContext),
    presentModal: useContext(ModalPresenterContext).presentComponentAsModal,
  });
}
type Services = ReturnType<typeof useTourServices>;
type NewNoteOptions = Parameters<Services['current']['showNewNoteEditor']>[0];
type NoteOptions = Parameters<Services['current']['showNoteEditor']>[1];

/**
 * Everything that the steps of a tour may do. What they have shown or begun is removed when the tour ends, so that no tour
 * leaves the app dimmed, locked or waiting. A control that a tour points at needs a `TooltipAnchor` or `OrbletAnchor`.
 */
export class Tour {
  private readonly id: string;
  private readonly services: Services;
  private isOver = false;
  private readonly endings = new Set<() => void>();
  /** What the current step points with. */
  private tooltips: TooltipLocation[] = [];
  private orblet: OrbletLocation | undefined;
  private unseenSince: number | undefined;

  constructor(id: string, services: Services) {
    this.id = id;
    this.services = services;
    const timer = setInterval(() => this.lookAfter(), LOOKED_AFTER_MS);
    this.endings.add(() => clearInterval(timer));
  }

  get navigator() {
    return this.services.current.navigator;
  }
  /** What the person has told about themselves, and what is dimmed. */
  get personalization() {
    return this.services.current.personalization;
  }
  readonly next = (value?: unknown): void => {
    if (!this.isOver) next(value);
  };
  readonly close = (): void => {
    if (!this.isOver) forceCloseFlow();
  };

  after(ms: number, action: () => void): () => void {
    if (this.isOver) return () => {};
    const timer = setTimeout(() => {
      this.endings.delete(cancel);
      action();
    }, ms);
    const cancel = () => {
      clearTimeout(timer);
      this.endings.delete(cancel);
    };
    this.endings.add(cancel);
    return cancel;
  }
  /** Ends the tour unless the returned function is called in time. */
  wait(what: string, ms = LONGEST_WAIT_MS): () => void {
    return this.after(ms, () => this.giveUp(what));
  }
  private giveUp(what: string): void {
    logger.warn(`The tour ${this.id} has waited in vain for ${what}`);
    this.close();
  }
  /** Runs once when the tour ends, or at once if it has ended already. */
  atEnd(action: () => void): void {
    if (this.isOver) action();
    else this.endings.add(action);
  }

  async newNote(options?: NewNoteOptions): Promise<void> {
    if (this.isOver) return;
    try {
      await this.services.current.showNewNoteEditor(options);
    } catch (error) {
      logger.error(`Error creating new note in ${this.id} flow`, error);
    }
  }
  openNote(id: string, options?: NoteOptions): void {
    if (!this.isOver) void this.services.current.showNoteEditor(id, options);
  }
  addReminder(): void {
    if (!this.isOver) this.services.current.showAddReminder();
  }
  /** Acts once the next note is open and can be written in. */
  onEditorOpen(action: () => void): void {
    if (this.isOver) return;
    const arrived = this.wait('an open note', LONGEST_OPENING_MS);
    const subscription = this.services.current.editorOpenSubject.subscribe(() => {
      subscription.unsubscribe();
      arrived();
      action();
    });
    this.endings.add(() => subscription.unsubscribe());
  }

  showTooltip<P extends object>(
    location: TooltipLocation,
    Body: ComponentType<P>,
    options?: TooltipOptions,
  ): void {
    if (this.isOver) return;
    const cancel = this.services.current.tooltips.showTooltip(location, Body, options);
    this.tooltips.push(location);
    this.endings.add(() => {
      cancel();
      this.hideTooltip(location);
    });
  }
  readonly hideTooltip = (location: TooltipLocation): void => {
    if (this.services.current.tooltips.activeTooltips.has(location))
      this.services.current.tooltips.hideTooltip(location);
  };
  readonly hideAllTooltips = (): void => this.services.current.tooltips.hideAllTooltips();

  showOrblet(location: OrbletLocation): void {
    if (this.isOver) return;
    this.services.current.orblets.showOrblet(location);
    this.orblet = location;
    this.endings.add(this.hideOrblet);
  }
  readonly hideOrblet = (): void => {
    if (this.services.current.orblets.activeOrblet) this.services.current.orblets.hideActiveOrblet();
  };

  setOverlayScreen<P extends object>(Component: ComponentType<P>, props?: Record<string, unknown>): void {
    if (this.isOver) return;
    this.services.current.overlay.setOverlayScreen(Component, props);
    this.endings.add(this.hideOverlayScreen);
  }
  readonly hideOverlayScreen = (): void => this.services.current.overlay.hideOverlayScreen();

  /** Dims a part of the screen, or lights it up again. */
  dispatch(action: OnboardingAction): void {
    if (this.isOver) return;
    this.personalization.dispatch(action);
    this.endings.add(this.undim);
  }
  private readonly undim = (): void => {
    const { dispatch } = this.personalization;
    const { ToggleInsertOverlay, TogglePanelOverlay, SetWindowOverlay } = OnboardingActionTypes;
    dispatch({ type: ToggleInsertOverlay, data: initialState.showInsertOverlay });
    dispatch({ type: TogglePanelOverlay, data: initialState.showPanelOverlay });
    dispatch({ type: SetWindowOverlay, data: initialState.windowOverlay });
  };

  /** The component gets `dismissModal`. It has to call `next` itself, and to close on a step back. */
  presentModal<P extends object>(Component: ComponentType<P>, props?: Record<string, unknown>): void {
    if (!this.isOver) this.services.current.presentModal(Component, props);
  }

  /** Forgets what the previous step has pointed with. */
  beginStep(): void {
    this.tooltips = [];
    this.orblet = undefined;
    this.unseenSince = undefined;
  }
  /** Ends the tour if what the step points at stays out of sight, since nobody could press it to go on. */
  private lookAfter(): void {
    if (this.tooltips.length === 0 && !this.orblet) return;
    const { tooltips, orblets } = this.services.current;
    const isSeen =
      this.tooltips.some((location) => tooltips.activeTooltips.get(location)?.anchorProps) ||
      (this.orblet && orblets.activeOrblet === this.orblet && orblets.orbletAnchors.has(this.orblet));
    if (isSeen) this.unseenSince = undefined;
    else if (this.unseenSince === undefined) this.unseenSince = Date.now();
    else if (Date.now() - this.unseenSince >= LONGEST_WAIT_MS) this.giveUp('what it points at');
  }

  end(): void {
    if (this.isOver) return;
    this.isOver = true;
    for (const ending of [...this.endings].reverse()) ending();
    this.endings.clear();
  }
}
