/*
 * Keeps each themed value as a pair, light first and dark second, and splits the nested table of
 * pairs into two plain objects of the same shape. The colours that recur are named first, and the
 * table refers to them by what they are for, so a change to one of them reaches each entry that
 * uses it. `half` walks the table and takes one side of each pair, while `Resolved` makes the same
 * walk in types. The pairs are built once, when the module loads; pictures are stored there as
 * functions and drawn later.
 */
import { Colors } from './colors';
import { hints } from './hints';
import { type Picture, picture } from './pictures';
import { goal, sign, token } from './signs';

/**
 * The order is a rule: `half` reads position 0 for light and 1 for dark. In the table an array
 * means a pair, so a value that is itself a list has to sit inside one: on([1, 2], [3, 4]) gives
 * [1, 2] in light, as the walk stops at the pair.
 */
type Pair<T> = readonly [light: T, dark: T];
/**
 * With `<string>` the theme's value is typed as a plain string, whatever narrower type the entry
 * in `Colors` has. Without a type, two literals widen to string as well, which is why
 * `statusBarStyle` names its two words: a screen can then pass the value on where just those words
 * are accepted.
 */
const on = <T>(light: T, dark: T): Pair<T> => [light, dark];
/**
 * For what stands on a ground that doesn't change with the theme, and for plain numbers such as
 * opacities. An entry still has to be a pair when its halves are equal. Both halves hold the very
 * same value, so each token is one function shared by the two themes.
 */
const both = <T>(value: T): Pair<T> => [value, value];
/**
 * Makes two functions and draws nothing yet. Each call makes new ones: `emptyTagsSrc` and
 * `emptyTagsWidgetSrc` look alike but are different functions. Where they are used as elements,
 * React takes them for different components and mounts afresh when one replaces the other, as it
 * also does when the theme changes.
 */
const pic = (kind: Picture) => on(picture(kind, false), picture(kind, true));
/**
 * The names come from the parameter of `sign`, so they follow its list of icons. Two entries may
 * share a name: `projectPlan` and `planning` both use 'plan'.
 */
const signOf = (name: Parameters<typeof sign>[0]) => on(sign(name, false), sign(name, true));
/**
 * Like `signOf`, for the drawn goals. A misspelt name fails to compile instead of leaving an empty
 * disc.
 */
const goalOf = (name: Parameters<typeof goal>[0]) => on(goal(name, false), goal(name, true));

/**
 * `hints` is called once for each half while the module loads, and the table's entries come out of
 * these two results. Whatever `hints` does at once is therefore paid for when the theme is first
 * imported; costly work has to wait until a film is asked for.
 */
const films = {
  light: hints('light'),
  dark: hints('dark'),
};
/**
 * Not the `film` of lottie.ts, which builds a document. This one looks up a finished entry by name
 * in both halves: film('search') is the pair of `films.light.search` and `films.dark.search`. The
 * entry is stored as it stands.
 */
const film = (name: keyof typeof films.light) => on(films.light[name], films.dark[name]);

/**
 * The plain ground of screens, bars and lists. `text`, `subtitle`, `primary` and `selection` are
 * all put on it, so a new value has to be tried with each of them. `fadeColor` uses it as well, to
 * match the ground of the time picker.
 */
const surface = on<string>(Colors.White, Colors.Gray10);
/**
 * Cards and toolbars. In light it is the same white as `surface`, so in the list of notes only the
 * border tells a card from its ground; in dark the card has a grey of its own. Keep
 * `cardBorderColor` visible for that reason.
 */
const raised = on<string>(Colors.White, Colors.Gray15);
/** Sheets and dialogs are lighter than the dimmed screen below them. */
const panel = on<string>(Colors.White, '#2B2B2B');
/**
 * For grounds that turn with the theme. Where the ground stays the same, this would be lost in one
 * of the two: the badge is pale in both and takes Gray30 for both, and the camera is black in both
 * and takes `white`.
 */
const text = on<string>(Colors.Gray15, Colors.Gray95);
/**
 * Besides second lines it serves for counts, placeholders and quieter icons. It is meant for
 * untinted grounds; on a chosen row or a message use `subtitleOnTint`, which differs from it in
 * the light half alone.
 */
