/*
 * Makes icon components out of line drawings and draws whichever kind of picture a control is
 * given. `icon` wraps a drawing in a box and settles its size, tint, stroke and direction, so the
 * exported icons differ only in their drawing and options. The app's own drawings take the same
 * way through `createLucideIcon`. `TintedPicture` is the way in for controls: it tells components,
 * elements and images apart and tints each in its own manner. Icons and discs multiply their size
 * by `useIconScale`, so they keep their proportions when the user's font changes.
 */
import {
  AlarmClockCheck as AlarmClockCheckDrawing,
  AlarmClock as AlarmClockDrawing,
  Archive as ArchiveDrawing,
  ArrowDown as ArrowDownDrawing,
  ArrowLeft as ArrowLeftDrawing,
  ArrowRight as ArrowRightDrawing,
  ArrowUpDown as ArrowUpDownDrawing,
  ArrowUp as ArrowUpDrawing,
  Bell as BellDrawing,
  Bold as BoldDrawing,
  Box as BoxDrawing,
  Briefcase as BriefcaseDrawing,
  Building2 as Building2Drawing,
  Calendar as CalendarDrawing,
  Camera as CameraDrawing,
  ChartNoAxesGantt as ChartNoAxesGanttDrawing,
  Check as CheckDrawing,
  ChevronDown as ChevronDownDrawing,
  ChevronLeft as ChevronLeftDrawing,
  ChevronRight as ChevronRightDrawing,
  ChevronUp as ChevronUpDrawing,
  CircleArrowRight as CircleArrowRightDrawing,
  CircleCheck as CircleCheckDrawing,
  CircleMinus as CircleMinusDrawing,
  CirclePlus as CirclePlusDrawing,
  CircleQuestionMark as CircleQuestionMarkDrawing,
  CircleX as CircleXDrawing,
  Clock as ClockDrawing,
  Copy as CopyDrawing,
  CopyPlus as CopyPlusDrawing,
  createLucideIcon,
  Download as DownloadDrawing,
  Ellipsis as EllipsisDrawing,
  Equal as EqualDrawing,
  ExternalLink as ExternalLinkDrawing,
  Eye as EyeDrawing,
  File as FileDrawing,
  FilePlus as FilePlusDrawing,
  Files as FilesDrawing,
  FileText as FileTextDrawing,
  Flag as FlagDrawing,
  FolderInput as FolderInputDrawing,
  Globe as GlobeDrawing,
  GraduationCap as GraduationCapDrawing,
  History as HistoryDrawing,
  Hourglass as HourglassDrawing,
  House as HouseDrawing,
  Image as ImageDrawing,
  Images as ImagesDrawing,
  Info as InfoDrawing,
  Italic as ItalicDrawing,
  Layers as LayersDrawing,
  LayersMinus as LayersMinusDrawing,
  LayersPlus as LayersPlusDrawing,
  LayoutGrid as LayoutGridDrawing,
  LayoutList as LayoutListDrawing,
  LayoutTemplate as LayoutTemplateDrawing,
  Lightbulb as LightbulbDrawing,
  Link as LinkDrawing,
  ListChecks as ListChecksDrawing,
  List as ListDrawing,
  ListFilter as ListFilterDrawing,
  ListOrdered as ListOrderedDrawing,
  ListTodo as ListTodoDrawing,
  Lock as LockDrawing,
  LogOut as LogOutDrawing,
  Mail as MailDrawing,
  MapPin as MapPinDrawing,
  Maximize2 as Maximize2Drawing,
  Menu as MenuDrawing,
  MessagesSquare as MessagesSquareDrawing,
  Mic as MicDrawing,
  Microscope as MicroscopeDrawing,
  Minimize2 as Minimize2Drawing,
  Minus as MinusDrawing,
  Monitor as MonitorDrawing,
  Moon as MoonDrawing,
  NotebookPen as NotebookPenDrawing,
  NotebookText as NotebookTextDrawing,
  Paperclip as PaperclipDrawing,
  Pause as PauseDrawing,
  Pencil as PencilDrawing,
  PenTool as PenToolDrawing,
  Pin as PinDrawing,
  PinOff as PinOffDrawing,
  Play as PlayDrawing,
  Plus as PlusDrawing,
  Printer as PrinterDrawing,
  Redo2 as Redo2Drawing,
  RefreshCw as RefreshCwDrawing,
  RotateCcw as RotateCcwDrawing,
  ScanLine as ScanLineDrawing,
  Scissors as ScissorsDrawing,
  Search as SearchDrawing,
  Send as SendDrawing,
  Settings as SettingsDrawing,
  Share2 as Share2Drawing,
  SlidersHorizontal as SlidersHorizontalDrawing,
  Smartphone as SmartphoneDrawing,
  SquareCheck as SquareCheckDrawing,
  Square as SquareDrawing,
  SquarePen as SquarePenDrawing,
  Star as StarDrawing,
  StarPlus as StarPlusDrawing,
  Sun as SunDrawing,
  Table as TableDrawing,
  Tag as TagDrawing,
  Trash2 as Trash2Drawing,
  TriangleAlert as TriangleAlertDrawing,
  Underline as UnderlineDrawing,
  Undo2 as Undo2Drawing,
  UserRound as UserRoundDrawing,
  UsersRound as UsersRoundDrawing,
  WifiOff as WifiOffDrawing,
  X as XDrawing,
} from 'lucide-react-native';
import {
  type ComponentType,
  cloneElement,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
} from 'react';
import {
  I18nManager,
  Image,
  type ImageSourcePropType,
  type ImageStyle,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native';
import { useIconScale } from './environment';

/**
 * `color` goes before `fill`, and both before the colour from the context.
 */
export interface IconProps {
  /**
   * The size before scaling; 24 if left out.
   */
  size?: number;
  /** The tint. Controls that tint a drawing give it as `fill`. */
  color?: string;
  fill?: string;
  style?: StyleProp<ViewStyle>;
  /**
   * With a label the icon is announced as an image. Without one it is hidden from screen readers,
   * so a button that holds just an icon needs a label of its own.
   */
  accessibilityLabel?: string;
}
export type IconComponent = ComponentType<IconProps>;

/** The default colour of icons; the theme's provider sets it. */
export const IconTintContext = createContext('#595959');

/**
 * One stroke width everywhere: whatever the size, a line is as thick as its neighbour's. Only the smallest icons have
 * thinner ones, for their lines would run together.
 */
const strokeWidthOf = (size: number) => (size < 14 ? 1.1 : 1.75);
interface IconLook {
  /** A filled icon shows that something is set. */
  isFilled?: boolean;
  /** Points along the line, or shows how one is set: turned around where texts run from right to left. */
  isAlongLine?: boolean;
}
/**
 * Call it once per drawing, at the top level of a module. Each call makes a new component type, so
 * calling it while rendering would mount the icon anew each time.
 */
export const icon = (Drawing: typeof XDrawing, { isFilled, isAlongLine }: IconLook = {}): IconComponent =>
  function Icon({ size: usualSize = 24, color, fill, style, accessibilityLabel }) {
    const usual = useContext(IconTintContext);
    // The usual size is kept beside the scaled one, because the stroke is chosen by the usual one.
    const size = usualSize * useIconScale();
    const tint = color ?? fill ?? usual;
    // The stroke grows with the icon: at a scale of 1.5, an icon of 24 is drawn at 36 with a line
    // of 1.75 × 1.5 = 2.625. One of 12 is drawn at 18 but keeps its thin base, 1.1 × 1.5 = 1.65.
    // `absoluteStrokeWidth` is needed so that the library doesn't scale the width a second time.
    return (
      <View
        style={[{ width: size, height: size }, isAlongLine && I18nManager.isRTL && turned, style]}
        role={accessibilityLabel ? 'img' : undefined}
        accessibilityLabel={accessibilityLabel}
        aria-hidden={!accessibilityLabel}
      >
        <Drawing
          {...{
            size,
            color: tint,
            ...(isFilled && { fill: tint }),
            strokeWidth: strokeWidthOf(usualSize) * (size / usualSize),
            absoluteStrokeWidth: true,
          }}
        />
      </View>
    );
  };

interface DiscProps {
  size: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}
/** The ground of an icon, round unless the style says otherwise. Both grow alike. */
export function Disc({ size, style, children }: DiscProps) {
  // The radius is half of the scaled side, so the disc stays round at any scale; `style` comes
  // last and may set another one.
  const side = size * useIconScale();
  return (
    <View
      style={[
        { width: side, height: side, borderRadius: side / 2 },
        { alignItems: 'center', justifyContent: 'center' },
        style,
      ]}
    >
      {children}
    </View>
  );
}

/**
 * Mirrors left and right. It can stand below `icon`, because it is read only when an icon renders,
 * after the module has loaded.
 */
const turned: ViewStyle = { transform: [{ scaleX: -1 }] };
/**
 * Give this to a drawing whose left and right have a meaning in the direction of reading. Leave it
 * out for symmetric drawings and for those with digits, which would be mirrored.
 */
const alongLine = { isAlongLine: true };

/**
 * Back points to the start of the line, which is the right side where texts run from right to
 * left.
 */
export const BackIcon = icon(ArrowLeftDrawing, alongLine);
export const CloseIcon = icon(XDrawing);
export const CheckIcon = icon(CheckDrawing);
export const OverflowIcon = icon(EllipsisDrawing);
export const ShareIcon = icon(Share2Drawing);
export const SearchIcon = icon(SearchDrawing);
/**
 * The four arrow icons named by direction are chevrons. `AscendingIcon`, `DescendingIcon`,
 * `BackIcon` and `GoIcon` have arrows with a shaft.
 */
export const ArrowDownIcon = icon(ChevronDownDrawing);
export const ArrowUpIcon = icon(ChevronUpDrawing);
/**
 * Right means onwards here, not a fixed side: it points left in a right-to-left layout. The same
 * goes for its counterpart below.
 */
export const ArrowRightIcon = icon(ChevronRightDrawing, alongLine);
export const ArrowLeftIcon = icon(ChevronLeftDrawing, alongLine);
export const MenuIcon = icon(MenuDrawing);
export const PlusIcon = icon(PlusDrawing);
export const MinusIcon = icon(MinusDrawing);
/**
 * Showing and hiding are drawn as a plus and a minus in a circle; the eye is a separate icon.
 */
export const ShowIcon = icon(CirclePlusDrawing);
export const HideIcon = icon(CircleMinusDrawing);
export const NoteIcon = icon(FileTextDrawing);
export const BlankNoteIcon = icon(FileDrawing);
export const IdeaIcon = icon(LightbulbDrawing);
export const AddNoteIcon = icon(FilePlusDrawing);
export const SeveralNotesIcon = icon(FilesDrawing);
export const NotebookIcon = icon(NotebookTextDrawing);
export const StackIcon = icon(LayersDrawing);
export const AddToStackIcon = icon(LayersPlusDrawing);
export const RemoveFromStackIcon = icon(LayersMinusDrawing);
export const SpaceIcon = icon(BoxDrawing);
export const TagIcon = icon(TagDrawing);
/**
 * A shortcut is a star throughout: this one marks it, and the next one, with a plus, stands for
 * adding it.
 */
export const ShortcutIcon = icon(StarDrawing);
export const AddShortcutIcon = icon(StarPlusDrawing);
export const PinIcon = icon(PinDrawing);
export const UnpinIcon = icon(PinOffDrawing);
export const TrashIcon = icon(Trash2Drawing);
export const SettingsIcon = icon(SettingsDrawing);
export const PersonIcon = icon(UserRoundDrawing);
export const PeopleIcon = icon(UsersRoundDrawing);
export const BusinessIcon = icon(Building2Drawing);
export const ReminderIcon = icon(AlarmClockDrawing);
export const ReminderSetIcon = icon(AlarmClockCheckDrawing);
export const BellIcon = icon(BellDrawing);
export const CalendarIcon = icon(CalendarDrawing);
export const ClockIcon = icon(ClockDrawing);
export const HistoryIcon = icon(HistoryDrawing);
export const DoneIcon = icon(CircleCheckDrawing);
/**
 * Has the same drawing as `DoneIcon` but is a component of its own, so either can get another
 * drawing without the other.
 */
export const TaskIcon = icon(CircleCheckDrawing);
export const CheckboxIcon = icon(SquareCheckDrawing);
/**
 * The same square as in `CheckboxIcon` without the tick, so that swapping the two doesn't move the
 * outline.
 */
export const EmptyCheckboxIcon = icon(SquareDrawing);
/**
 * Turned because the boxes stand before the lines of text, at the side where reading starts.
 */
export const TasksIcon = icon(ListTodoDrawing, alongLine);
export const HomeIcon = icon(HouseDrawing);
export const EditIcon = icon(PencilDrawing);
export const NewNoteIcon = icon(SquarePenDrawing);
export const CameraIcon = icon(CameraDrawing);
export const ScanIcon = icon(ScanLineDrawing);
export const MicrophoneIcon = icon(MicDrawing);
export const AttachmentIcon = icon(PaperclipDrawing);
/**
 * The drawing is imported under a longer name, since `Image` in this module is React Native's
 * component.
 */
export const ImageIcon = icon(ImageDrawing);
export const SketchIcon = icon(PenToolDrawing);
export const TemplateIcon = icon(LayoutTemplateDrawing);
export const TableIcon = icon(TableDrawing);
export const OfflineIcon = icon(WifiOffDrawing);
export const SyncIcon = icon(RefreshCwDrawing);
export const WarningIcon = icon(TriangleAlertDrawing);
export const FailedIcon = icon(CircleXDrawing);
export const LinkIcon = icon(LinkDrawing);
/**
 * The arrow leaves the box towards the end of the line, so it is turned with the text.
 */
export const ExternalLinkIcon = icon(ExternalLinkDrawing, alongLine);
export const CopyIcon = icon(CopyDrawing);
export const DownloadIcon = icon(DownloadDrawing);
export const PrintIcon = icon(PrinterDrawing);
export const MailIcon = icon(MailDrawing);
export const SendIcon = icon(SendDrawing, alongLine);
export const ChatIcon = icon(MessagesSquareDrawing);
export const GlobeIcon = icon(GlobeDrawing);
export const PlaceIcon = icon(MapPinDrawing);
export const InfoIcon = icon(InfoDrawing);
/**
 * Turned as well, as the question mark of Arabic is.
 */
export const HelpIcon = icon(CircleQuestionMarkDrawing, alongLine);
export const LockIcon = icon(LockDrawing);
export const EyeIcon = icon(EyeDrawing);
export const SignOutIcon = icon(LogOutDrawing, alongLine);
export const MoveIcon = icon(FolderInputDrawing, alongLine);
export const DuplicateIcon = icon(CopyPlusDrawing);
export const FilterIcon = icon(ListFilterDrawing);
export const SortIcon = icon(ArrowUpDownDrawing);
/**
 * Up and down mean the same in both directions of reading, so the icons for sorting aren't turned.
 */
export const AscendingIcon = icon(ArrowUpDrawing);
export const DescendingIcon = icon(ArrowDownDrawing);
export const OptionsIcon = icon(SlidersHorizontalDrawing);
export const DragHandleIcon = icon(EqualDrawing);
/**
 * Undo bends back towards the start of the line and redo towards its end, so the pair is turned
 * together.
 */
export const UndoIcon = icon(Undo2Drawing, alongLine);
export const RedoIcon = icon(Redo2Drawing, alongLine);
/**
 * Unlike undo, this circling arrow keeps its direction in right-to-left layouts.
 */
export const RestoreIcon = icon(RotateCcwDrawing);
/**
 * Not turned: by convention, playback runs to the right whatever the direction of the text.
 */
export const PlayIcon = icon(PlayDrawing);
export const PauseIcon = icon(PauseDrawing);
export const PhoneIcon = icon(SmartphoneDrawing);
export const DesktopIcon = icon(MonitorDrawing);
export const GridIcon = icon(LayoutGridDrawing);
export const ListIcon = icon(ListDrawing, alongLine);
export const TimelineIcon = icon(ChartNoAxesGanttDrawing, alongLine);
export const RowsIcon = icon(LayoutListDrawing, alongLine);
export const FlagIcon = icon(FlagDrawing);
/**
 * The same flag as `FlagIcon`, filled with the tint, so that setting it changes the inside and not
 * the outline.
 */
export const FlagSetIcon = icon(FlagDrawing, { isFilled: true });
export const SunIcon = icon(SunDrawing);
export const MoonIcon = icon(MoonDrawing);
export const GalleryIcon = icon(ImagesDrawing);
export const ExpandIcon = icon(Maximize2Drawing);
export const CollapseIcon = icon(Minimize2Drawing);
export const BoldIcon = icon(BoldDrawing);
export const ItalicIcon = icon(ItalicDrawing);
export const UnderlineIcon = icon(UnderlineDrawing);
export const ChecklistIcon = icon(ListChecksDrawing, alongLine);
/**
 * Not turned, unlike the other lists: its digits would come out mirrored.
 */
export const NumberedListIcon = icon(ListOrderedDrawing);
export const ArchiveIcon = icon(ArchiveDrawing);
export const WorkIcon = icon(BriefcaseDrawing);
export const SchoolIcon = icon(GraduationCapDrawing);
export const HourglassIcon = icon(HourglassDrawing);
export const ResearchIcon = icon(MicroscopeDrawing);
export const ClassNotesIcon = icon(NotebookPenDrawing);
export const GoIcon = icon(ArrowRightDrawing, alongLine);
export const ClipperIcon = icon(ScissorsDrawing);
export const CircleArrowRightIcon = icon(CircleArrowRightDrawing, alongLine);

/** Leaves the room of an icon free, where other rows have one. */
export const BlankIcon = icon(createLucideIcon('blank', []));

/** The layouts of a list: each shows where titles and pictures stand. */
export const SmallRowsIcon = icon(
  createLucideIcon('small-rows', [
    ['path', { d: 'M4 6h10M4 12h10M4 18h10', key: 'lines' }],
    ['path', { d: 'M18 5h2v2h-2zM18 11h2v2h-2zM18 17h2v2h-2z', key: 'pictures' }],
  ]),
  alongLine,
);
/**
 * Two lines of text stand beside each picture, in a field of 24 by 24: the first picture reaches
 * from 4 to 9.5 with lines at 5 and 9, the second from 14 to 19.5 with lines at 15 and 19. The
 * pictures are at the end of the row, so the drawing is turned with the text.
 */
export const LargeRowsIcon = icon(
  createLucideIcon('large-rows', [
    ['path', { d: 'M3.5 5h8M3.5 9h5M3.5 15h8M3.5 19h5', key: 'lines' }],
    ['rect', { x: '15', y: '4', width: '5.5', height: '5.5', rx: '1', key: 'first' }],
    ['rect', { x: '15', y: '14', width: '5.5', height: '5.5', rx: '1', key: 'second' }],
  ]),
  alongLine,
);
/**
 * Two cards of equal size, each divided at 11.5. Mirrored they would look the same, so the option
 * is left out.
 */
export const CardsIcon = icon(
  createLucideIcon('cards', [
    ['rect', { x: '3.5', y: '3.5', width: '7.5', height: '17', rx: '1.5', key: 'first' }],
    ['rect', { x: '13.5', y: '3.5', width: '7.5', height: '17', rx: '1.5', key: 'second' }],
    ['path', { d: 'M3.5 11.5H11M13.5 11.5H21', key: 'pictures' }],
  ]),
);

/** What a control accepts as its picture: an icon, a drawn element, or an image of the app. */
export type PictureLike = IconComponent | ReactElement<{ fill?: string }> | ImageSourcePropType;

/**
 * Works because `icon` returns plain functions. A component wrapped in `memo` or `forwardRef` is
 * an object and would be taken for an image further down.
 */
const isComponent = (picture: PictureLike): picture is IconComponent => typeof picture === 'function';

interface TintedPictureProps {
  picture: PictureLike;
  /**
   * Without it, an icon falls back to the colour of `IconTintContext`, and an image keeps its own
   * colours.
   */
  tint?: string;
  size?: number;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

/** Draws any kind of picture in one colour; without a tint, a drawn element keeps its own colours. */
export function TintedPicture({ picture, tint, size = 24, style, accessibilityLabel }: TintedPictureProps) {
  if (isComponent(picture)) {
    // JSX takes only a capitalised name for a component; a lowercase one would be read as a
    // built-in element.
    const Icon = picture;
    return <Icon size={size} color={tint} style={style} accessibilityLabel={accessibilityLabel} />;
  }
  // An element is tinted by a copy with another `fill`, so it has to accept that property. An icon
  // element that has its own `color` keeps it, since `color` goes first there. The box has a
  // minimum size only, so a larger drawing isn't squeezed.
  if (isValidElement<{ fill?: string }>(picture))
    return (
      <View
        style={[{ minWidth: size, minHeight: size, alignItems: 'center', justifyContent: 'center' }, style]}
      >
        {tint ? cloneElement(picture, { fill: tint }) : picture}
      </View>
    );
  // What is neither a component nor an element is taken for an image source. Its size is used as
  // given, without the icon scale. The tint recolours the opaque parts of the image, so it suits
  // pictures of one colour on a transparent ground.
  return (
    <Image
      source={picture as ImageSourcePropType}
      resizeMode="contain"
      accessibilityLabel={accessibilityLabel}
      style={[
        { width: size, height: size },
        tint ? { tintColor: tint } : null,
        style as StyleProp<ImageStyle>,
      ]}
    />
  );
}