const subtitle = on<string>(Colors.Gray45, Colors.Gray65);
/** The same where the ground may be tinted: that of a chosen row or of a message. */
const subtitleOnTint = on<string>('#6B6B6B', Colors.Gray65);
/**
 * Also the border of cards and of the formatting bar. Several fills spell out the same two colours
 * themselves, among them the disabled button and the ground of a placeholder, so they don't follow
 * when this one changes. Borders that must show more, such as that of a button, take Gray80 and
 * '#595959' instead.
 */
const divider = on<string>(Colors.Gray90, '#404040');
/**
 * The ground of a row while it is held, and of a secondary button while pressed. In light it
 * equals `bandColor`; in dark the two must stay apart, or a held row would run into the band next
 * to it. The tags in the list of notes are translucent so that they still show on this colour.
 */
const highlight = on<string>(Colors.Gray95, Colors.Gray20);
/**
 * Some words use it too, such as those on tags and on the cancel button of a dialog, so it has to
 * satisfy the rule for text and not just look right on icons. '#595959' on '#FFFFFF' comes to
 * about 7 to 1, which leaves room for the tinted ground of a tag.
 */
const iconTint = on('#595959', Colors.Gray80);
/**
 * '#757575' on '#FFFFFF' comes to about 4.6 to 1, so it can hardly be any paler and still keep to
 * 4.5. On a grey ground it would fall short: the disabled button therefore has a pair of its own,
 * '#636363' and '#B3B3B3'.
 */
const disabled = on('#757575', '#949494');
/**
 * Green as the colour of words, icons and lines on the theme's own grounds, hence the lighter one
 * in dark. For a filled button with white words on it use `green`, which stays the same: the
 * lighter green would bring the white too close to its ground.
 */
const primary = on<string>(Colors.QuilldexGreen, Colors.QuilldexGreenLight);
/**
 * Blue marks what is chosen, and also links, unread dots and the marks in menus. On a pill it
 * stands on `selectionGround`, so the two have to be changed together: dark on pale in light,
 * light on deep in dark.
 */
const selection = on<string>(Colors.OceanBoatBlueDark, Colors.OceanBoatBlueLight);
/**
 * Lies below chosen rows, pills, banners and notices. Three kinds of words are put on it: `text`,
 * `selection` and, in the list of notes, `subtitleOnTint`. Check all three before changing either
 * half.
 */
const selectionGround = on<string>(Colors.OceanBoatBlueLightest, Colors.OceanBoatBlueDarker);
/**
 * For errors and for actions that delete, and for the line at the current time in the calendar.
 * The camera, black in both themes, writes out the dark half '#F2777B' for both, so a change here
 * has to be made there as well.
 */
const destructive = on<string>(Colors.TomatoDark, '#F2777B');
/**
 * The ground of search fields and of the message box. Its values equal those of `highlight`, but
 * the two are separate, so that a field can change without the held rows. The search field's
 * placeholder has a pair of its own, darker in light and lighter in dark than `subtitle`, because
 * this ground is not white.
 */
const field = on<string>(Colors.Gray95, Colors.Gray20);
/**
 * Lies below cards coloured `raised`, so it has to differ from that in both themes. In dark it is
 * written out as '#121212' instead of taken from `surface`, on which other screens lay the same
 * cards.
 */
const activityGround = on<string>(Colors.Gray97, '#121212');
/**
 * One tone for both themes, used by the shortcut mark in lists and in the large header. It has to
 * show on white as well as on the dark ground, so neither a very pale nor a very deep yellow will
 * do.
 */
const star = both('#D99A1C');
/**
 * Means white in both themes and is meant for what lies on a coloured or dark ground: words on
 * green buttons, on the camera, on the tooltip. Don't take it for a ground that should turn dark;
 * that is `surface` or `raised`.
 */
const white = both<string>(Colors.White);
/**
 * The fill of main buttons. The words and icons on it are `white` in both themes, so it mustn't
 * become lighter in dark the way `primary` does.
 */
const green = both<string>(Colors.QuilldexGreen);
/**
 * Takes the place of `green` while a main button or the new note button is pressed. It is darker
 * in both themes, so the white words on it stay readable during the press.
 */
const pressedGreen = both<string>(Colors.QuilldexGreenDark);

/**
 * Every value that depends on the theme, its light form beside its dark one. The type of a theme is made from this
 * table, so a screen can only ask for what both themes have. Every text reaches 4.5 to 1 on its ground.
 */
export const table = {
  rootBackgroundColor: surface,
  bgPrimaryColor: surface,
  modalBackgroundColor: both('rgba(0, 0, 0, 0.44)'),
  textColor: text,
  primaryColor: primary,
  /** What is chosen or pointed out, as text or icon. */
  selectionColor: selection,
  errorColor: destructive,
  /** What people should know before they go on. */
  warningColor: on('#8A5A00', '#E8B45A'),
  /** The star of what is among the shortcuts. */
  shortcutColor: star,
  iconTintColor: iconTint,
  iconTintColorLight: subtitle,
  closeButtonColor: iconTint,
  disabledColor: disabled,
  highlightColor: highlight,
  /** Between groups of rows: in the dark deeper than every ground, never that of a held row. */
  bandColor: on<string>(Colors.Gray95, '#0F0F0F'),
  spinnerColor: primary,
  progressDotColor: on<string>(Colors.Gray80, Colors.Gray40),
  statusBarStyle: on<'dark-content' | 'light-content'>('dark-content', 'light-content'),
  overlayType: both<'light' | 'dark'>('dark'),

  navbar: {
    backgroundColor: surface,
    titleColor: text,
    subtitleColor: subtitle,
    disabledButtonTextColor: disabled,
    highlightedButtonColor: selection,
    dividerColor: divider,
  },
  mainToolbar: { backgroundColor: raised, dividerColor: divider },
  splitView: { backgroundColor: surface, masterBackgroundColor: surface, dividerColor: divider },
  list: {
    backgroundColor: surface,
    titleColor: text,
    subtitleColor: subtitle,
    detailColor: subtitle,
    nestedTitleColor: subtitle,
    dividerColor: divider,
    headerDividerColor: divider,
    highlightColor: highlight,
    iconTintColor: iconTint,
    creationTitleColor: primary,
    dragAndDropShadowColor: both<string>(Colors.Black),
  },
  notelist: {
    backgroundColor: surface,
    titleColor: text,
    snippetColor: subtitleOnTint,
    dateColor: subtitleOnTint,
    selectedRowColor: selectionGround,
    cardBackgroundColor: raised,
    cardBorderColor: divider,
    // Seen on the colour of a held row as well.
    tagBackgroundColor: on('rgba(0, 0, 0, 0.05)', 'rgba(255, 255, 255, 0.11)'),
    tagSecondaryBackgroundColor: on<string>(Colors.Gray90, Colors.Gray30),
    tagTextColor: iconTint,
    searchHighlightColor: on('#FFF0B3', '#5C4A0C'),
    bannerColor: on<string>(Colors.Gray15, '#404040'),
    bannerTextColor: white,
  },
  notebookList: { titleColor: text, countColor: subtitle, sharedIconColor: iconTint, creationColor: primary },
  spaceList: { iconColor: iconTint, textColor: text, memberCountColor: subtitle, creationColor: primary },
  shortcutList: { iconTintColor: iconTint, titleColor: text },
  collectionList: {
    backgroundColor: surface,
    headerTitleColor: text,
    bizNameColor: subtitle,
    titleColor: text,
    subtitleColor: subtitle,
    iconTintColor: iconTint,
    selectedRowColor: selectionGround,
    dividerColor: divider,
  },
  /** The figure in place of a person's picture. */
  placeholder: {
    backgroundColor: on<string>(Colors.Gray90, '#404040'),
    figureColor: on('#6B6B6B', Colors.Gray80),
  },
  largeHeader: { largeHeaderIconTintColor: iconTint, largeHeaderShortcutIconTintColor: star },
  nodeLabelCreation: { dividerColor: divider, labelTextInputColor: text, placeholderText: subtitle },

  button: {
    ctaButtonBackgroundColorNormal: green,
    ctaButtonBackgroundColorPressed: pressedGreen,
    ctaButtonTextColor: white,
    ctaButtonBorderColor: on<string>(Colors.Gray80, '#595959'),
    ctaButtonSecondaryBgColorPressed: highlight,
    cancelButtonTextColor: primary,
    disabledBackgroundColor: on<string>(Colors.Gray90, '#404040'),
    disabledTextColor: on('#636363', '#B3B3B3'),
  },
  badge: {
    backgroundColor: on<string>(Colors.Gray90, Colors.Gray80),
    textColor: both<string>(Colors.Gray30),
  },
  labeledSwitch: { titleColor: text, bodyColor: subtitle },
  switch: {
    onColor: on<string>(Colors.QuilldexGreen, '#249663'),
    offColor: on('#8C8C8C', '#737373'),
    thumbColor: white,
  },
  radioButton: { dividerColor: divider, titleColor: text },
  searchInput: {
    backgroundColor: field,
    borderColor: on<string>(Colors.Gray90, Colors.Gray20),
    shadowColor: both('rgba(0, 0, 0, 0.15)'),
    magnifyingGlassColor: on<string>(Colors.Gray45, Colors.Gray65),
    placeholderTextColor: on('#6B6B6B', '#B3B3B3'),
    textColor: text,
    clearButtonColor: on<string>(Colors.Gray45, Colors.Gray65),
  },
  tab: { activeTabColorDefault: primary, inactiveBorderColor: divider, inactiveTitleColor: subtitle },
  tabView: {
    backgroundColor: surface,
    lineColor: on('rgba(0, 0, 0, 0.1)', 'rgba(255, 255, 255, 0.12)'),
    contentColor: on('rgba(0, 0, 0, 0.05)', 'rgba(255, 255, 255, 0.04)'),
    labelColor: subtitle,
  },
  dropdownPanel: {
    textColor: text,
    arrowColor: iconTint,
    openBackgroundColor: on<string>(Colors.Gray97, Colors.Gray15),
    closedBackgroundColor: surface,
    dividerColor: divider,
  },
  progressBar: { progressColor: on<string>(Colors.Gray90, '#404040'), backgroundColor: primary },
  pill: {
    backgroundColor: selectionGround,
    labelColor: selection,
    closeBtnColor: selection,
    filterBackgroundColor: selectionGround,
    filterLabelColor: selection,
    filterCloseBtnColor: selection,
    suggestedBackgroundColor: surface,
    suggestedLabelColor: iconTint,
    suggestedBorderColor: on<string>(Colors.Gray65, Colors.Gray45),
    preLabelColor: subtitle,
    invalidRecipientWrapBackgroundColor: on('#FBECEC', '#43262A'),
    invalidRecipientWrapLabelColor: on('#B3262C', '#F2A0A3'),
  },
  selectors: {
    pillBackgroundColor: selectionGround,
    pillTextColor: selection,
    titleColor: text,
    dividerColor: divider,
    backgroundColor: surface,
  },
  relativeTimePicker: { textColor: text, selectionLineColor: primary, fadeColor: surface },

  modal: {
    backgroundColor: panel,
    /** Around the card; a grey one would hide the card in the dark. */
    shadeColor: on('rgba(50, 50, 50, 0.75)', 'rgba(0, 0, 0, 0.6)'),
    titleColor: text,
    bodyTextColor: on('#595959', Colors.Gray80),
    cancelButtonTextColor: iconTint,
  },
  alert: {
    backgroundColor: panel,
    titleColor: text,
    messageColor: on('#595959', Colors.Gray80),
  },
  popup: { backgroundColor: panel, closeButtonColor: iconTint },
  toast: {
    backgroundColor: on<string>(Colors.Gray15, Colors.Gray95),
    color: on<string>(Colors.White, Colors.Gray10),
  },
  actionMenu: {
    backgroundColor: panel,
    textColor: text,
    subtitleTextColor: subtitle,
    imageTintColor: iconTint,
    disabledButtonTextColor: disabled,
    destructiveTextColor: destructive,
    selectionMarkColor: selection,
    selectedOptionTextColor: subtitle,
    rowHighlightColor: highlight,
    dividerColor: divider,
    handleColor: on<string>(Colors.Gray80, '#595959'),
    expandedBackgroundColor: on<string>(Colors.Gray97, '#232323'),
    expandedDividerColor: divider,
    expandedTextColor: text,
    expandedShadowColor: on('rgba(0, 0, 0, 0.12)', 'rgba(0, 0, 0, 0.5)'),
    lineColor: iconTint,
    borderColor: on<string>(Colors.Gray80, '#595959'),
    selectedLineColor: selection,
    buttonBackgroundColor: panel,
    buttonHighlightedBackgroundColor: selectionGround,
  },
  overlayScreen: {
    backgroundColor: surface,
  },
  loadingState: {
    shimmerColorPrimary: on<string>(Colors.Gray95, Colors.Gray20),
    shimmerColorSecondary: on<string>(Colors.Gray85, '#474747'),
    textColor: text,
  },

  noteEditor: {
    backgroundColor: surface,
    textColor: text,
    linkColor: selection,
    headerTextColor: subtitle,
    headerIconColor: iconTint,
    bannerBackgroundColor: selectionGround,
    formTextColor: text,
    formTextInputColor: text,
    formTextInputPlaceholderColor: subtitle,
    formDividerColor: on<string>(Colors.QuilldexGreen, Colors.QuilldexGreenLight),
    offlineImageTintColor: iconTint,
    panelBackgroundColor: on<string>(Colors.Gray97, Colors.Gray15),
    highlightYellowColor: on('#FFE98A', '#7A6415'),
    highlightGreenColor: on('#B5EBCB', '#1F6B43'),
    highlightBlueColor: on('#B5E1F7', '#1B5878'),
    highlightPurpleColor: on('#DCCBF7', '#57408C'),
    highlightRedColor: on('#F8C6C8', '#7D2F33'),
    highlightOrangeColor: on('#FBD6AE', '#7A4A17'),
  },
  formattingBar: {
    backgroundColor: on<string>(Colors.White, Colors.Gray15),
    borderColor: divider,
    iconColor: iconTint,
    activeIconColor: primary,
    activeBackgroundColor: on('#EAF5EF', '#1F3329'),
    disabledIconColor: on('#B3B3B3', '#595959'),
    swatchBorderColor: on<string>(Colors.Gray80, '#595959'),
    /** Behind buttons that belong together, and behind the one that is on. */
    groupBackgroundColor: on<string>(Colors.Gray95, '#383838'),
    selectedBackgroundColor: on<string>(Colors.White, '#1F3329'),
  },
  editButton: { backgroundColor: green, titleColor: white },
  viewOnlyButton: { backgroundColor: on<string>(Colors.Gray95, '#404040'), titleColor: text },
  microtemplateToolbar: {
    backgroundColor: on<string>(Colors.White, Colors.Gray15),
    buttonColor: on<string>(Colors.Gray95, Colors.Gray20),
    textColor: text,
    iconColor: iconTint,
    selectedTextColor: primary,
    selectedIconColor: primary,
  },
  microtemplatePreview: { backgroundColor: surface, textColor: text, borderColor: divider },

  newNoteButton: {
    backgroundColor: green,
    pressedColor: pressedGreen,
    titleColor: white,
    disclosureButtonColor: white,
    dividerColor: both('rgba(255, 255, 255, 0.35)'),
  },
  newNoteMenu: {
    backgroundColor: panel,
    rowHighlightColor: highlight,
    dividerColor: divider,
    textColor: text,
    iconColor: iconTint,
  },
  creationButtons: {
    backgroundColor: panel,
    greenIconColor: primary,
    purpleIconColor: on('#6A4BC4', '#A991EE'),
    plusColor: white,
    plusButtonBackground: green,
    /** While the menu is open. */
    closeButtonBackground: both('#404040'),
    crescentTaskColor: both('#4A3391'),
    defaultButton: {
      backgroundColor: panel,
      dividerColor: divider,
      greenButtonColor: green,
      purpleButtonColor: both('#6A4BC4'),
      greyButtonColor: on<string>(Colors.Gray95, '#404040'),
      buttonBorderColor: on<string>(Colors.Gray80, '#595959'),
      buttonTint: text,
      labelColor: text,
      bigButtonIconColor: white,
      baseButtonIconColor: iconTint,
    },
    pancakeButton: { overlayOpacity: on(0.85, 0.9) },
  },
  creationButtonSettings: {
    borderColor: divider,
    accentColor: on<string>(Colors.Gray97, Colors.Gray15),
    backgroundSelectedColor: on('#EAF5EF', '#1F3329'),
    borderSelectedColor: primary,
    buttonColor: on<string>(Colors.Gray95, Colors.Gray20),
    buttonSelectedColor: on('#EAF5EF', '#1F3329'),
    buttonTextColor: text,
    buttonDisabledColor: on<string>(Colors.Gray97, Colors.Gray15),
    buttonTextDisabledColor: disabled,
  },
  orbsCreationButton: {
    purpleOrbColor: both('#6A4BC4'),
    purpleOrbPressedColor: both('#553A9F'),
    iconColor: white,
  },

  authentication: {
    subTitleTextColor: subtitle,
    headerTextColor: text,
    disabledLoginButton: on<string>(Colors.Gray90, '#404040'),
    loginLabelColor: white,
    actionColor: primary,
    textPlaceholderColor: subtitle,
    textInputColor: text,
    textInputBottomLineColor: on<string>(Colors.Gray80, '#595959'),
    logoSubTitleText: subtitle,
  },
  accountSettings: {
    titleColor: text,
    detailColor: subtitle,
    dividerColor: divider,
    backgroundColor: surface,
    dangerColor: destructive,
  },
  accountItem: {
    accountHeadingTextColor: text,
    emailTextColor: subtitle,
    businessIconSrc: pic('business'),
    personalIconSrc: pic('personal'),
  },
  syncSettings: { disabledButtonColor: disabled },
  shareScreen: {
    labelColor: subtitle,
    dividerColor: divider,
    iconTintColor: iconTint,
    disabledColor: disabled,
    nameColor: text,
    emailColor: subtitle,
  },
  shareExtension: {
    buttonColor: primary,
    borderColor: divider,
    titleColor: text,
    placeHolderColor: subtitle,
    notebookNameColor: text,
    addTagTextColor: subtitle,
    tagBackroundBadge: selectionGround,
    notebookSelectionTitle: text,
    searchBarBackgroundColor: field,
    searchBarTextInputColor: text,
    spaceTextColor: text,
    textSelectionColor: selection,
    textTagListColor: text,
    uploadBackgroundColor: surface,
    sessionRequiredTextColor: text,
    sessionRequiredBackgroundColor: surface,
    notebookImg: pic('notebooks'),
    SpaceImg: pic('spaces'),
    StackImg: pic('stacks'),
    tagImg: pic('tags'),
  },
  workChat: {
    messageColor: text,
    messageDateColor: subtitleOnTint,
    ownMessageBackgroundColor: on('#E3F2EA', '#1F3F2F'),
    otherMessageBackgroundColor: on<string>(Colors.Gray95, Colors.Gray20),
    ownAttachmentColor: on('#CFE8DB', '#28513C'),
    otherAttachmentColor: on<string>(Colors.Gray90, '#404040'),
    unreadDotColor: selection,
    selectedRowColor: selectionGround,
    noThreadTextColor: subtitle,
    invalidRecipientColor: destructive,
    messageBoxBackgroundColor: field,
  },
  addReminder: {
    titleColor: text,
    iconColor: iconTint,
    dividerColor: divider,
    presetBorderColor: divider,
    selectedPresetBorderColor: selection,
    buttonColor: primary,
    removeColor: destructive,
  },
  /** Black in both themes: nothing shines beside what the camera sees. */
  camera: {
    backgroundColor: both<string>(Colors.Black),
    textColor: white,
    actionColor: both<string>(Colors.QuilldexGreenLight),
    disabledColor: both('rgba(0, 168, 45, 0.55)'),
    ringColor: both<string>(Colors.Gray80),
    fieldColor: both<string>(Colors.Gray20),
    quietColor: both<string>(Colors.Gray65),
    trayColor: both<string>(Colors.Gray10),
    /** Over what the camera sees, below an icon, and below a word. */
    overlayColor: both('rgba(0, 0, 0, 0.44)'),
    statusColor: both('rgba(0, 0, 0, 0.6)'),
    dimColor: both('rgba(0, 0, 0, 0.5)'),
    borderColor: both<string>(Colors.Gray40),
    deleteColor: both('#F2777B'),
  },
  /** Around white pages. */
  pdf: { pageGroundColor: on<string>('#E4E4E4', Colors.Black) },
  tasks: { backgroundColor: surface, noticeBackgroundColor: selectionGround, noticeTextColor: text },

  home: {
    backgroundColor: on<string>(Colors.Gray97, Colors.Gray10),
    widgetBackgroundColor: raised,
    widgetBorderColor: divider,
    titleColor: text,
    textColor: text,
    subtitleColor: subtitle,
    shimmerColorPrimary: on<string>(Colors.Gray95, Colors.Gray20),
    customizeDividerColor: divider,
    scratchPadColor: on('#FBF7EA', '#2B2920'),
    /** Below the words of a full pad. */
    scratchPadFullColor: on('#F3E1BB', '#4A4024'),
    pinnedErrorSrc: pic('error'),
  },
  homeOnboardingCard: {
    titleColor: text,
    descriptionColor: on('#636363', '#BDBDBD'),
    /** The box with congratulations, over a dimmed screen. */
    congratsBackgroundColor: panel,
    /** Each card has a colour of its own: a pale one as its ground, a strong one for icon, arrow and check mark. */
    editor: { backgroundColor: on('#E6F3EC', '#20352B'), accentColor: on('#0A6039', '#8FCFB0') },
    task: { backgroundColor: on('#F0ECFC', '#2E2945'), accentColor: on('#5A3EB3', '#BFAEF5') },
    scan: { backgroundColor: on('#E4F1F9', '#1E3442'), accentColor: on('#02588A', '#8CCBEE') },
    audio: { backgroundColor: on('#FDEBDC', '#3F2E20'), accentColor: on('#94500A', '#F7BE85') },
    notebook: { backgroundColor: on('#EEF3D3', '#32371C'), accentColor: on('#56660C', '#D3E37F') },
    reminder: { backgroundColor: on('#FBE7F0', '#3F2633'), accentColor: on('#8C2455', '#F3A9CB') },
    clipper: { backgroundColor: on('#E0F2F1', '#1D3837'), accentColor: on('#0B5D59', '#8BD3CD') },
    tag: { backgroundColor: on('#FBF1D2', '#3D3419'), accentColor: on('#755500', '#EED27A') },
  },
  calendar: {
    iconsFillColor: iconTint,
    textColor: text,
    selectedDateTitleColor: text,
    horizontalLineColor: divider,
    linkColor: selection,
    bottomSheetTextColor: text,
    userNameTextColor: text,
    eventTileTextColor: text,
    eventTileDeclinedTextColor: subtitle,
    eventTileInfoTextColor: subtitle,
    eventTileCtaColor: iconTint,
    eventTileOpacity: on(0.2, 0.35),
    eventTilePressedOpacity: on(0.35, 0.5),
    // Any paler, and the event's name couldn't be read.
    eventTilePassedOpacity: both(0.7),
    eventTileCTAOpacity: both(0.6),
    eventTileBorderOpacity: both(0.6),
    eventTilePressedBorderOpacity: both(0.9),
    currentTimeIndicatorColor: destructive,
  },
  emptyStateAssets: {
    emptyNotesSrc: pic('notes'),
    emptyNotebooksSrc: pic('notebooks'),
    emptyTagsSrc: pic('tags'),
    emptyShortcutsSrc: pic('shortcuts'),
    emptyTrashSrc: pic('trash'),
    emptySearchSrc: pic('search'),
    emptyRemindersSrc: pic('reminders'),
    emptySharedSrc: pic('shared'),
    emptySpacesSrc: pic('spaces'),
    emptyChatsSrc: pic('chats'),
    emptyTasksSrc: pic('tasks'),
    emptyWebclipsSrc: pic('webclips'),
    emptyImagesSrc: pic('images'),
    emptyDocumentsSrc: pic('documents'),
    emptyAudioSrc: pic('audio'),
    emptyEmailsSrc: pic('emails'),
    emptyPinnedWidgetSrc: pic('pinned'),
    emptyShortcutsWidgetSrc: pic('shortcuts'),
    emptyTagsWidgetSrc: pic('tags'),
    emptyCalendarSrc: pic('calendar'),
    errorSrc: pic('error'),
    offlineSrc: pic('offline'),
  },
  onboarding: {
    secondClientUpsell: { src: pic('devices'), backgroundColor: surface, textColor: text },
    welcomeSrc: pic('welcome'),
    existingUserWelcomeSrc: pic('welcome'),
    welcomeAnimations: {
      NoteCreation: film('createNotesWelcome'),
      Navigation: film('leftNavigation'),
      Search: film('search'),
    },
    textColor: text,
  },
  personalizedOnboarding: {
    backgroundColor: surface,
    textColor: text,
    subHeaderColor: subtitle,
    overlayColor: both<string>(Colors.Black),
    tooltip: {
      backgroundColor: on<string>(Colors.OceanBoatBlueDark, '#0B5C8A'),
      textColor: white,
      buttonColor: white,
      buttonTextColor: on<string>(Colors.OceanBoatBlueDark, '#0B5C8A'),
    },
    allNotes: { titleColor: iconTint, chevronColor: iconTint },
    goalIcons: {
      noteTaker: goalOf('noteTaker'),
      organizer: goalOf('organizer'),
      creative: goalOf('creative'),
    },
    userIcons: { work: signOf('work'), school: signOf('school'), home: signOf('home') },
    templateIcons: {
      meetingNote: signOf('meetingNote'),
      projectPlan: signOf('plan'),
      todo: signOf('todo'),
      classNotes: signOf('classNotes'),
      research: signOf('research'),
      timeManagement: signOf('timeManagement'),
      writing: signOf('writing'),
      planning: signOf('plan'),
      archiving: signOf('archiving'),
    },
    permissionsImage: pic('permissions'),
    videos: { createNotes: film('createNotes') },
  },
  myActivity: {
    /** Darker than the cards on it, in the dark as well. */
    panelBackgroundColor: activityGround,
    componentSelectedBackgroundColor: highlight,
    lockColor: subtitle,
    goalDropdownDividerColor: divider,
    goalSwitcher: {
      backgroundColor: raised,
      textColor: text,
      editButtonColor: iconTint,
      greenAccent: primary,
      blueAccent: selection,
    },
    tokens: {
      green: both(token(Colors.QuilldexGreen, '#0A6039')),
      blue: both(token(Colors.OceanBoatBlue, '#02588A')),
      yellow: both(token(Colors.KeyLimePie, '#56660C')),
      orange: both(token(Colors.TenneLightest, '#94500A')),
      pink: both(token(Colors.Raisin, '#8C2455')),
    },
  },
  goalLevelSummary: { backgroundColor: raised, fontColor: text },
  gamificationStats: {
    backgroundColor: activityGround,
    cardBackgroundColor: raised,
    cardTextColor: text,
    dotColor: divider,
    lineColor: on<string>(Colors.Gray80, '#595959'),
    buttonBorderColor: on<string>(Colors.Gray80, '#595959'),
    /** What stands out in a card’s text. On white it takes a darker sister of the card’s colour. */
    highlightColors: {
      CarrotOrange: on('#B85A00', Colors.CarrotOrange),
      KeyLimePie: on('#667911', Colors.KeyLimePie),
      Violet: on(Colors.Violet, '#A892EE'),
      OceanBoatBlueLight: on('#0278B8', Colors.OceanBoatBlueLight),
    },
  },
};

/**
 * The counterpart of `pick` in types: a pair becomes the type of its value, and anything else is
 * walked field by field. `navbar.titleColor`, a pair of strings, comes out as one string. The two
 * have to change together, because `half` casts its result to this type and the compiler can't
 * notice when they part.
 */
type Resolved<T> = T extends Pair<infer V> ? V : { readonly [K in keyof T]: Resolved<T[K]> };
/**
 * Taken from the table itself, so an entry added there is at once part of the theme, and one
 * removed makes each screen that reads it fail to compile. `Theme` in index.ts adds the name to
 * it.
 */
export type ThemeValues = Resolved<typeof table>;

/** The light (0) or dark (1) half of the table. */
export function half(index: 0 | 1): ThemeValues {
  // The test for arrays comes first, since an array is an object too and would otherwise turn into
  // one with the fields 0 and 1. With index 1, `navbar` becomes a new object whose `titleColor` is
  // Gray95. Each leaf must be a pair, which the compiler doesn't check here: a bare number would
  // come out as an empty object, and a bare string would recurse until the stack is full.
  const pick = (node: object): unknown =>
    Array.isArray(node)
      ? node[index]
      : Object.fromEntries(Object.entries(node).map(([name, value]) => [name, pick(value)]));
  // Builds new objects on each call, but index.ts calls it once for each theme class. Every
  // instance of that class then gets the same nested objects, as `Object.assign` copies just the
  // top level. Treat them as read-only: a change to `navbar` in one theme object would show in the
  // others of its class.
  return pick(table) as ThemeValues;
}
