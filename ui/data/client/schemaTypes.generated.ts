// Written from the data layer's schema by `npm run schema`.
export interface SchemaTypes {
  /**
   * Types refer to one another by string literal, not by TypeScript reference: the name
   * 'AccountLimitsCounts' below is tied to the entry of that key only by spelling. The compiler
   * therefore raises no error here if one side is renamed. Key, name literal and every mention
   * have to change together, which is why a schema change should come through the schema script
   * and not through a hand edit.
   */
  AccountLimits: { kind: 'OBJECT'; name: 'AccountLimits'; fields: {
    /**
     * The wrappers read from the outside in, as in GraphQL introspection. NON_NULL around a named
     * type is what the schema language writes as AccountLimitsCounts!, so a successful answer
     * holds an object here and no null check is needed. A type without the wrapper, such as
     * userDeviceRatio below, may come back null.
     */
    Counts: { name: 'Counts'; type: { kind: 'NON_NULL'; ofType: { name: 'AccountLimitsCounts' } } };
    Limits: { name: 'Limits'; type: { kind: 'NON_NULL'; ofType: { name: 'AccountLimitsLimits' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Numbers are declared as the GraphQL Float even for counts, ids and times. GraphQL's Int is
     * limited to 32 signed bits, so a value above 2147483647 would not fit there, while Float
     * arrives as an ordinary JavaScript number.
     */
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * This allowance sits on the outer object, not in Limits, so code that reads the caps from
     * Limits alone will not find it.
     */
    noteAndNotebookSharesAllowance: { name: 'noteAndNotebookSharesAllowance'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * The owner here is a bare number and can't be expanded into a person. Invitation and
     * Membership declare a field of the same name as a Profile, so a helper that reads owner from
     * mixed nodes has to tell the two shapes apart.
     */
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Three wrappers make [String!]!, which is string[] in TypeScript: neither the list nor an
     * element can be null. Having none is told by an empty list, so test the length and not the
     * list itself, because an empty array is truthy.
     */
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    /**
     * Declared as a plain String, not as an enum, so comparing it with a misspelled type name
     * still compiles. GraphQL's own __typename is a separate field.
     */
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * The field leads back to the same type, so a selection can nest as deep as the query writes
     * it. GraphQL has no automatic recursion, and a query must name the fields it wants at each
     * level.
     */
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'AccountLimits' } } };
    /**
     * The nine ratios from here to userWorkspaceRatio may be null, though the matching counts may
     * not. Guard before doing sums: in JavaScript null * 100 is 0, so an unknown ratio would pass
     * for nothing used.
     */
    userDeviceRatio: { name: 'userDeviceRatio'; type: { name: 'Float' } };
    userLinkedNotebookRatio: { name: 'userLinkedNotebookRatio'; type: { name: 'Float' } };
    userNoteAndNotebookSharesSentRatio: { name: 'userNoteAndNotebookSharesSentRatio'; type: { name: 'Float' } };
    userNoteRatio: { name: 'userNoteRatio'; type: { name: 'Float' } };
    userNotebookRatio: { name: 'userNotebookRatio'; type: { name: 'Float' } };
    userSavedSearchesRatio: { name: 'userSavedSearchesRatio'; type: { name: 'Float' } };
    userTagRatio: { name: 'userTagRatio'; type: { name: 'Float' } };
    userUploadedRatio: { name: 'userUploadedRatio'; type: { name: 'Float' } };
    userWorkspaceRatio: { name: 'userWorkspaceRatio'; type: { name: 'Float' } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Without an id of its own, this object can be read only through AccountLimits.Counts. Code that
   * stores answers by id has to keep it as part of its parent.
   */
  AccountLimitsCounts: { kind: 'OBJECT'; name: 'AccountLimitsCounts'; fields: {
    userDeviceCount: { name: 'userDeviceCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userLinkedNotebookCount: { name: 'userLinkedNotebookCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userNoteAndNotebookSharesSentCount: { name: 'userNoteAndNotebookSharesSentCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userNoteCount: { name: 'userNoteCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userNotebookCount: { name: 'userNotebookCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userSavedSearchesCount: { name: 'userSavedSearchesCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userTagCount: { name: 'userTagCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * The odd name breaks a tempting shortcut. Replacing Count by Ratio turns userNoteCount into
     * userNoteRatio, but the partner of userUploadedAmount is userUploadedRatio, so a lookup built
     * from names needs this case by hand.
     */
    userUploadedAmount: { name: 'userUploadedAmount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userWorkspaceCount: { name: 'userWorkspaceCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Names here end in Max, Limit or Daily, and there is no single rule that leads from a count to
   * its cap. For example userNoteCount goes with userNoteCountMax, userDeviceCount with
   * userDeviceLimit, and userSavedSearchesCount with userSavedSearchesMax. Write the pairs out
   * instead of building them from strings.
   */
  AccountLimitsLimits: { kind: 'OBJECT'; name: 'AccountLimitsLimits'; fields: {
    /**
     * The same name is found on Note, where it is nullable. Here it is non-null, so these account
     * figures can serve as a fallback when the note's own value is null.
     */
    noteResourceCountMax: { name: 'noteResourceCountMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    noteSizeMax: { name: 'noteSizeMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    noteTagCountMax: { name: 'noteTagCountMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    resourceSizeMax: { name: 'resourceSizeMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Three types carry an uploadLimit: this one, Note and UserAccounting. Only this one is
     * non-null.
     */
    uploadLimit: { name: 'uploadLimit'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Two separate device numbers are kept, this one and userDeviceLimit. Nothing in the types
     * says they are equal, so choose deliberately which one to show and which one to compare a
     * count against.
     */
    userAdvertisedDeviceLimit: { name: 'userAdvertisedDeviceLimit'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userDeviceLimit: { name: 'userDeviceLimit'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userLinkedNotebookMax: { name: 'userLinkedNotebookMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userMailLimitDaily: { name: 'userMailLimitDaily'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userNoteCountMax: { name: 'userNoteCountMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userNotebookCountMax: { name: 'userNotebookCountMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userSavedSearchesMax: { name: 'userSavedSearchesMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userTagCountMax: { name: 'userTagCountMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userWorkspaceCountMax: { name: 'userWorkspaceCountMax'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * An enum is held as a union of its literals under enumValues, with no kind. It exists at
   * compile time only: an interface leaves nothing in the running program, so the values can't be
   * looped over. 'NONE' is a real member because SyncState declares this type non-null, so test
   * for the word and not for null.
   */
  AdaptiveDownsyncType: { name: 'AdaptiveDownsyncType'; enumValues: 'FULL_DOWNSYNC_LARGE_ACCOUNT' | 'FULL_DOWNSYNC_SMALL_ACCOUNT' | 'LIMITED_DOWNSYNC' | 'NONE' };
  /**
   * There is no success flag here, unlike the result types that pair success with result. A caller
   * has to judge the outcome from the fields themselves, of which only attachments is sure to be
   * present.
   */
  AdditionFinishResult: { kind: 'OBJECT'; name: 'AdditionFinishResult'; fields: {
    /**
     * Strings, not Attachment objects, so a field such as the filename can't be selected through
     * this list. It takes another query to get from here to an attachment's details.
     */
    attachments: { name: 'attachments'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    limit: { name: 'limit'; type: { name: 'String' } };
    note: { name: 'note'; type: { name: 'String' } };
    /**
     * JSON is a scalar as far as a query goes: it is fetched whole and can't have a selection
     * under it. No entry in this interface describes what is inside, so the value needs checking
     * before its parts are used.
     */
    refused: { name: 'refused'; type: { name: 'JSON' } };
  } };
  /**
   * The mutation additionKeep reports isDone inside an object, while the query AdditionIsDone
   * gives a bare Boolean. The two answers can't be read by the same path.
   */
  AdditionKeepResult: { kind: 'OBJECT'; name: 'AdditionKeepResult'; fields: {
    isDone: { name: 'isDone'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  AdditionsTakeInResult: { kind: 'OBJECT'; name: 'AdditionsTakeInResult'; fields: {
    /**
     * A number and not a flag, so a plain truth test takes 0 as false. Compare with 0 where the
     * amount matters.
     */
    waiting: { name: 'waiting'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * These rows come from AllTagsWithHierarchy as one flat list without page keys. The nesting is
   * not in the shape of the answer: it has to be taken from indentationLevel and parents. The rows
   * are not GraphNode members either and have no type field.
   */
  AllTagsHierarchy: { kind: 'OBJECT'; name: 'AllTagsHierarchy'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    indentationLevel: { name: 'indentationLevel'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    isBusiness: { name: 'isBusiness'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isPersonal: { name: 'isPersonal'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isShared: { name: 'isShared'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Each parent is a string, not a nested row. A row without parents has an empty list, never
     * null, so reading the last element must allow for undefined.
     */
    parents: { name: 'parents'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    refsCount: { name: 'refsCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Listed among the possible types of GraphNode, so an attachment can turn up wherever a field is
   * declared with that interface, and code there must be ready for it.
   */
  Attachment: { kind: 'OBJECT'; name: 'Attachment'; fields: {
    Attributes: { name: 'Attributes'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentAttributes' } } };
    /**
     * Not interchangeable with data below. BlobWithContent offers a content string and no url,
     * while Blob offers a url and no content, so a component written for one can't be handed the
     * other.
     */
    alternateData: { name: 'alternateData'; type: { kind: 'NON_NULL'; ofType: { name: 'BlobWithContent' } } };
    /**
     * Only the keys are listed. A value is read singly through the query
     * attachmentGetApplicationDataEntry and written through attachmentSetApplicationDataEntry.
     */
    applicationDataKeys: { name: 'applicationDataKeys'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    data: { name: 'data'; type: { kind: 'NON_NULL'; ofType: { name: 'Blob' } } };
    filename: { name: 'filename'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Height and width are non-null for every attachment, whatever its mime, so some number is
     * always sent. Check for a usable size before dividing one by the other: 0 / 0 is NaN in
     * JavaScript, and 5 / 0 is Infinity.
     */
    height: { name: 'height'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    isActive: { name: 'isActive'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * An attachment has both a label and a filename, two required strings. Filtering and sorting
     * are offered on label and not on filename.
     */
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    mime: { name: 'mime'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * May be null, so an attachment can be returned without its note. Use optional chaining before
     * going on to the note's fields.
     */
    parent: { name: 'parent'; type: { name: 'Note' } };
    recognition: { name: 'recognition'; type: { kind: 'NON_NULL'; ofType: { name: 'BlobWithContent' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Attachment' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    width: { name: 'width'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Field names in GraphQL are case-sensitive, and this type mixes both styles: Location with a
   * capital, cameraMake without. On the parent the field is Attributes, so a query for attributes
   * fails validation.
   */
  AttachmentAttributes: { kind: 'OBJECT'; name: 'AttachmentAttributes'; fields: {
    /**
     * The location object is always present even if nothing is known of the place, since its three
     * coordinates may each be null. Test latitude and longitude against null. Don't test Location,
     * and don't test for truthiness either, because 0 is a valid coordinate.
     */
    Location: { name: 'Location'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentAttributesLocation' } } };
    cameraMake: { name: 'cameraMake'; type: { name: 'String' } };
    cameraModel: { name: 'cameraModel'; type: { name: 'String' } };
    clientWillIndex: { name: 'clientWillIndex'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    sourceURL: { name: 'sourceURL'; type: { name: 'String' } };
    timestamp: { name: 'timestamp'; type: { name: 'Float' } };
  } };
  /**
   * Close to NoteAttributesLocation but without placeName, so code that prints a note's place
   * can't be reused here unchanged.
   */
  AttachmentAttributesLocation: { kind: 'OBJECT'; name: 'AttachmentAttributesLocation'; fields: {
    altitude: { name: 'altitude'; type: { name: 'Float' } };
    latitude: { name: 'latitude'; type: { name: 'Float' } };
    longitude: { name: 'longitude'; type: { name: 'Float' } };
  } };
  /**
   * An input type is a tuple of inputFields instead of a fields map. Only field is required here.
   * A defaultValue of null means the schema states no default, and isOneOf false means GraphQL
   * doesn't insist on exactly one entry: match, max, min and prefix may be given together or all
   * left out, and still pass validation.
   */
  AttachmentFilter: { kind: 'INPUT_OBJECT'; name: 'AttachmentFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * The closed list of what an attachment filter may name. Properties such as mime or filename are
   * not on it, so a selection by those has to be done on the rows after they arrive.
   */
  AttachmentFilterField: { name: 'AttachmentFilterField'; enumValues: 'isActive' | 'label' | 'parent' };
  /**
   * Nothing in this input is required, so an empty object passes validation. A caller that needs,
   * say, a path or a mime to be there must check that itself.
   */
  AttachmentImportInfo: { kind: 'INPUT_OBJECT'; name: 'AttachmentImportInfo'; isOneOf: false; inputFields: [{ name: 'applicationData'; type: { name: 'JSON' }; defaultValue: null }, { name: 'filename'; type: { name: 'String' }; defaultValue: null }, { name: 'mime'; type: { name: 'String' }; defaultValue: null }, { name: 'path'; type: { name: 'String' }; defaultValue: null }, { name: 'placeholderHash'; type: { name: 'String' }; defaultValue: null }, { name: 'takeFileOwnership'; type: { name: 'Boolean' }; defaultValue: null }] };
  /**
   * One page of rows with its bookkeeping. The other types that end in ListResult repeat these
   * same seven fields around another row type, with the exception of StackedNotebookListResult,
   * which is a union of row types. Generic paging code can be written against the shape and take
   * the row type as its parameter.
   */
  AttachmentListResult: { kind: 'OBJECT'; name: 'AttachmentListResult'; fields: {
    /**
     * Separate from the length of list. Use list.length for the rows in hand and don't assume the
     * two are equal.
     */
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Attachment' } } } } };
    /**
     * A nullable String that has the same type as startKey in IndexPageInfo. Treat it as opaque:
     * no format is declared for it, so it shouldn't be built or taken apart by hand. The null case
     * must be handled before asking for more.
     */
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    /**
     * A required number on the page as a whole and not on its rows, which have their own version
     * field.
     */
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * A pattern used for most mutations: success is always a Boolean, while result may be null.
   * Decide on success first. Testing result for truthiness would mistake an empty string, or a
   * null beside success true, for a failure.
   */
  AttachmentSetApplicationDataEntryResult: { kind: 'OBJECT'; name: 'AttachmentSetApplicationDataEntryResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  AttachmentSetFileNameResult: { kind: 'OBJECT'; name: 'AttachmentSetFileNameResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Only the field to sort by is required. With order left out or null the direction is whatever
   * the data layer picks, so pass 'ASC' or 'DESC' where the order matters to the screen.
   */
  AttachmentSort: { kind: 'INPUT_OBJECT'; name: 'AttachmentSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * Holds the same literals as AttachmentFilterField, but the two are separate GraphQL types.
   * TypeScript compares string unions by their members and lets one stand in for the other, while
   * a query variable must be declared with the right type name.
   */
  AttachmentSortField: { name: 'AttachmentSortField'; enumValues: 'isActive' | 'label' | 'parent' };
  AuthRemoteHost: { kind: 'OBJECT'; name: 'AuthRemoteHost'; fields: {
    remoteHost: { name: 'remoteHost'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * The enum is wrapped in an object, so clientAuthState needs a selection of authState beneath
   * it. Leaving the selection out is an invalid query.
   */
  AuthState: { kind: 'OBJECT'; name: 'AuthState'; fields: {
    authState: { name: 'authState'; type: { kind: 'NON_NULL'; ofType: { name: 'AuthStateEnum' } } };
  } };
  /**
   * These literals are in mixed case, unlike the upper-case enums elsewhere, and have to match
   * exactly. Both AuthState.authState and LoginResult.state use them, so a new state affects the
   * check of a running session as well as the answer to a login.
   */
  AuthStateEnum: { name: 'AuthStateEnum'; enumValues: 'Authorized' | 'BadAuthToken' | 'ClientNotSupported' | 'Expired' | 'NeedSSO' | 'NeedTwoFactor' | 'NoAuth' | 'PasswordResetRequired' | 'UserChanged' };
  /**
   * Two identifiers live side by side: id is a string, as on the other nodes, and betaFeatureKey
   * is a number. A lookup that mixes them up finds nothing, since '12' and 12 are not equal under
   * strict comparison.
   */
  BetaFeature: { kind: 'OBJECT'; name: 'BetaFeature'; fields: {
    betaFeatureKey: { name: 'betaFeatureKey'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    isAvailable: { name: 'isAvailable'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'BetaFeature' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  BetaFeatureFilter: { kind: 'INPUT_OBJECT'; name: 'BetaFeatureFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'BetaFeatureFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * The numeric betaFeatureKey can be filtered on directly. As a number it is matched through the
   * int entry of IndexMatch, not through string.
   */
  BetaFeatureFilterField: { name: 'BetaFeatureFilterField'; enumValues: 'betaFeatureKey' | 'isAvailable' };
  BetaFeatureListResult: { kind: 'OBJECT'; name: 'BetaFeatureListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'BetaFeature' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  BetaFeatureSort: { kind: 'INPUT_OBJECT'; name: 'BetaFeatureSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'BetaFeatureSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  BetaFeatureSortField: { name: 'BetaFeatureSortField'; enumValues: 'betaFeatureKey' | 'isAvailable' };
  /**
   * Describes stored bytes without holding them. hash and size are always there, while the url may
   * be null, so a known size doesn't mean there is an address to load from.
   */
  Blob: { kind: 'OBJECT'; name: 'Blob'; fields: {
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    url: { name: 'url'; type: { name: 'String' } };
  } };
  /**
   * Carries the text itself in content and has no url to follow. Selecting content brings the
   * whole string into the answer, so leave it out of list queries that need only hash or size.
   */
  BlobWithContent: { kind: 'OBJECT'; name: 'BlobWithContent'; fields: {
    /**
     * Null differs from an empty string: null means no content was given, an empty string is
     * content of no length. Don't use size to tell them apart, since size is required and has a
     * number in either case.
     */
    content: { name: 'content'; type: { name: 'String' } };
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * A board can be read two ways for its widgets: as the plain children list, or as
   * platformWidgets with its page keys. Layout is described apart for desktop and mobile, and each
   * widget carries its own measures for both.
   */
  Board: { kind: 'OBJECT'; name: 'Board'; fields: {
    boardType: { name: 'boardType'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardBoardType' } } };
    /**
     * Not the same as version below, which each node has and which is required. This one and
     * tasksVersion are nullable, and BoardBootstrapFeatureArgs has inputs named calendar and tasks
     * beside them.
     */
    calendarVersion: { name: 'calendarVersion'; type: { name: 'Float' } };
    /**
     * A bare list with no page keys. Where rows are to be counted or fetched in steps,
     * platformWidgets returns a WidgetListResult instead.
     */
    children: { name: 'children'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Widget' } } } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    desktop: { name: 'desktop'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardDesktop' } } };
    /**
     * Being non-null, this object says nothing about whether a picture has been set. Look at the
     * nullable parts: its url, or headerBGFileName beside it.
     */
    headerBG: { name: 'headerBG'; type: { kind: 'NON_NULL'; ofType: { name: 'FileWithoutContent' } } };
    headerBGFileName: { name: 'headerBGFileName'; type: { name: 'String' } };
    headerBGMime: { name: 'headerBGMime'; type: { name: 'String' } };
    /**
     * A second file slot with its own name and mime fields, parallel to headerBG. Keep the two
     * sets apart: boardDeleteHeaderBG and boardDeletePreviousHeaderBG are separate mutations.
     */
    headerBGPreviousUpload: { name: 'headerBGPreviousUpload'; type: { kind: 'NON_NULL'; ofType: { name: 'FileWithoutContent' } } };
    headerBGPreviousUploadFileName: { name: 'headerBGPreviousUploadFileName'; type: { name: 'String' } };
    headerBGPreviousUploadMime: { name: 'headerBGPreviousUploadMime'; type: { name: 'String' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A required flag on each board. Board queries can also filter by it, so unsupported boards
     * may be left out in the request and not only on the screen.
     */
    isSupported: { name: 'isSupported'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    mobile: { name: 'mobile'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardMobile' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    platformWidgets: { name: 'platformWidgets'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetListResult' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    tasksVersion: { name: 'tasksVersion'; type: { name: 'Float' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Board' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * With a single literal a switch over this type needs one case today. Ending it with a check
   * against never makes the compiler point to the place when another value is generated.
   */
  BoardBoardType: { name: 'BoardBoardType'; enumValues: 'Home' };
  /**
   * The one place where these types use Int and not Float. A fractional number, or one outside the
   * 32-bit range, is refused by GraphQL for these inputs although both are plain numbers to
   * TypeScript.
   */
  BoardBootstrapFeatureArgs: { kind: 'INPUT_OBJECT'; name: 'BoardBootstrapFeatureArgs'; isOneOf: false; inputFields: [{ name: 'calendar'; type: { name: 'Int' }; defaultValue: null }, { name: 'tasks'; type: { name: 'Int' }; defaultValue: null }] };
  /**
   * Capitalised, while WidgetsInBoardPlatform and ClientTypeEnum spell 'desktop' and 'mobile' in
   * lower case. A platform value can't be passed from one to the other without conversion.
   */
  BoardBootstrapPlatform: { name: 'BoardBootstrapPlatform'; enumValues: 'Desktop' | 'Mobile' };
  /**
   * Both fields are required, yet the mutation boardBootstrap that returns this is itself
   * nullable. Check the whole answer for null first, then success.
   */
  BoardBootstrapResult: { kind: 'OBJECT'; name: 'BoardBootstrapResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Here result is String!, so a string is present even when success is false. It must not be
   * taken as proof that something was made.
   */
  BoardCreateHomeResult: { kind: 'OBJECT'; name: 'BoardCreateHomeResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * The part before the underscore matches the mutation boardCreateHome. Its values equal those of
   * BoardBootstrapPlatform, but the name differs, so a variable declared with one type can't be
   * used where the other is expected.
   */
  BoardCreateHome_platform: { name: 'BoardCreateHome_platform'; enumValues: 'Desktop' | 'Mobile' };
  /**
   * The same four levels as UserServiceLevel, so a user's serviceLevel has a value that fits here
   * as it stands. If the two ever part, the assignment stops compiling, which is the useful
   * signal.
   */
  BoardCreateHome_serviceLevel: { name: 'BoardCreateHome_serviceLevel'; enumValues: 'BASIC' | 'BUSINESS' | 'PLUS' | 'PREMIUM' };
  BoardDeleteHeaderBGResult: { kind: 'OBJECT'; name: 'BoardDeleteHeaderBGResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  BoardDeletePreviousHeaderBGResult: { kind: 'OBJECT'; name: 'BoardDeletePreviousHeaderBGResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * An object with one field, and GraphQL needs a selection for any object: write desktop { layout
   * }, not desktop alone.
   */
  BoardDesktop: { kind: 'OBJECT'; name: 'BoardDesktop'; fields: {
    layout: { name: 'layout'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardDesktopLayout' } } };
  } };
  /**
   * Differs from BoardMobileLayout in its only value. A function that lays out either kind of
   * board should accept both unions and not treat layout as a shared type.
   */
  BoardDesktopLayout: { name: 'BoardDesktopLayout'; enumValues: 'ThreeColumnFlex' };
  BoardFilter: { kind: 'INPUT_OBJECT'; name: 'BoardFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Boards can't be filtered by label or boardType through this list, although both are fields of
   * Board.
   */
  BoardFilterField: { name: 'BoardFilterField'; enumValues: 'created' | 'isSupported' };
  BoardListResult: { kind: 'OBJECT'; name: 'BoardListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Board' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  BoardMobile: { kind: 'OBJECT'; name: 'BoardMobile'; fields: {
    layout: { name: 'layout'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardMobileLayout' } } };
  } };
  BoardMobileLayout: { name: 'BoardMobileLayout'; enumValues: 'SingleColumnStack' };
  BoardSort: { kind: 'INPUT_OBJECT'; name: 'BoardSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  BoardSortField: { name: 'BoardSortField'; enumValues: 'created' | 'isSupported' };
  /**
   * All eleven fields are lists of strings, including name and title, where one value might be
   * expected. Take the first element with care: for an empty list it is undefined, which the
   * compiler reports only with noUncheckedIndexedAccess on. The query processCardImage that
   * returns this may also be null as a whole.
   */
  BusinessCardInfo: { kind: 'OBJECT'; name: 'BusinessCardInfo'; fields: {
    addresses: { name: 'addresses'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    company: { name: 'company'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    emails: { name: 'emails'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    mobile: { name: 'mobile'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    name: { name: 'name'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    /**
     * Kept apart from urls, so showing every address on a card means joining both lists.
     */
    otherUrls: { name: 'otherUrls'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    phones: { name: 'phones'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    skype: { name: 'skype'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    title: { name: 'title'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    twitter: { name: 'twitter'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    urls: { name: 'urls'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
  } };
  /**
   * Contains an authToken, which is a credential. Select it only where it is used, and keep the
   * answer out of logs and stored caches.
   */
  CEDataForTemplates: { kind: 'OBJECT'; name: 'CEDataForTemplates'; fields: {
    authToken: { name: 'authToken'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * The only nullable field here, so the data can be had without a note being involved.
     */
    noteGuid: { name: 'noteGuid'; type: { name: 'String' } };
    shard: { name: 'shard'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A number here, whereas DataForQualtrics declares userId as a String. Convert before
     * comparing ids that come from the two.
     */
    userId: { name: 'userId'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * A separate list from ClientType, though 'DRAVON' and 'KIB' appear in both. 'HALCYON' is found
   * only here, so a ClientType value can't simply be passed on.
   */
  CadenzoClientType: { name: 'CadenzoClientType'; enumValues: 'DRAVON' | 'HALCYON' | 'KIB' };
  /**
   * Both names are required. An override with an experiment and no arm is refused in validation
   * and never reaches the code that would apply it.
   */
  CadenzoOverridingArmIds: { kind: 'INPUT_OBJECT'; name: 'CadenzoOverridingArmIds'; isOneOf: false; inputFields: [{ name: 'experimentArmName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'experimentName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }] };
  /**
   * Includes an explicit 'PLATFORM_UNKNOWN', so an unrecognised platform has a value to map to and
   * needs no null.
   */
  CadenzoPlatform: { name: 'CadenzoPlatform'; enumValues: 'PLATFORM_ANDROID' | 'PLATFORM_IOS' | 'PLATFORM_LINUX' | 'PLATFORM_MAC' | 'PLATFORM_UNKNOWN' | 'PLATFORM_WINDOWS' };
  /**
   * A stored node with its value as text. There is also a type called getCadenzoProps, which
   * differs in shape: it has a single nullable props string and no id.
   */
  CadenzoProps: { kind: 'OBJECT'; name: 'CadenzoProps'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Declared String and not JSON, so what arrives is text. It needs JSON.parse before its parts
     * can be read, and that call throws on malformed text, an empty string included.
     */
    jsonValue: { name: 'jsonValue'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'CadenzoProps' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Five named environments and none for an unknown one, so a caller has to settle on one of them
   * before it can make a request.
   */
  CadenzoRequestingEnvironment: { name: 'CadenzoRequestingEnvironment'; enumValues: 'DOZU' | 'LOCALHOST' | 'PREPROD' | 'PRODUCTION' | 'STAGE' };
  /**
   * Everything here may be null, the id too, so an account can't be used as a list key or a map
   * key before a check. It isn't a GraphNode member either and lacks the type and label fields.
   */
  CalendarAccount: { kind: 'OBJECT'; name: 'CalendarAccount'; fields: {
    calendarUserId: { name: 'calendarUserId'; type: { name: 'String' } };
    /**
     * The list itself is nullable and its elements are not. That gives three states: null for no
     * list supplied, an empty array for no calendars, and an array of real entries. Falling back
     * to an empty array merges the first two, which is fine for drawing but not for telling the
     * user why nothing is shown.
     */
    calendars: { name: 'calendars'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'UserCalendarSettings' } } } };
    id: { name: 'id'; type: { name: 'String' } };
    isConnected: { name: 'isConnected'; type: { name: 'Boolean' } };
    provider: { name: 'provider'; type: { name: 'CalendarProvider' } };
  } };
  /**
   * Not one field is guaranteed, so an event made of nulls alone is valid. Settle early which
   * fields a view can't do without, and drop or mark events that lack them, instead of scattering
   * checks through the drawing code.
   */
  CalendarEvent: { kind: 'OBJECT'; name: 'CalendarEvent'; fields: {
    /**
     * One string and not a list, in contrast to the list fields elsewhere. The same goes for links
     * and recurrence, and no format is declared for any of the three.
     */
    attendees: { name: 'attendees'; type: { name: 'String' } };
    /**
     * Three ids are found on an event: id, calendarEventExternalId and iCalendarUid. All are
     * nullable strings and so look alike to the compiler, which won't notice if one is passed for
     * another.
     */
    calendarEventExternalId: { name: 'calendarEventExternalId'; type: { name: 'String' } };
    calendarUserId: { name: 'calendarUserId'; type: { name: 'String' } };
    created: { name: 'created'; type: { name: 'Float' } };
    /**
     * The creator is a CalendarEventContact and not a Profile, so it has displayName and email but
     * no id to look the person up by.
     */
    creator: { name: 'creator'; type: { name: 'CalendarEventContact' } };
    description: { name: 'description'; type: { name: 'String' } };
    displayColor: { name: 'displayColor'; type: { name: 'String' } };
    /**
     * Null is possible for start and end independently. Subtracting them without a check treats
     * null as 0 and gives a length as large as the other value.
     */
    end: { name: 'end'; type: { name: 'Float' } };
    iCalendarUid: { name: 'iCalendarUid'; type: { name: 'String' } };
    id: { name: 'id'; type: { name: 'String' } };
    isAccountConnected: { name: 'isAccountConnected'; type: { name: 'Boolean' } };
    /**
     * Nullable Boolean, so there are three states. A plain truth test puts null together with
     * false, and an event with nothing said about it is then drawn as a timed one.
     */
    isAllDay: { name: 'isAllDay'; type: { name: 'Boolean' } };
    isBusy: { name: 'isBusy'; type: { name: 'Boolean' } };
    lastModified: { name: 'lastModified'; type: { name: 'Float' } };
    links: { name: 'links'; type: { name: 'String' } };
    location: { name: 'location'; type: { name: 'String' } };
    organizer: { name: 'organizer'; type: { name: 'CalendarEventContact' } };
    provider: { name: 'provider'; type: { name: 'CalendarProvider' } };
    recurrence: { name: 'recurrence'; type: { name: 'String' } };
    recurrentEventId: { name: 'recurrentEventId'; type: { name: 'String' } };
    start: { name: 'start'; type: { name: 'Float' } };
    /**
     * Null is possible beside the three named states, so an exhaustive switch over the enum still
     * needs a branch for it.
     */
    status: { name: 'status'; type: { name: 'CalendarEventStatus' } };
    summary: { name: 'summary'; type: { name: 'String' } };
    userCalendarExternalId: { name: 'userCalendarExternalId'; type: { name: 'String' } };
  } };
  /**
   * Any part may be absent. A line that shows the contact should fall back from displayName to
   * email and then to some fixed text.
   */
  CalendarEventContact: { kind: 'OBJECT'; name: 'CalendarEventContact'; fields: {
    avatar: { name: 'avatar'; type: { name: 'String' } };
    displayName: { name: 'displayName'; type: { name: 'String' } };
    email: { name: 'email'; type: { name: 'String' } };
  } };
  CalendarEventStatus: { name: 'CalendarEventStatus'; enumValues: 'CANCELED' | 'CONFIRMED' | 'TENTATIVE' };
  /**
   * One provider is known today. Code that assumes it without looking at the field would go on
   * compiling when a second is added, so branch on the value.
   */
  CalendarProvider: { name: 'CalendarProvider'; enumValues: 'GOOGLE' };
  /**
   * In spite of the word minutes in both names, the values are NotificationOptions literals such
   * as 'FIVE_BEFORE' and not numbers. Arithmetic needs a table from literal to offset.
   */
  CalendarReminders: { kind: 'OBJECT'; name: 'CalendarReminders'; fields: {
    createNoteMinutes: { name: 'createNoteMinutes'; type: { name: 'NotificationOptions' } };
    openNoteMinutes: { name: 'openNoteMinutes'; type: { name: 'NotificationOptions' } };
  } };
  /**
   * Desktop and mobile have the same shape and are nullable apart from each other. One platform's
   * reminders can be set while the other's object is null.
   */
  CalendarSettings: { kind: 'OBJECT'; name: 'CalendarSettings'; fields: {
    desktopReminders: { name: 'desktopReminders'; type: { name: 'CalendarReminders' } };
    mobileReminders: { name: 'mobileReminders'; type: { name: 'CalendarReminders' } };
    /**
     * A preference that may never have been given: null isn't the same as a choice of false. Keep
     * the distinction if the default is anything but false.
     */
    useTemplateForNewNote: { name: 'useTemplateForNewNote'; type: { name: 'Boolean' } };
  } };
  /**
   * Broader than ClientTypeEnum, which knows just 'desktop' and 'mobile' in lower case. The two
   * names are easily mixed up, so check which one an operation declares.
   */
  ClientType: { name: 'ClientType'; enumValues: 'ANDROID' | 'CLIPPER' | 'DRAVON' | 'IOS' | 'KIB' | 'MAC' | 'WEB' | 'WINDOWS' };
  ClientTypeEnum: { name: 'ClientTypeEnum'; enumValues: 'desktop' | 'mobile' };
  CommEngineEventType: { name: 'CommEngineEventType'; enumValues: 'DISMISS' | 'ERROREVENT' | 'SHOW' | 'TRACK' };
  /**
   * All three parts may be null, and so may SyncMessages, the mutation that returns it. Reading
   * messages takes a check at two levels before the list can be walked.
   */
  CommEngineResponseSchema: { kind: 'OBJECT'; name: 'CommEngineResponseSchema'; fields: {
    config: { name: 'config'; type: { name: 'Config' } };
    messageRequestGuid: { name: 'messageRequestGuid'; type: { name: 'String' } };
    messages: { name: 'messages'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'InAppMessage' } } } };
  } };
  /**
   * An event sent back about a message. messageKey has the same String type as the key of
   * InAppMessage. Nothing is required here, so an event without a key or a type passes validation.
   */
  CommEvent: { kind: 'INPUT_OBJECT'; name: 'CommEvent'; isOneOf: false; inputFields: [{ name: 'label'; type: { name: 'String' }; defaultValue: null }, { name: 'messageKey'; type: { name: 'String' }; defaultValue: null }, { name: 'timeOccurred'; type: { name: 'Float' }; defaultValue: null }, { name: 'type'; type: { name: 'CommEngineEventType' }; defaultValue: null }] };
  Config: { kind: 'OBJECT'; name: 'Config'; fields: {
    /**
     * The unit is in the name: thousandths of a second. The value may be null, and since null
     * counts as 0 in arithmetic, adding it unchecked to a time gives no wait at all.
     */
    cooldownPeriodMillis: { name: 'cooldownPeriodMillis'; type: { name: 'Float' } };
  } };
  /**
   * Fourteen required flags, so there is no way to say that a single one is unknown. The query
   * CrossPromotionsInfo may be null as a whole instead, and then none of the flags should be read
   * as false.
   */
  CrossPromotionInfo: { kind: 'OBJECT'; name: 'CrossPromotionInfo'; fields: {
    usesClipperChrome: { name: 'usesClipperChrome'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesClipperEdge: { name: 'usesClipperEdge'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesClipperFirefox: { name: 'usesClipperFirefox'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesClipperIos: { name: 'usesClipperIos'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesClipperSafari: { name: 'usesClipperSafari'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesQuilldexAndroid: { name: 'usesQuilldexAndroid'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesQuilldexIos: { name: 'usesQuilldexIos'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesQuilldexMac: { name: 'usesQuilldexMac'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesQuilldexWeb: { name: 'usesQuilldexWeb'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesQuilldexWindows: { name: 'usesQuilldexWindows'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesScannerAndroid: { name: 'usesScannerAndroid'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesScannerIos: { name: 'usesScannerIos'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesWidgetAndroid: { name: 'usesWidgetAndroid'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    usesWidgetIos: { name: 'usesWidgetIos'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * One required string in an object, so the query DashboardsData needs the field selected by
   * name.
   */
  DashboardsData: { kind: 'OBJECT'; name: 'DashboardsData'; fields: {
    businessShard: { name: 'businessShard'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  DataForQualtrics: { kind: 'OBJECT'; name: 'DataForQualtrics'; fields: {
    /**
     * A String, although other types declare userId as a number. An equality test between the two
     * is false even when the digits agree.
     */
    userId: { name: 'userId'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Points to any node by id and type together, and both are needed. IndexMatch takes it under
   * node, so a filter on a linked field such as parent is written as match: { node: { id, type }
   * }. The type is free text, so a misspelling passes validation.
   */
  EntityRefInput: { kind: 'INPUT_OBJECT'; name: 'EntityRefInput'; isOneOf: false; inputFields: [{ name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }] };
  /**
   * Both entries are required, but the query SignInMethod that returns them is nullable. Have a
   * default ready for the case where nothing comes back.
   */
  FeatureRolloutDataResult: { kind: 'OBJECT'; name: 'FeatureRolloutDataResult'; fields: {
    siwa: { name: 'siwa'; type: { kind: 'NON_NULL'; ofType: { name: 'SignInMethodEnum' } } };
    siwg: { name: 'siwg'; type: { kind: 'NON_NULL'; ofType: { name: 'SignInMethodEnum' } } };
  } };
  /**
   * The same fields as WidgetContent with content left out, so a reader that needs only hash, size
   * and url can take either.
   */
  FileWithoutContent: { kind: 'OBJECT'; name: 'FileWithoutContent'; fields: {
    format: { name: 'format'; type: { name: 'String' } };
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Nullable here, unlike the ids of the nodes. Don't key a list by it without a fallback such
     * as the hash, which is required.
     */
    id: { name: 'id'; type: { name: 'String' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    path: { name: 'path'; type: { name: 'String' } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    url: { name: 'url'; type: { name: 'String' } };
    version: { name: 'version'; type: { name: 'Float' } };
  } };
  /**
   * Notebook and Workspace share this one set of thirteen flags. Some may have a bearing on only
   * one of the two, yet each is required on both. Read a flag as the answer for the object it came
   * with, and don't carry it over from a workspace to the notebooks inside.
   */
  FolderCommandPolicy: { kind: 'OBJECT'; name: 'FolderCommandPolicy'; fields: {
    /**
     * All flags are plain Booleans without a reason attached. A screen can grey out a command from
     * them but can't tell the user why it is refused.
     */
    canCreateFolder: { name: 'canCreateFolder'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canCreateNote: { name: 'canCreateNote'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canEditLabel: { name: 'canEditLabel'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canExpunge: { name: 'canExpunge'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canLeave: { name: 'canLeave'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canMakeDefault: { name: 'canMakeDefault'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canMove: { name: 'canMove'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canSetDefaultPrivilege: { name: 'canSetDefaultPrivilege'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canShare: { name: 'canShare'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canStack: { name: 'canStack'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canStore: { name: 'canStore'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canUpdateDescription: { name: 'canUpdateDescription'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canUpdateType: { name: 'canUpdateType'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Drafts are told apart by key, not by an id, and come from the query FormDrafts as an unpaged
   * list. The mutation formDraftKeep is the other side of it.
   */
  FormDraft: { kind: 'OBJECT'; name: 'FormDraft'; fields: {
    /**
     * Opaque and possibly null. A draft written by an earlier form may not have today's fields, so
     * check its parts when filling a form from it.
     */
    draft: { name: 'draft'; type: { name: 'JSON' } };
    key: { name: 'key'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * For mutations with nothing more to report than whether they worked. No id is returned, so a
   * caller that needs the changed object must already know it or ask for it again.
   */
  GenericMutationResult: { kind: 'OBJECT'; name: 'GenericMutationResult'; fields: {
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Holds an access token next to the times that bound its use. Only refreshAfter, scopeUris and
   * services may be null. The query getGoogleAuthCredential is nullable too, so having no
   * credential is an ordinary answer and not an error.
   */
  GoogleAuthCredential: { kind: 'OBJECT'; name: 'GoogleAuthCredential'; fields: {
    accessToken: { name: 'accessToken'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    expiresAfter: { name: 'expiresAfter'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    oAuthVersion: { name: 'oAuthVersion'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Nullable, while expiresAfter is required. Where it is null, expiresAfter is the only time
     * left to plan a renewal by.
     */
    refreshAfter: { name: 'refreshAfter'; type: { name: 'Float' } };
    scopeUris: { name: 'scopeUris'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    /**
     * Besides this enum list there is scopeUris, which holds strings. Either may be null on its
     * own, so one can't be relied on to fill in for the other.
     */
    services: { name: 'services'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'GoogleScopesEnum' } } } };
  } };
  /**
   * Each field may be null, the id included. The enclosing GoogleDriveResponse has its own fileId,
   * which helps to match an answer to a file when data has no id, though that too is nullable.
   */
  GoogleDriveFile: { kind: 'OBJECT'; name: 'GoogleDriveFile'; fields: {
    binaryUri: { name: 'binaryUri'; type: { name: 'String' } };
    description: { name: 'description'; type: { name: 'String' } };
    /**
     * Null stands for a size that wasn't given. Show it as unknown: formatting it as a number
     * would print a size of 0.
     */
    fileSize: { name: 'fileSize'; type: { name: 'Float' } };
    fullFileExtension: { name: 'fullFileExtension'; type: { name: 'String' } };
    id: { name: 'id'; type: { name: 'String' } };
    label: { name: 'label'; type: { name: 'String' } };
    mimeType: { name: 'mimeType'; type: { name: 'String' } };
    /**
     * A String, where other times in these types are numbers. Parse it before comparing it with a
     * field such as updated.
     */
    modifiedTime: { name: 'modifiedTime'; type: { name: 'String' } };
    thumbnailLink: { name: 'thumbnailLink'; type: { name: 'String' } };
    viewerUri: { name: 'viewerUri'; type: { name: 'String' } };
  } };
  /**
   * One element per file in the list from getGoogleDriveFiles. Because data is nullable and
   * message and reason stand beside it, a problem with one file can be told without failing the
   * whole list. Go through the elements one by one instead of trusting that the list came back.
   */
  GoogleDriveResponse: { kind: 'OBJECT'; name: 'GoogleDriveResponse'; fields: {
    data: { name: 'data'; type: { name: 'GoogleDriveFile' } };
    fileId: { name: 'fileId'; type: { name: 'String' } };
    message: { name: 'message'; type: { name: 'String' } };
    reason: { name: 'reason'; type: { name: 'String' } };
  } };
  GoogleScopesEnum: { name: 'GoogleScopesEnum'; enumValues: 'CALENDAR' | 'CONTACTS' | 'DRIVE' };
  /**
   * The common interface of the 28 node types. Through it a query can select only id, label and
   * type directly. Anything else needs an inline fragment on one of the possibleTypes, which
   * TypeScript can then narrow by __typename. A type missing from this union can't be the target
   * of such a fragment.
   */
  GraphNode: { kind: 'INTERFACE'; name: 'GraphNode'; possibleTypes: 'AccountLimits' | 'Attachment' | 'BetaFeature' | 'Board' | 'CadenzoProps' | 'Invitation' | 'Membership' | 'Message' | 'Note' | 'NoteContentInfo' | 'Notebook' | 'Preferences' | 'Profile' | 'Promotion' | 'Reminder' | 'SavedSearch' | 'ScheduledNotification' | 'Shortcut' | 'Stack' | 'Tag' | 'Task' | 'TaskUserSettings' | 'Template' | 'Thread' | 'User' | 'Widget' | 'WidgetContentConflict' | 'Workspace'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A node's own String type, selectable without a fragment. Being a string and not a literal
     * per member, it doesn't narrow a TypeScript union. __typename does.
     */
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * The Boolean is under result, so the path is HasPendingMutations.result. The object itself is
   * always truthy, and testing it in place of its field would report pending work every time.
   * IsAnythingUnsent has no such wrapper.
   */
  HasPendingMutations: { kind: 'OBJECT'; name: 'HasPendingMutations'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * No success flag here: the one thing told is whether a sync is needed. The matching
   * CancelImmediateNotesDownsync answers with a GenericMutationResult, so the pair can't share one
   * reader.
   */
  ImmediateNotesDownsyncResult: { kind: 'OBJECT'; name: 'ImmediateNotesDownsyncResult'; fields: {
    needsSync: { name: 'needsSync'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Both content and messageContent have the type MessageContent and both may be null. Decide
   * which comes first, and have an answer for when neither is there.
   */
  InAppMessage: { kind: 'OBJECT'; name: 'InAppMessage'; fields: {
    content: { name: 'content'; type: { name: 'MessageContent' } };
    /**
     * Without a null check, comparing with the present time turns null into 0, and a message that
     * has no end would count as long expired.
     */
    expires: { name: 'expires'; type: { name: 'Float' } };
    key: { name: 'key'; type: { name: 'String' } };
    messageContent: { name: 'messageContent'; type: { name: 'MessageContent' } };
    offline: { name: 'offline'; type: { name: 'Boolean' } };
    /**
     * A number, while SupportedPlacement names placements by words. No mapping between them is
     * given in these types, so one has to be written where they meet.
     */
    placement: { name: 'placement'; type: { name: 'Float' } };
    priority: { name: 'priority'; type: { name: 'Float' } };
  } };
  /**
   * The value to compare with, in one of four typed slots. isOneOf is false, so GraphQL accepts
   * none or several of them: fill exactly the slot that suits the field. For hasReminder that is {
   * boolean: true }, for a label { string: 'Recipes' }. Despite its name, int is declared as
   * Float.
   */
  IndexMatch: { kind: 'INPUT_OBJECT'; name: 'IndexMatch'; isOneOf: false; inputFields: [{ name: 'boolean'; type: { name: 'Boolean' }; defaultValue: null }, { name: 'int'; type: { name: 'Float' }; defaultValue: null }, { name: 'node'; type: { name: 'EntityRefInput' }; defaultValue: null }, { name: 'string'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Passed as a literal beside the sort field. A null order isn't the same as 'ASC' as far as the
   * types tell.
   */
  IndexOrderType: { name: 'IndexOrderType'; enumValues: 'ASC' | 'DESC' };
  /**
   * Input side of the paging fields in the ListResult types. Both parts are optional. For a first
   * page there is no key yet, so startKey is left out, and later requests pass on the String key
   * of the page before.
   */
  IndexPageInfo: { kind: 'INPUT_OBJECT'; name: 'IndexPageInfo'; isOneOf: false; inputFields: [{ name: 'pageSize'; type: { name: 'Float' }; defaultValue: null }, { name: 'startKey'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * A bound is an object and not a bare number: at least 5 is written min: { int: 5 }. There is no
   * slot for strings, so a range over labels can't be expressed, and prefix is the entry in the
   * filters that takes text.
   */
  IndexRange: { kind: 'INPUT_OBJECT'; name: 'IndexRange'; isOneOf: false; inputFields: [{ name: 'int'; type: { name: 'Float' }; defaultValue: null }] };
  /**
   * Carries the two bounds without a field name, in contrast to the filter types, where field says
   * what is bounded. Either end may be left open. Nothing checks that min is below max.
   */
  IndexRangeInput: { kind: 'INPUT_OBJECT'; name: 'IndexRangeInput'; isOneOf: false; inputFields: [{ name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }] };
  /**
   * Invitation differs from most nodes in who it belongs to: owner is a nullable Profile and not a
   * number. It also has a label and a snippet of its own, so a list can be drawn without following
   * internal_attachment.
   */
  Invitation: { kind: 'OBJECT'; name: 'Invitation'; fields: {
    /**
     * Nullable here, whereas most nodes that have a created time require it. Sorting in memory
     * must decide where rows without a time should go.
     */
    created: { name: 'created'; type: { name: 'Float' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Describes the shared thing in plain values, not as a link to a Note or Notebook, so no
     * further fields of that thing can be reached through it.
     */
    internal_attachment: { name: 'internal_attachment'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationInternal_attachment' } } };
    /**
     * 'UNKNOWN' is one of the values, so even with a non-null type the kind may not be known. Give
     * it a neutral look instead of treating everything but 'NOTE' as a notebook.
     */
    invitationType: { name: 'invitationType'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationInvitationType' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { name: 'Profile' } };
    sharer: { name: 'sharer'; type: { name: 'Profile' } };
    snippet: { name: 'snippet'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Invitation' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Here result is nullable, so after an accepted invitation there may be no string to go on with.
   * Don't build the next step, such as opening the shared item, on result alone.
   */
  InvitationAcceptResult: { kind: 'OBJECT'; name: 'InvitationAcceptResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  InvitationFilter: { kind: 'INPUT_OBJECT'; name: 'InvitationFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  InvitationFilterField: { name: 'InvitationFilterField'; enumValues: 'created' | 'label' };
  /**
   * The underscore in the name comes from the field internal_attachment on Invitation. It holds
   * addresses and ids for the service, such as noteStoreUrl and shardId, that a view has no need
   * to select.
   */
  InvitationInternal_attachment: { kind: 'OBJECT'; name: 'InvitationInternal_attachment'; fields: {
    guid: { name: 'guid'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Three-valued: accepted, not accepted, or not stated. Use a strict comparison with true or
     * false where the last two should be told apart.
     */
    isAccepted: { name: 'isAccepted'; type: { name: 'Boolean' } };
    noteStoreUrl: { name: 'noteStoreUrl'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    shardId: { name: 'shardId'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    snippet: { name: 'snippet'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    title: { name: 'title'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A plain String beside the invitationType enum of the outer object. Branch on the enum, since
     * the compiler can check its cases.
     */
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    userId: { name: 'userId'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    webApiUrlPrefix: { name: 'webApiUrlPrefix'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Covers notes and notebooks but has no value for a workspace, so a workspace can't be told from
   * 'UNKNOWN' here.
   */
  InvitationInvitationType: { name: 'InvitationInvitationType'; enumValues: 'NOTE' | 'NOTEBOOK' | 'UNKNOWN' };
  InvitationListResult: { kind: 'OBJECT'; name: 'InvitationListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Invitation' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  InvitationSort: { kind: 'INPUT_OBJECT'; name: 'InvitationSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  InvitationSortField: { name: 'InvitationSortField'; enumValues: 'created' | 'label' };
  /**
   * Plain names to order by, for use without a Sort object. Unlike InvitationSort no direction
   * goes with the name, so it has to be passed apart where an operation allows it.
   */
  InvitationsForMeOrderBy: { name: 'InvitationsForMeOrderBy'; enumValues: 'created' | 'label' };
  /**
   * Everything is nullable at both levels, as the query of the same name may be null too. Treat a
   * token with a null expiresAt as one whose lifetime isn't known, and not as one that lasts for
   * ever.
   */
  KsvcAuthzToken: { kind: 'OBJECT'; name: 'KsvcAuthzToken'; fields: {
    expiresAt: { name: 'expiresAt'; type: { name: 'Float' } };
    token: { name: 'token'; type: { name: 'String' } };
  } };
  LocalSearchMode: { name: 'LocalSearchMode'; enumValues: 'Default' | 'Strict' };
  /**
   * What is known about an account before signing in. Account kind, login method and migration
   * state are separate enums, and each may hold a value that isn't a yes or no, so a login form
   * has to consider them together.
   */
  LoginInfo: { kind: 'OBJECT'; name: 'LoginInfo'; fields: {
    businessUserType: { name: 'businessUserType'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginInfoBusinessUserType' } } };
    facadeEnabled: { name: 'facadeEnabled'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    loginStatus: { name: 'loginStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginInfoLoginStatus' } } };
    /**
     * Numbers and not Invitation objects. The length tells how many there are, but showing them
     * takes another source.
     */
    pendingInvites: { name: 'pendingInvites'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Float' } } } } };
    signedUsernameOrEmail: { name: 'signedUsernameOrEmail'; type: { name: 'String' } };
    zirMigrationState: { name: 'zirMigrationState'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginInfoZirMigrationState' } } };
  } };
  /**
   * 'NONE' and 'UNKNOWN' are both possible and don't mean the same: one is an answer, the other is
   * the lack of one. Joining them in a single default branch loses that.
   */
  LoginInfoBusinessUserType: { name: 'LoginInfoBusinessUserType'; enumValues: 'BUSINESS' | 'LEGACY' | 'NONE' | 'UNKNOWN' };
  /**
   * Mixes ways to sign in with reasons why there is none: after 'INVALID_FORMAT' or 'NOT_FOUND'
   * there is no method to offer. Handle those two before picking the form for 'PASSWORD' or 'SSO'.
   */
  LoginInfoLoginStatus: { name: 'LoginInfoLoginStatus'; enumValues: 'INVALID_FORMAT' | 'NOT_FOUND' | 'PASSWORD' | 'SSO' };
  /**
   * Two members start with MIGRATED and three more with MIGRATE or MIGRATION, so a test by prefix
   * groups the wrong states. Compare whole literals.
   */
  LoginInfoZirMigrationState: { name: 'LoginInfoZirMigrationState'; enumValues: 'LEGACY' | 'MIGRATED' | 'MIGRATED_ZIR_ONLY' | 'MIGRATE_ON_LOGIN' | 'MIGRATION_FAILED' | 'NOT_FOUND' | 'UNKNOWN' };
  /**
   * Shared by the clientLogin family, the sign-up mutations and saveZIRAuthInfo, so a change here
   * touches each way in. It has no success flag: a call that came back without an error may still
   * have state 'NeedTwoFactor' or 'Expired', and only a comparison with 'Authorized' shows that
   * the user is in.
   */
  LoginResult: { kind: 'OBJECT'; name: 'LoginResult'; fields: {
    /**
     * Null unless there is something to tell, so a form for the second step has to do without the
     * hint.
     */
    secondFactorDeliveryHint: { name: 'secondFactorDeliveryHint'; type: { name: 'String' } };
    /**
     * Needed between two calls at most, and a credential while it lasts. Nullable even in the
     * state 'NeedTwoFactor' as far as the types go, so check it before moving to the second step.
     */
    secondFactorTempToken: { name: 'secondFactorTempToken'; type: { name: 'String' } };
    state: { name: 'state'; type: { kind: 'NON_NULL'; ofType: { name: 'AuthStateEnum' } } };
    usernameOrEmail: { name: 'usernameOrEmail'; type: { name: 'String' } };
  } };
  /**
   * Apart from success everything may be null. A logout can therefore come back with success false
   * and the reason in the other fields: look at hasUnsentChanges and unsentAccounts before telling
   * the user that it failed.
   */
  LogoutResult: { kind: 'OBJECT'; name: 'LogoutResult'; fields: {
    currentUserID: { name: 'currentUserID'; type: { name: 'String' } };
    hasUnsentChanges: { name: 'hasUnsentChanges'; type: { name: 'Boolean' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Strings for accounts, nullable as a list. An absent list shouldn't be read as proof that
     * nothing is unsent while hasUnsentChanges says otherwise.
     */
    unsentAccounts: { name: 'unsentAccounts'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    zirAddress: { name: 'zirAddress'; type: { name: 'String' } };
  } };
  MarketingEmailType: { name: 'MarketingEmailType'; enumValues: 'CLIPPER_UPSELL' | 'DESKTOP_UPSELL' | 'MOBILE_UPSELL' };
  /**
   * Links one recipient to one shared thing. parent is the thing, recipient and sharer are
   * profiles, and privilege is the level granted. All three links may be null, so a row of a
   * sharing list needs something to show for each of them.
   */
  Membership: { kind: 'OBJECT'; name: 'Membership'; fields: {
    /**
     * Goes with hasAccepted, which is the required one. Decide on the flag and use the time only
     * for display.
     */
    acceptedTime: { name: 'acceptedTime'; type: { name: 'Float' } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    hasAccepted: { name: 'hasAccepted'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A number marked internal by its prefix, while the id of the membership is a string. It isn't
     * a substitute for id in mutations.
     */
    internal_sharedNotebookID: { name: 'internal_sharedNotebookID'; type: { name: 'Float' } };
    invitedTime: { name: 'invitedTime'; type: { name: 'Float' } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { name: 'Profile' } };
    /**
     * One of three kinds, declared as an interface with the fields of GraphNode. id, label and
     * type can be selected at once, and the rest only in a fragment on Note, Notebook or
     * Workspace.
     */
    parent: { name: 'parent'; type: { name: 'Note_Notebook_Workspace' } };
    privilege: { name: 'privilege'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipPrivilege' } } };
    recipient: { name: 'recipient'; type: { name: 'Profile' } };
    /**
     * Worked out for the signed-in user and required, so there is no need to compare recipient
     * ids, which could fail because recipient may be null. It can also be filtered on, so that
     * only one's own memberships are fetched.
     */
    recipientIsMe: { name: 'recipientIsMe'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Tells what sort of recipient this is, and a value such as 'EMAIL' shows that it need not be
     * a user. Don't assume that recipient leads to a full account.
     */
    recipientType: { name: 'recipientType'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipRecipientType' } } };
    sharer: { name: 'sharer'; type: { name: 'Profile' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  MembershipDeleteResult: { kind: 'OBJECT'; name: 'MembershipDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  MembershipFilter: { kind: 'INPUT_OBJECT'; name: 'MembershipFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * parent is a link, so it is matched with a node reference made of id and type. recipientIsMe is
   * a flag and goes in the boolean slot.
   */
  MembershipFilterField: { name: 'MembershipFilterField'; enumValues: 'created' | 'label' | 'parent' | 'recipientIsMe' };
  MembershipListResult: { kind: 'OBJECT'; name: 'MembershipListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * The members are in alphabetical order, not in order of strength. Sorting or comparing the
   * strings gives EDIT, MANAGE, READ, which puts the weakest last. Rank them with a table: READ 0,
   * EDIT 1, MANAGE 2.
   */
  MembershipPrivilege: { name: 'MembershipPrivilege'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  MembershipRecipientType: { name: 'MembershipRecipientType'; enumValues: 'BUSINESS' | 'EMAIL' | 'IDENTITY' | 'USER' };
  MembershipSort: { kind: 'INPUT_OBJECT'; name: 'MembershipSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * Wider than the OrderBy enums for memberships further down, which allow only 'created' and
   * 'label'.
   */
  MembershipSortField: { name: 'MembershipSortField'; enumValues: 'created' | 'label' | 'parent' | 'recipientIsMe' };
  /**
   * success tells whether the change took. The new level isn't among the fields, so a view that
   * shows it has to read the membership again.
   */
  MembershipUpdatePrivilegeResult: { kind: 'OBJECT'; name: 'MembershipUpdatePrivilegeResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Equal to MembershipPrivilege in its members, so a privilege read from a membership can be
   * passed back to the mutation without conversion.
   */
  MembershipUpdatePrivilege_privilege: { name: 'MembershipUpdatePrivilege_privilege'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  MembershipsForMeInParentOrderBy: { name: 'MembershipsForMeInParentOrderBy'; enumValues: 'created' | 'label' };
  MembershipsForMeOrderBy: { name: 'MembershipsForMeOrderBy'; enumValues: 'created' | 'label' };
  /**
   * A name of its own for each query, although the members equal those of MembershipsForMeOrderBy
   * and MembershipsForMeInParentOrderBy. Variables must use the one that belongs to the query at
   * hand.
   */
  MembershipsInParentOrderBy: { name: 'MembershipsInParentOrderBy'; enumValues: 'created' | 'label' };
  /**
   * A message belongs to a thread and can bring shared things with it as two lists, notebooks and
   * notes. The thread link may be null, so a message fetched by itself needn't lead back to its
   * conversation.
   */
  Message: { kind: 'OBJECT'; name: 'Message'; fields: {
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * A string, in contrast to Note and Notebook, where creator is a Profile. To show a name, find
     * the person elsewhere, for instance among the participants of the thread.
     */
    creator: { name: 'creator'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A flag on its own. It isn't declared to agree with the notes and notebooks lists, so read
     * those lists when the items themselves are wanted.
     */
    hasAttachments: { name: 'hasAttachments'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    notebooks: { name: 'notebooks'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Notebook' } } } } };
    notes: { name: 'notes'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    reshareMessage: { name: 'reshareMessage'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Also offered as a filter and sort key, so unsupported messages can be left out in the query.
     * Filtering after paging would instead give pages of uneven length.
     */
    supportedForWorkChat: { name: 'supportedForWorkChat'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    thread: { name: 'thread'; type: { name: 'Thread' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Message' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Content is a template address with its variables and not ready text. Both are nullable
   * strings, and neither is of use for drawing without the other.
   */
  MessageContent: { kind: 'OBJECT'; name: 'MessageContent'; fields: {
    /**
     * JSON kept as text. Parse it inside a try, because one malformed string would otherwise stop
     * the whole list of messages from being shown.
     */
    contentVariablesJson: { name: 'contentVariablesJson'; type: { name: 'String' } };
    templateUri: { name: 'templateUri'; type: { name: 'String' } };
  } };
  MessageFilter: { kind: 'INPUT_OBJECT'; name: 'MessageFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'MessageFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * thread is a link and is matched by a node reference. supportedForWorkChat takes the boolean
   * slot, and created a range or a number.
   */
  MessageFilterField: { name: 'MessageFilterField'; enumValues: 'created' | 'supportedForWorkChat' | 'thread' };
  MessageListResult: { kind: 'OBJECT'; name: 'MessageListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Message' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * The result is String! here, so it is present on failure as well. Look at success before using
   * it as an id.
   */
  MessageSendToThreadResult: { kind: 'OBJECT'; name: 'MessageSendToThreadResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  MessageSort: { kind: 'INPUT_OBJECT'; name: 'MessageSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'MessageSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  MessageSortField: { name: 'MessageSortField'; enumValues: 'created' | 'supportedForWorkChat' | 'thread' };
  /**
   * Only names and return types are recorded here, no arguments, so whether a call passes the
   * right ones isn't visible in this entry. GraphQL runs the top-level fields of one mutation
   * operation in series, in the order written, which matters when a later one depends on an
   * earlier one. Most of the names start in lower case, but the sync group has capitals.
   */
  Mutation: { kind: 'OBJECT'; name: 'Mutation'; fields: {
    /**
     * Non-null at the root has a cost: if such a field fails, GraphQL passes the null up to its
     * parent, and the data of the whole operation is null. Two independent changes in one request
     * can therefore hide each other's results. Send them apart if each outcome matters.
     */
    CancelImmediateNotesDownsync: { name: 'CancelImmediateNotesDownsync'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    ForceDownsync: { name: 'ForceDownsync'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    /**
     * Unlike the sync mutations around it, this one returns a type of its own with needsSync and
     * no success.
     */
    ImmediateNotesDownsync: { name: 'ImmediateNotesDownsync'; type: { kind: 'NON_NULL'; ofType: { name: 'ImmediateNotesDownsyncResult' } } };
    NewCurrentUser: { name: 'NewCurrentUser'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    PauseSync: { name: 'PauseSync'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    SendLogRequest: { name: 'SendLogRequest'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    SetCurrentUser: { name: 'SetCurrentUser'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    StartSync: { name: 'StartSync'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    /**
     * Nullable, so a failure here gives null for this field and leaves the other fields of the
     * request in place. Check for null before reading messages.
     */
    SyncMessages: { name: 'SyncMessages'; type: { name: 'CommEngineResponseSchema' } };
    /**
     * One of four mutations around an addition, with additionFinish, additionKeep and
     * additionsTakeIn. Each has a different answer: a plain success, the finished outcome, a done
     * flag and a number waiting. They can't be handled by one shared function on the result.
     */
    additionEnd: { name: 'additionEnd'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    additionFinish: { name: 'additionFinish'; type: { kind: 'NON_NULL'; ofType: { name: 'AdditionFinishResult' } } };
    additionKeep: { name: 'additionKeep'; type: { kind: 'NON_NULL'; ofType: { name: 'AdditionKeepResult' } } };
    additionsTakeIn: { name: 'additionsTakeIn'; type: { kind: 'NON_NULL'; ofType: { name: 'AdditionsTakeInResult' } } };
    attachmentSetApplicationDataEntry: { name: 'attachmentSetApplicationDataEntry'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentSetApplicationDataEntryResult' } } };
    attachmentSetFileName: { name: 'attachmentSetFileName'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentSetFileNameResult' } } };
    /**
     * May be null, though boardCreateHome next to it may not. Code that treats the two alike needs
     * the null check for this one.
     */
    boardBootstrap: { name: 'boardBootstrap'; type: { name: 'BoardBootstrapResult' } };
    boardCreateHome: { name: 'boardCreateHome'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardCreateHomeResult' } } };
    boardCustomize: { name: 'boardCustomize'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    boardDeleteHeaderBG: { name: 'boardDeleteHeaderBG'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardDeleteHeaderBGResult' } } };
    boardDeletePreviousHeaderBG: { name: 'boardDeletePreviousHeaderBG'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardDeletePreviousHeaderBGResult' } } };
    calendarDisconnect: { name: 'calendarDisconnect'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    /**
     * A nullable Boolean straight from the mutation, without a result object around it. There is
     * no selection to write, and null has to be told from false.
     */
    clearVantleBackoff: { name: 'clearVantleBackoff'; type: { name: 'Boolean' } };
    /**
     * All the login variants return the same LoginResult, so the step after them can be one
     * function that looks at state, whichever way the user came in.
     */
    clientLogin: { name: 'clientLogin'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    clientLoginWithCookies: { name: 'clientLoginWithCookies'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    clientLoginWithOAuth: { name: 'clientLoginWithOAuth'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    clientLoginWithSSO: { name: 'clientLoginWithSSO'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    clientLoginWithServiceToken: { name: 'clientLoginWithServiceToken'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    /**
     * Second step of a login. The first step's LoginResult supplies secondFactorTempToken, so the
     * answer of that call has to be kept until the user has entered the code.
     */
    clientLoginWithTwoFactor: { name: 'clientLoginWithTwoFactor'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    /**
     * Returns LogoutResult and not a GenericMutationResult, because a logout may have unsent
     * changes to report.
     */
    clientLogout: { name: 'clientLogout'; type: { kind: 'NON_NULL'; ofType: { name: 'LogoutResult' } } };
    clientMultiLoginWithSplitTokens: { name: 'clientMultiLoginWithSplitTokens'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    /**
     * SupportTicketResult has only success, so no ticket number can be shown to the user from this
     * answer.
     */
    fileSupportTicket: { name: 'fileSupportTicket'; type: { kind: 'NON_NULL'; ofType: { name: 'SupportTicketResult' } } };
    /**
     * Counterpart of the query FormDrafts. The answer is only a success flag, so the kept draft
     * has to be remembered locally or read again.
     */
    formDraftKeep: { name: 'formDraftKeep'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    inNoteTaskApplyChanges: { name: 'inNoteTaskApplyChanges'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    invitationAccept: { name: 'invitationAccept'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationAcceptResult' } } };
    membershipDelete: { name: 'membershipDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipDeleteResult' } } };
    membershipUpdatePrivilege: { name: 'membershipUpdatePrivilege'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipUpdatePrivilegeResult' } } };
    messageSendToThread: { name: 'messageSendToThread'; type: { kind: 'NON_NULL'; ofType: { name: 'MessageSendToThreadResult' } } };
    newUserSignUp: { name: 'newUserSignUp'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    newUserSignUpWithOAuth: { name: 'newUserSignUpWithOAuth'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    noteCheckForUpdates: { name: 'noteCheckForUpdates'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteCheckForUpdatesResult' } } };
    noteClearReminder: { name: 'noteClearReminder'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteClearReminderResult' } } };
    noteCopy: { name: 'noteCopy'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteCopyResult' } } };
    /**
     * The result is a required string here, while noteDelete and most of the set mutations on a
     * note may return null for it.
     */
    noteCreate: { name: 'noteCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteCreateResult' } } };
    noteDelete: { name: 'noteDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteDeleteResult' } } };
    /**
     * Four mutations deal with drafts of a note: noteDropDraft, noteKeepDraft, noteSaveDraft and
     * noteTakeDraft. Dropping and saving answer with a plain success, keeping answers isKept, and
     * taking returns the draft itself.
     */
    noteDropDraft: { name: 'noteDropDraft'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    noteExpunge: { name: 'noteExpunge'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteExpungeResult' } } };
    /**
     * Nullable, and its type is spelled noteImportResult in lower case, unlike NoteCopyResult and
     * its kin. A fragment must use that exact spelling.
     */
    noteImport: { name: 'noteImport'; type: { name: 'noteImportResult' } };
    noteInvite: { name: 'noteInvite'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteInviteResult' } } };
    noteKeepDraft: { name: 'noteKeepDraft'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteKeepDraftResult' } } };
    /**
     * Like noteImport in being nullable and having a lower-case type name. Its answer can report
     * partial failure in failedNotes, so not being null isn't enough to call the merge complete.
     */
    noteMerge: { name: 'noteMerge'; type: { name: 'noteMergeResult' } };
    /**
     * Returns a NoteCopyResult, the same type as noteCopy, so lacksFile has to be looked at after
     * a move too. There is no type called NoteMoveResult.
     */
    noteMove: { name: 'noteMove'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteCopyResult' } } };
    /**
     * A separate mutation with an answer of its own: NoteMoveInternalResult has a nullable result
     * and no lacksFile. Don't swap it for noteMove without changing how the answer is read.
     */
    noteMoveInternal: { name: 'noteMoveInternal'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteMoveInternalResult' } } };
    /**
     * Pinning may answer null, while noteUnpin below always gives an object. The pair isn't
     * symmetrical.
     */
    notePin: { name: 'notePin'; type: { name: 'NotePinResult' } };
    noteRestore: { name: 'noteRestore'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteRestoreResult' } } };
    noteSaveDraft: { name: 'noteSaveDraft'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    noteSendByEmail: { name: 'noteSendByEmail'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSendByEmailResult' } } };
    noteSetApplicationDataEntry: { name: 'noteSetApplicationDataEntry'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetApplicationDataEntryResult' } } };
    /**
     * Gives back an editSequenceNumber with the result, the only one of the noteSet mutations to
     * do so. NoteContentBlob has a field of the same name.
     */
    noteSetContent: { name: 'noteSetContent'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetContentResult' } } };
    noteSetContentClass: { name: 'noteSetContentClass'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetContentClassResult' } } };
    noteSetCreated: { name: 'noteSetCreated'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetCreatedResult' } } };
    noteSetLabel: { name: 'noteSetLabel'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetLabelResult' } } };
    noteSetLocation: { name: 'noteSetLocation'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetLocationResult' } } };
    noteSetPlaceName: { name: 'noteSetPlaceName'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetPlaceNameResult' } } };
    noteSetReminder: { name: 'noteSetReminder'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetReminderResult' } } };
    noteSetReminderDone: { name: 'noteSetReminderDone'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetReminderDoneResult' } } };
    noteSetReminderOrder: { name: 'noteSetReminderOrder'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetReminderOrderResult' } } };
    noteSetSharePublic: { name: 'noteSetSharePublic'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetSharePublicResult' } } };
    noteSetSource: { name: 'noteSetSource'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetSourceResult' } } };
    noteSetSubjectDate: { name: 'noteSetSubjectDate'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSetSubjectDateResult' } } };
    noteTakeDraft: { name: 'noteTakeDraft'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteTakeDraftResult' } } };
    /**
     * Cuts the tie between a note and its backup. On the reading side the two are joined by
     * conflictBackups and sourceNote.
     */
    noteUnlinkConflictBackup: { name: 'noteUnlinkConflictBackup'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteUnlinkConflictBackupResult' } } };
    /**
     * Uses WidgetUnpinNoteResult, the same type as widgetUnpinNote. A cache update written for one
     * answer fits the other.
     */
    noteUnpin: { name: 'noteUnpin'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetUnpinNoteResult' } } };
    notebookAcceptInvite: { name: 'notebookAcceptInvite'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookAcceptInviteResult' } } };
    notebookChangeEmailReminderSetting: { name: 'notebookChangeEmailReminderSetting'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookChangeEmailReminderSettingResult' } } };
    notebookChangeInAppReminderSetting: { name: 'notebookChangeInAppReminderSetting'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookChangeInAppReminderSettingResult' } } };
    notebookCreate: { name: 'notebookCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookCreateResult' } } };
    notebookDelete: { name: 'notebookDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookDeleteResult' } } };
    notebookInvite: { name: 'notebookInvite'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookInviteResult' } } };
    /**
     * Joining reports a bare success, while notebookLeave has a result type with a nullable
     * string.
     */
    notebookJoin: { name: 'notebookJoin'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    notebookLeave: { name: 'notebookLeave'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookLeaveResult' } } };
    notebookMoveToWorkspace: { name: 'notebookMoveToWorkspace'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookMoveToWorkspaceResult' } } };
    notebookPublish: { name: 'notebookPublish'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    notebookRemoveFromWorkspace: { name: 'notebookRemoveFromWorkspace'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookRemoveFromWorkspaceResult' } } };
    notebookRename: { name: 'notebookRename'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookRenameResult' } } };
    notebookSetAsDefault: { name: 'notebookSetAsDefault'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookSetAsDefaultResult' } } };
    notebookSetDisplayColor: { name: 'notebookSetDisplayColor'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookSetDisplayColorResult' } } };
    notebookSetNoteDisplayOrder: { name: 'notebookSetNoteDisplayOrder'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookSetNoteDisplayOrderResult' } } };
    notebookToggleAvailableOffline: { name: 'notebookToggleAvailableOffline'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    notebookUnpublish: { name: 'notebookUnpublish'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookUnpublishResult' } } };
    notebooksKeepAllOffline: { name: 'notebooksKeepAllOffline'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    /**
     * The only one of the lock operations that can be null. Null has to be treated as no lock
     * obtained, and editing shouldn't start on the strength of the call having returned.
     */
    notelockAcquire: { name: 'notelockAcquire'; type: { name: 'NotelockOrNull' } };
    /**
     * Answers with the state of the lock after release and not with a success flag. The same type
     * comes from the query notelockStatus, so one function can take in both.
     */
    notelockRelease: { name: 'notelockRelease'; type: { kind: 'NON_NULL'; ofType: { name: 'Notelock' } } };
    /**
     * For several notes in one call. Its result counts what was left out, which the single
     * noteExpunge has no field for.
     */
    notesExpunge: { name: 'notesExpunge'; type: { kind: 'NON_NULL'; ofType: { name: 'NotesExpungeResult' } } };
    /**
     * Nullable, unlike the other mutations that return a GenericMutationResult. Use optional
     * chaining on success.
     */
    preferencesSetWorkChatActive: { name: 'preferencesSetWorkChatActive'; type: { name: 'GenericMutationResult' } };
    profileUpdateBlockStatus: { name: 'profileUpdateBlockStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'ProfileUpdateBlockStatusResult' } } };
    promotionMarkShown: { name: 'promotionMarkShown'; type: { kind: 'NON_NULL'; ofType: { name: 'PromotionMarkShownResult' } } };
    promotionOptOut: { name: 'promotionOptOut'; type: { kind: 'NON_NULL'; ofType: { name: 'PromotionOptOutResult' } } };
    recordSession: { name: 'recordSession'; type: { kind: 'NON_NULL'; ofType: { name: 'RecordSessionResult' } } };
    /**
     * Discard and retry are the two answers to an entry of the query RefusedMutations, whose
     * mutationID names the entry concerned. Both report only success, so the list should be read
     * again afterwards.
     */
    refusedMutationDiscard: { name: 'refusedMutationDiscard'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    refusedMutationRetry: { name: 'refusedMutationRetry'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    reminderCreate: { name: 'reminderCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderCreateResult' } } };
    reminderDelete: { name: 'reminderDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderDeleteResult' } } };
    reminderUpdate: { name: 'reminderUpdate'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderUpdateResult' } } };
    saveZIRAuthInfo: { name: 'saveZIRAuthInfo'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginResult' } } };
    savedSearchCreate: { name: 'savedSearchCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchCreateResult' } } };
    savedSearchDelete: { name: 'savedSearchDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchDeleteResult' } } };
    savedSearchSetLabel: { name: 'savedSearchSetLabel'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchSetLabelResult' } } };
    savedSearchSetQuery: { name: 'savedSearchSetQuery'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchSetQueryResult' } } };
    sendMarketingEmail: { name: 'sendMarketingEmail'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    sendVerificationEmail: { name: 'sendVerificationEmail'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    /**
     * A mutation and not a query, so asking for the token isn't taken as a plain read, and a
     * client cache won't answer it the way it answers queries. The string is a credential.
     */
    sessionToken: { name: 'sessionToken'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    shortcutCreate: { name: 'shortcutCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'ShortcutCreateResult' } } };
    shortcutRemove: { name: 'shortcutRemove'; type: { kind: 'NON_NULL'; ofType: { name: 'ShortcutRemoveResult' } } };
    stackAddNotebook: { name: 'stackAddNotebook'; type: { kind: 'NON_NULL'; ofType: { name: 'StackAddNotebookResult' } } };
    stackCreate: { name: 'stackCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'StackCreateResult' } } };
    stackDelete: { name: 'stackDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'StackDeleteResult' } } };
    stackRemoveNotebook: { name: 'stackRemoveNotebook'; type: { kind: 'NON_NULL'; ofType: { name: 'StackRemoveNotebookResult' } } };
    stackRename: { name: 'stackRename'; type: { kind: 'NON_NULL'; ofType: { name: 'StackRenameResult' } } };
    /**
     * Each StorageNotice has an id and is listed by the query StorageNotices. After a dismissal
     * that list is out of date until it is read again.
     */
    storageNoticeDismiss: { name: 'storageNoticeDismiss'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    tagAddChildTag: { name: 'tagAddChildTag'; type: { kind: 'NON_NULL'; ofType: { name: 'TagAddChildTagResult' } } };
    tagAddNote: { name: 'tagAddNote'; type: { kind: 'NON_NULL'; ofType: { name: 'TagAddNoteResult' } } };
    tagCreate: { name: 'tagCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'TagCreateResult' } } };
    tagDelete: { name: 'tagDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'TagDeleteResult' } } };
    tagRemoveNote: { name: 'tagRemoveNote'; type: { kind: 'NON_NULL'; ofType: { name: 'TagRemoveNoteResult' } } };
    tagRemoveParent: { name: 'tagRemoveParent'; type: { kind: 'NON_NULL'; ofType: { name: 'TagRemoveParentResult' } } };
    tagSetName: { name: 'tagSetName'; type: { kind: 'NON_NULL'; ofType: { name: 'TagSetNameResult' } } };
    targetUrlCreate: { name: 'targetUrlCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * May be null, while targetUrlCreate may not. Opening the address without a check would
     * navigate to the text null.
     */
    targetUrlCreateWithOAuth: { name: 'targetUrlCreateWithOAuth'; type: { name: 'String' } };
    taskCreate: { name: 'taskCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskCreateResult' } } };
    taskDelete: { name: 'taskDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskDeleteResult' } } };
    /**
     * Creates on demand and returns both ids in a nested object, so there are two levels under
     * this field, result and then the ids. The field itself is nullable.
     */
    taskGroupCreateDefaultTaskNoteUpsert: { name: 'taskGroupCreateDefaultTaskNoteUpsert'; type: { name: 'TaskGroupCreateDefaultTaskNoteUpsertResult' } };
    /**
     * Also nullable, and without a success flag: a null answer is the only sign in the types that
     * there is no group.
     */
    taskGroupForNewTasks: { name: 'taskGroupForNewTasks'; type: { name: 'TaskGroupForNewTasksResult' } };
    taskGroupUpsertInNoteContentInfo: { name: 'taskGroupUpsertInNoteContentInfo'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskGroupUpsertInNoteContentInfoResult' } } };
    taskMove: { name: 'taskMove'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskMoveResult' } } };
    taskUpdate: { name: 'taskUpdate'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUpdateResult' } } };
    taskUserSettingsSetDefaultTaskNote: { name: 'taskUserSettingsSetDefaultTaskNote'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettingsSetDefaultTaskNoteResult' } } };
    taskUserSettingsUpsert: { name: 'taskUserSettingsUpsert'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettingsUpsertResult' } } };
    templateCreate: { name: 'templateCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'TemplateCreateResult' } } };
    testError: { name: 'testError'; type: { kind: 'NON_NULL'; ofType: { name: 'TestErrorResult' } } };
    /**
     * Nullable Boolean with nothing around it. Its name marks it as meant for tests, so production
     * code shouldn't come to depend on it.
     */
    testOverrideNewEntityServiceKillSwitch: { name: 'testOverrideNewEntityServiceKillSwitch'; type: { name: 'Boolean' } };
    threadCreate: { name: 'threadCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadCreateResult' } } };
    threadDelete: { name: 'threadDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadDeleteResult' } } };
    threadUpdateReadStatus: { name: 'threadUpdateReadStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadUpdateReadStatusResult' } } };
    threadValidateRecipients: { name: 'threadValidateRecipients'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadValidateRecipientsResult' } } };
    /**
     * Returns a string and not a flag. Any text, even an empty one, is a valid answer, so
     * truthiness isn't a test of whether a code was sent.
     */
    twoFactorAuthSendCode: { name: 'twoFactorAuthSendCode'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    userAssociateWithOpenID: { name: 'userAssociateWithOpenID'; type: { kind: 'NON_NULL'; ofType: { name: 'GenericMutationResult' } } };
    userSetReminderSetting: { name: 'userSetReminderSetting'; type: { kind: 'NON_NULL'; ofType: { name: 'UserSetReminderSettingResult' } } };
    widgetCustomize: { name: 'widgetCustomize'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetCustomizeResult' } } };
    widgetDelete: { name: 'widgetDelete'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetDeleteResult' } } };
    widgetResolveConflict: { name: 'widgetResolveConflict'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetResolveConflictResult' } } };
    widgetRestore: { name: 'widgetRestore'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetRestoreResult' } } };
    widgetScratchPadSetContent: { name: 'widgetScratchPadSetContent'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetScratchPadSetContentResult' } } };
    widgetSetSelectedTab: { name: 'widgetSetSelectedTab'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetSetSelectedTabResult' } } };
    /**
     * Same answer type as noteUnpin above, reached from the side of the widget.
     */
    widgetUnpinNote: { name: 'widgetUnpinNote'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetUnpinNoteResult' } } };
    /**
     * For the arrangement of several widgets together, where widgetCustomize answers for a single
     * call with its own type.
     */
    widgetsArrange: { name: 'widgetsArrange'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetsArrangeResult' } } };
    workspaceChangePinnedContentPosition: { name: 'workspaceChangePinnedContentPosition'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceChangePinnedContentPositionResult' } } };
    workspaceCreate: { name: 'workspaceCreate'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceCreateResult' } } };
    workspaceInvite: { name: 'workspaceInvite'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceInviteResult' } } };
    workspaceJoin: { name: 'workspaceJoin'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceJoinResult' } } };
    workspaceLeave: { name: 'workspaceLeave'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceLeaveResult' } } };
    workspacePinnedContentsUpdate: { name: 'workspacePinnedContentsUpdate'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspacePinnedContentsUpdateResult' } } };
    workspaceRequestAccess: { name: 'workspaceRequestAccess'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceRequestAccessResult' } } };
    workspaceSetLayoutStyle: { name: 'workspaceSetLayoutStyle'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceSetLayoutStyleResult' } } };
    workspaceSetNoteDisplayOrder: { name: 'workspaceSetNoteDisplayOrder'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceSetNoteDisplayOrderResult' } } };
    workspaceSetNotebookDisplayOrder: { name: 'workspaceSetNotebookDisplayOrder'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceSetNotebookDisplayOrderResult' } } };
    workspaceSetViewed: { name: 'workspaceSetViewed'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceSetViewedResult' } } };
    workspaceUpdate: { name: 'workspaceUpdate'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceUpdateResult' } } };
  } };
  /**
   * The largest of the nodes. Many of its fields lead to other nodes or to whole lists, and a
   * query pays for each that it names. Lists of notes should keep to the scalars, such as label,
   * snippet, updated and thumbnailUrl, and leave content, attachments and memberships to the query
   * for the open note.
   */
  Note: { kind: 'OBJECT'; name: 'Note'; fields: {
    Attributes: { name: 'Attributes'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteAttributes' } } };
    /**
     * What the current user may do with this note. Read permission from here instead of working it
     * out from the memberships, whose links may be null.
     */
    CommandPolicy: { name: 'CommandPolicy'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteCommandPolicy' } } };
    allMemberships: { name: 'allMemberships'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    /**
     * Three fields give attachments: this plain list, childAttachments as a page with keys, and
     * inactiveAttachments apart. Attachment itself has an isActive flag, so check it where a
     * mixture could matter.
     */
    attachments: { name: 'attachments'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Attachment' } } } } };
    childAttachments: { name: 'childAttachments'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentListResult' } } };
    /**
     * Notes themselves, so each backup has the full set of fields, including its own
     * conflictBackups. Limit the depth in the query. The way back is sourceNote, which is
     * nullable.
     */
    conflictBackups: { name: 'conflictBackups'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    /**
     * The wrapper is required but the text inside isn't: content.content may be null. Check that
     * inner string, and contentDownloaded, before opening an editor on it, since an editor started
     * with an empty text could later save that emptiness over the note.
     */
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentBlob' } } };
    contentDownloaded: { name: 'contentDownloaded'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Widgets and not text handlers, whatever the name suggests. It is the other side of
     * contentProvider on Widget, where a widget names a Note, and being a list it allows several
     * widgets for one note.
     */
    contentHandler: { name: 'contentHandler'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Widget' } } } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    creator: { name: 'creator'; type: { name: 'Profile' } };
    /**
     * The time, if there is one, while inTrash is the required flag. For the question whether a
     * note is in the trash use inTrash, which can also be filtered on.
     */
    deleted: { name: 'deleted'; type: { name: 'Float' } };
    descendentTasks: { name: 'descendentTasks'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskListResult' } } };
    /**
     * Answers at once whether there is a reminder. The times are further in, under
     * Attributes.Reminder, and each of them may be null.
     */
    hasReminder: { name: 'hasReminder'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    inTrash: { name: 'inTrash'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    inactiveAttachments: { name: 'inactiveAttachments'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Attachment' } } } } };
    /**
     * Required but opaque: null isn't expected, yet nothing in the types tells what is in it. The
     * prefix marks it as internal, and shareCount is the field meant to be shown.
     */
    internal_shareCountProfiles: { name: 'internal_shareCountProfiles'; type: { kind: 'NON_NULL'; ofType: { name: 'JSON' } } };
    isExternal: { name: 'isExternal'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isMetadata: { name: 'isMetadata'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * An untitled note still has a label, since that is a required string. Use this flag to decide
     * whether to show a placeholder, and don't compare the label with some fixed text.
     */
    isUntitled: { name: 'isUntitled'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastEditor: { name: 'lastEditor'; type: { name: 'Profile' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * A bare list, next to two paged ones: allMemberships and ownMemberships. The names suggest
     * different reach, so don't take one for another to save a request.
     */
    memberships: { name: 'memberships'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } } } };
    /**
     * May be null, so a note without this companion object is normal. The task groups listed in it
     * are strings, whereas taskGroups on the note gives objects.
     */
    noteContentInfo: { name: 'noteContentInfo'; type: { name: 'NoteContentInfo' } };
    /**
     * The four limits on a note, with noteSizeMax, resourceSizeMax and uploadLimit, are nullable.
     * Null means no figure supplied. Compared as a number it acts as 0, and every file would then
     * be too large.
     */
    noteResourceCountMax: { name: 'noteResourceCountMax'; type: { name: 'Float' } };
    noteSizeMax: { name: 'noteSizeMax'; type: { name: 'Float' } };
    ownMemberships: { name: 'ownMemberships'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * A note can sit in a notebook or straight in a workspace. Only id, label and type are common
     * to both, and any other field must be asked for in a fragment. Null is possible as well.
     */
    parent: { name: 'parent'; type: { name: 'Notebook_Workspace' } };
    reminderIsDone: { name: 'reminderIsDone'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    resourceSizeMax: { name: 'resourceSizeMax'; type: { name: 'Float' } };
    shareCount: { name: 'shareCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Null where there is no address to give. shareUrlPlaceholder is the required one, so don't
     * fall back from one to the other without making clear which is shown.
     */
    shareUrl: { name: 'shareUrl'; type: { name: 'String' } };
    shareUrlPlaceholder: { name: 'shareUrlPlaceholder'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    shortcut: { name: 'shortcut'; type: { name: 'Shortcut' } };
    /**
     * Nullable, while the snippet of a Thread or an Invitation is required. A shared list row must
     * allow for the null.
     */
    snippet: { name: 'snippet'; type: { name: 'String' } };
    /**
     * Present on a backup, it points to the note the backup belongs to. Since sourceNote is also a
     * filter key, the backups of one note can be found by matching it with a node reference.
     */
    sourceNote: { name: 'sourceNote'; type: { name: 'Note' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    tags: { name: 'tags'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Tag' } } } } };
    /**
     * Nullable list of TaskGroupResult, each with its own tasks. The tasks field below gives them
     * ungrouped in a list that can't be null, so it is the simpler choice where groups don't
     * matter.
     */
    taskGroups: { name: 'taskGroups'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'TaskGroupResult' } } } };
    taskUserSettingsForDefaultNote: { name: 'taskUserSettingsForDefaultNote'; type: { name: 'TaskUserSettings' } };
    /**
     * Compare descendentTasks, which is the paged form. This one has no keys to go on from.
     */
    tasks: { name: 'tasks'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Task' } } } } };
    thumbnailUrl: { name: 'thumbnailUrl'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Note' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    uploadLimit: { name: 'uploadLimit'; type: { name: 'Float' } };
    /**
     * Nullable time or amount: the types say only Float, so check how it is used before formatting
     * it as a date.
     */
    uploaded: { name: 'uploaded'; type: { name: 'Float' } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Groups the less used properties into five required objects and two nullable scalars. Since the
   * objects are always there, a path such as Attributes.Reminder.reminderTime needs a check only
   * at its last step.
   */
  NoteAttributes: { kind: 'OBJECT'; name: 'NoteAttributes'; fields: {
    Editor: { name: 'Editor'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteAttributesEditor' } } };
    Location: { name: 'Location'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteAttributesLocation' } } };
    Reminder: { name: 'Reminder'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteAttributesReminder' } } };
    Share: { name: 'Share'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteAttributesShare' } } };
    Source: { name: 'Source'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteAttributesSource' } } };
    /**
     * Null for a note without a class. It is set by a mutation of its own, noteSetContentClass,
     * and not together with the content.
     */
    contentClass: { name: 'contentClass'; type: { name: 'String' } };
    subjectDate: { name: 'subjectDate'; type: { name: 'Float' } };
  } };
  /**
   * Free strings and not Profiles. The linked people are creator and lastEditor on the note
   * itself, and the two sets needn't agree.
   */
  NoteAttributesEditor: { kind: 'OBJECT'; name: 'NoteAttributesEditor'; fields: {
    author: { name: 'author'; type: { name: 'String' } };
    lastEditedBy: { name: 'lastEditedBy'; type: { name: 'String' } };
  } };
  /**
   * Has a placeName besides the coordinates, set by its own mutation noteSetPlaceName. A name can
   * exist without coordinates and the other way round, so test each.
   */
  NoteAttributesLocation: { kind: 'OBJECT'; name: 'NoteAttributesLocation'; fields: {
    altitude: { name: 'altitude'; type: { name: 'Float' } };
    latitude: { name: 'latitude'; type: { name: 'Float' } };
    longitude: { name: 'longitude'; type: { name: 'Float' } };
    placeName: { name: 'placeName'; type: { name: 'String' } };
  } };
  /**
   * Three independent nullable numbers. A reminder can be done, ordered or timed in any mixture as
   * far as the types go, which is why Note has the plain flags hasReminder and reminderIsDone as
   * well.
   */
  NoteAttributesReminder: { kind: 'OBJECT'; name: 'NoteAttributesReminder'; fields: {
    reminderDoneTime: { name: 'reminderDoneTime'; type: { name: 'Float' } };
    /**
     * A sort position and also a sort key for notes. Null must be given a place when sorting in
     * memory, or it mixes with rows that have position 0.
     */
    reminderOrder: { name: 'reminderOrder'; type: { name: 'Float' } };
    reminderTime: { name: 'reminderTime'; type: { name: 'Float' } };
  } };
  NoteAttributesShare: { kind: 'OBJECT'; name: 'NoteAttributesShare'; fields: {
    shareDate: { name: 'shareDate'; type: { name: 'Float' } };
    /**
     * Nullable, so the absence of an answer is possible. Show the sharing state only on a strict
     * true.
     */
    sharedWithBusiness: { name: 'sharedWithBusiness'; type: { name: 'Boolean' } };
  } };
  /**
   * The filter enum for notes offers 'source' directly, although in the note it is reached as
   * Attributes.Source.source. Filter names and paths are different things.
   */
  NoteAttributesSource: { kind: 'OBJECT'; name: 'NoteAttributesSource'; fields: {
    source: { name: 'source'; type: { name: 'String' } };
    sourceApplication: { name: 'sourceApplication'; type: { name: 'String' } };
    sourceURL: { name: 'sourceURL'; type: { name: 'String' } };
  } };
  /**
   * No success here. isOffline explains why didUpdate may be false, so look at both: false for
   * both means the check was made and nothing changed.
   */
  NoteCheckForUpdatesResult: { kind: 'OBJECT'; name: 'NoteCheckForUpdatesResult'; fields: {
    didUpdate: { name: 'didUpdate'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isOffline: { name: 'isOffline'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteClearReminderResult: { kind: 'OBJECT'; name: 'NoteClearReminderResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Fourteen flags for notes only. FolderCommandPolicy has a few of the same names, such as
   * canMove and canShare, but isn't the same type. Moving to trash, restoring from it and
   * expunging are three separate permissions, so one can't be inferred from another.
   */
  NoteCommandPolicy: { kind: 'OBJECT'; name: 'NoteCommandPolicy'; fields: {
    canCreateTag: { name: 'canCreateTag'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canDuplicate: { name: 'canDuplicate'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Apart from canEditLabel and canUpdateMetadata. A user may be barred from the text and yet
     * allowed to change the title, so don't disable the whole editor on this one flag.
     */
    canEditContent: { name: 'canEditContent'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canEditLabel: { name: 'canEditLabel'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canEmail: { name: 'canEmail'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canExpunge: { name: 'canExpunge'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canMove: { name: 'canMove'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canMoveToTrash: { name: 'canMoveToTrash'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canRestoreFromTrash: { name: 'canRestoreFromTrash'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canSeeVersionHistory: { name: 'canSeeVersionHistory'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canShare: { name: 'canShare'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Separate from canShare: sharing with people and making a public link need two checks.
     */
    canSharePublicly: { name: 'canSharePublicly'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canTag: { name: 'canTag'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    canUpdateMetadata: { name: 'canUpdateMetadata'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Like BlobWithContent but with an editSequenceNumber, which noteSetContent also returns. hash
   * and the number are two ways to notice a change, and both are required.
   */
  NoteContentBlob: { kind: 'OBJECT'; name: 'NoteContentBlob'; fields: {
    /**
     * Null here while hash and size are filled in describes a text that is known but not at hand.
     * Treat that as not loaded, never as an empty note.
     */
    content: { name: 'content'; type: { name: 'String' } };
    editSequenceNumber: { name: 'editSequenceNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * A companion node of a note, linked through parent, for what belongs to its content, such as
   * the ids of task groups. As it is a node it has its own version and updated time, which can
   * differ from the note's.
   */
  NoteContentInfo: { kind: 'OBJECT'; name: 'NoteContentInfo'; fields: {
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    parent: { name: 'parent'; type: { name: 'Note' } };
    sourceOfChange: { name: 'sourceOfChange'; type: { name: 'String' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    /**
     * Two lists of strings, this one and taskGroups, both nullable and each with its own meaning.
     * They have the same type, so passing the wrong one isn't noticed by the compiler.
     */
    taskGroupNoteLevelIDs: { name: 'taskGroupNoteLevelIDs'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    taskGroups: { name: 'taskGroups'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfo' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  NoteContentInfoFilter: { kind: 'INPUT_OBJECT'; name: 'NoteContentInfoFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfoFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * The only key is the note. A look-up is written as field: 'parent' with match: { node: { id,
   * type: 'Note' } }.
   */
  NoteContentInfoFilterField: { name: 'NoteContentInfoFilterField'; enumValues: 'parent' };
  NoteContentInfoListResult: { kind: 'OBJECT'; name: 'NoteContentInfoListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfo' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  NoteContentInfoSort: { kind: 'INPUT_OBJECT'; name: 'NoteContentInfoSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfoSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  NoteContentInfoSortField: { name: 'NoteContentInfoSortField'; enumValues: 'parent' };
  /**
   * For copying and for moving alike. lacksFile is required beside success, so an operation can
   * succeed and still say that a file was missing. Show that case to the user instead of stopping
   * at success.
   */
  NoteCopyResult: { kind: 'OBJECT'; name: 'NoteCopyResult'; fields: {
    lacksFile: { name: 'lacksFile'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteCreateResult: { kind: 'OBJECT'; name: 'NoteCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Trash and removal are different steps: this answers noteDelete, while NoteExpungeResult
   * answers noteExpunge. The two shapes are equal, so the compiler won't catch a handler attached
   * to the wrong one.
   */
  NoteDeleteResult: { kind: 'OBJECT'; name: 'NoteDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteExpungeResult: { kind: 'OBJECT'; name: 'NoteExpungeResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteFilter: { kind: 'INPUT_OBJECT'; name: 'NoteFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Some keys have no field of that name on Note. containerStack and containerWorkspace exist only
   * as keys, while reminderOrder, reminderTime and source live deeper, under Attributes. A generic
   * table that takes a column name as a filter key will therefore fail for some and miss others.
   */
  NoteFilterField: { name: 'NoteFilterField'; enumValues: 'containerStack' | 'containerWorkspace' | 'created' | 'deleted' | 'hasReminder' | 'inTrash' | 'label' | 'parent' | 'reminderIsDone' | 'reminderOrder' | 'reminderTime' | 'source' | 'sourceNote' | 'tags' | 'updated' };
  /**
   * A set of its own with fourteen layouts. It shares a few words with ClientType, such as 'MAC'
   * and 'WEB', but has no 'WINDOWS', so the client type can't be passed through.
   */
  NoteHistoryUrl_layout: { name: 'NoteHistoryUrl_layout'; enumValues: 'ANDROID' | 'APP' | 'EMBED' | 'IPAD' | 'IPHONE' | 'MAC' | 'MICRO' | 'MOBILE' | 'NATIVEEMBED' | 'OAUTHMICRO' | 'SMALL' | 'WEB' | 'WEBEMBED' | 'WP7' };
  NoteInviteResult: { kind: 'OBJECT'; name: 'NoteInviteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Same three levels as NotebookInvite_privilege and WorkspaceInvite_privilege under another
   * name. One picker can serve all three forms, with the type name chosen in each query.
   */
  NoteInvite_privilege: { name: 'NoteInvite_privilege'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  /**
   * Answers isKept and not success, so a helper that reads success from mutation answers would get
   * undefined here and report a failure.
   */
  NoteKeepDraftResult: { kind: 'OBJECT'; name: 'NoteKeepDraftResult'; fields: {
    isKept: { name: 'isKept'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * A page of notes, used for the trash, for reminders, for a parent and for backups. Cached pages
   * must be kept apart by query and arguments, since the type alone doesn't tell which list a page
   * is part of.
   */
  NoteListResult: { kind: 'OBJECT'; name: 'NoteListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  NoteMoveInternalResult: { kind: 'OBJECT'; name: 'NoteMoveInternalResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * result is required here but the mutation notePin is nullable. WidgetUnpinNoteResult has it the
   * other way round.
   */
  NotePinResult: { kind: 'OBJECT'; name: 'NotePinResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteRestoreResult: { kind: 'OBJECT'; name: 'NoteRestoreResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSendByEmailResult: { kind: 'OBJECT'; name: 'NoteSendByEmailResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetApplicationDataEntryResult: { kind: 'OBJECT'; name: 'NoteSetApplicationDataEntryResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetContentClassResult: { kind: 'OBJECT'; name: 'NoteSetContentClassResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * editSequenceNumber may be null even with success true, so keep the last known number when none
   * comes back. result is a required string.
   */
  NoteSetContentResult: { kind: 'OBJECT'; name: 'NoteSetContentResult'; fields: {
    editSequenceNumber: { name: 'editSequenceNumber'; type: { name: 'Float' } };
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetCreatedResult: { kind: 'OBJECT'; name: 'NoteSetCreatedResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetLabelResult: { kind: 'OBJECT'; name: 'NoteSetLabelResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetLocationResult: { kind: 'OBJECT'; name: 'NoteSetLocationResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetPlaceNameResult: { kind: 'OBJECT'; name: 'NoteSetPlaceNameResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetReminderDoneResult: { kind: 'OBJECT'; name: 'NoteSetReminderDoneResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * The position within a reminder list, changed apart from the reminder's time and its done
   * state. Three mutations, noteSetReminder, noteSetReminderDone and noteSetReminderOrder, each
   * have an answer of the same shape.
   */
  NoteSetReminderOrderResult: { kind: 'OBJECT'; name: 'NoteSetReminderOrderResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetReminderResult: { kind: 'OBJECT'; name: 'NoteSetReminderResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * The answer's string is nullable, so a public address isn't sure to be in it. Note.shareUrl is
   * the field declared for that.
   */
  NoteSetSharePublicResult: { kind: 'OBJECT'; name: 'NoteSetSharePublicResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetSourceResult: { kind: 'OBJECT'; name: 'NoteSetSourceResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSetSubjectDateResult: { kind: 'OBJECT'; name: 'NoteSetSubjectDateResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NoteSort: { kind: 'INPUT_OBJECT'; name: 'NoteSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * Must go with NoteFilterField: both list the same fifteen keys. Sorting by tags or by a link is
   * allowed by the type, but what order that gives can't be read from here.
   */
  NoteSortField: { name: 'NoteSortField'; enumValues: 'containerStack' | 'containerWorkspace' | 'created' | 'deleted' | 'hasReminder' | 'inTrash' | 'label' | 'parent' | 'reminderIsDone' | 'reminderOrder' | 'reminderTime' | 'source' | 'sourceNote' | 'tags' | 'updated' };
  /**
   * The draft itself, in three nullable strings and with no flag. All null is how the types let it
   * say that there was no draft, so test text against null and not for truthiness, since an
   * emptied note is also a draft.
   */
  NoteTakeDraftResult: { kind: 'OBJECT'; name: 'NoteTakeDraftResult'; fields: {
    /**
     * Lets the draft be compared with the content's hash, to see whether the note has changed
     * since the draft was made. Being nullable it can't always settle the matter.
     */
    hash: { name: 'hash'; type: { name: 'String' } };
    label: { name: 'label'; type: { name: 'String' } };
    text: { name: 'text'; type: { name: 'String' } };
  } };
  NoteUnlinkConflictBackupResult: { kind: 'OBJECT'; name: 'NoteUnlinkConflictBackupResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * A notebook may lie in a workspace, through parent, and in a stack, through stack. Both links
   * are nullable and have required flags beside them, inWorkspace and hasStack. Lists of notebooks
   * should use the flags, and follow the links only where a label is to be shown.
   */
  Notebook: { kind: 'OBJECT'; name: 'Notebook'; fields: {
    /**
     * The folder policy and not the note policy, so the permission to change text isn't found
     * here.
     */
    CommandPolicy: { name: 'CommandPolicy'; type: { kind: 'NON_NULL'; ofType: { name: 'FolderCommandPolicy' } } };
    allMemberships: { name: 'allMemberships'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    children: { name: 'children'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    /**
     * A number that spares fetching children to count them. It is also a sort and filter key,
     * which a count made on the client couldn't be.
     */
    childrenCount: { name: 'childrenCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Kept apart from children, so emptying or showing the trash of one notebook doesn't require
     * filtering its notes.
     */
    childrenInTrash: { name: 'childrenInTrash'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    /**
     * Nullable, whereas the same flag on Note is required. Null says the state isn't known, so
     * don't announce the notebook as ready offline unless it is strictly true.
     */
    contentDownloaded: { name: 'contentDownloaded'; type: { name: 'Boolean' } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    creator: { name: 'creator'; type: { name: 'Profile' } };
    /**
     * A number and not a colour string, and possibly null. It needs a mapping before it can be
     * used in a style.
     */
    displayColor: { name: 'displayColor'; type: { name: 'Float' } };
    hasStack: { name: 'hasStack'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    inWorkspace: { name: 'inWorkspace'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Opaque, nullable and internal by name, together with internal_membershipsAcceptStatus.
     * internal_shareCountProfiles is the required one of the three.
     */
    internal_linkedNotebookParams: { name: 'internal_linkedNotebookParams'; type: { name: 'JSON' } };
    internal_membershipsAcceptStatus: { name: 'internal_membershipsAcceptStatus'; type: { name: 'JSON' } };
    internal_shareCountProfiles: { name: 'internal_shareCountProfiles'; type: { kind: 'NON_NULL'; ofType: { name: 'JSON' } } };
    isExternal: { name: 'isExternal'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Part of a notebook may be all that the user can see. Check this before presenting
     * childrenCount or the notes as complete.
     */
    isPartialNotebook: { name: 'isPartialNotebook'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Publishing is a state apart from membership, changed by notebookPublish and
     * notebookUnpublish.
     */
    isPublished: { name: 'isPublished'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastEditor: { name: 'lastEditor'; type: { name: 'Profile' } };
    /**
     * Besides the required updated there is this nullable one. Fall back to updated and not to 0,
     * which would sort the notebook as the oldest.
     */
    lastUpdated: { name: 'lastUpdated'; type: { name: 'Float' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * The wish to have it offline, where contentDownloaded tells the state reached. Both are
     * needed to show progress: marked and not yet downloaded is the case in between.
     */
    markedForOffline: { name: 'markedForOffline'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    memberships: { name: 'memberships'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } } } };
    /**
     * Strings in a list, so the order is an explicit sequence. A null list means none is set. When
     * applying it, allow for notes that the list doesn't name and for names that no longer match a
     * note.
     */
    noteDisplayOrder: { name: 'noteDisplayOrder'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    ownMemberships: { name: 'ownMemberships'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    parent: { name: 'parent'; type: { name: 'Workspace' } };
    /**
     * Separate switches for mail and for notices in the app, each with a mutation of its own.
     */
    reminderNotifyEmail: { name: 'reminderNotifyEmail'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    reminderNotifyInApp: { name: 'reminderNotifyInApp'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    shareCount: { name: 'shareCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    shortcut: { name: 'shortcut'; type: { name: 'Shortcut' } };
    stack: { name: 'stack'; type: { name: 'Stack' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Notebook' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * The reverse of defaultNotebook on User. A notebook for which this isn't null is someone's
     * default, which matters before deletion. userForUserNotebook is the reverse of userNotebook.
     */
    userForDefaultNotebook: { name: 'userForDefaultNotebook'; type: { name: 'User' } };
    userForUserNotebook: { name: 'userForUserNotebook'; type: { name: 'User' } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  NotebookAcceptInviteResult: { kind: 'OBJECT'; name: 'NotebookAcceptInviteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookChangeEmailReminderSettingResult: { kind: 'OBJECT'; name: 'NotebookChangeEmailReminderSettingResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookChangeInAppReminderSettingResult: { kind: 'OBJECT'; name: 'NotebookChangeInAppReminderSettingResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * On success the required string is what there is to find the new notebook by. Compare
   * NotebookDeleteResult, where it may be null.
   */
  NotebookCreateResult: { kind: 'OBJECT'; name: 'NotebookCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookDeleteResult: { kind: 'OBJECT'; name: 'NotebookDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Only one field per filter entry. To ask for notebooks without a stack and with a certain label
   * takes two entries, if the query accepts a list of them.
   */
  NotebookFilter: { kind: 'INPUT_OBJECT'; name: 'NotebookFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * contentDownloaded and markedForOffline can both be used as keys, so the notebooks still to be
   * fetched can be selected by the data layer.
   */
  NotebookFilterField: { name: 'NotebookFilterField'; enumValues: 'childrenCount' | 'contentDownloaded' | 'created' | 'creator' | 'hasStack' | 'label' | 'markedForOffline' | 'parent' | 'stack' | 'updated' };
  NotebookInviteResult: { kind: 'OBJECT'; name: 'NotebookInviteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookInvite_privilege: { name: 'NotebookInvite_privilege'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  NotebookLeaveResult: { kind: 'OBJECT'; name: 'NotebookLeaveResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Several queries return this, among them NotebooksInStack and NotebooksInWorkspace.
   * NotebooksParents and NotebooksStacks do so too, so their rows are notebooks and not the
   * workspaces or stacks that the names may suggest.
   */
  NotebookListResult: { kind: 'OBJECT'; name: 'NotebookListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Notebook' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Moving into a workspace and taking out of one are two mutations with separate answers. The
   * notebook's new parent isn't part of either.
   */
  NotebookMoveToWorkspaceResult: { kind: 'OBJECT'; name: 'NotebookMoveToWorkspaceResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookRemoveFromWorkspaceResult: { kind: 'OBJECT'; name: 'NotebookRemoveFromWorkspaceResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookRenameResult: { kind: 'OBJECT'; name: 'NotebookRenameResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookSetAsDefaultResult: { kind: 'OBJECT'; name: 'NotebookSetAsDefaultResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookSetDisplayColorResult: { kind: 'OBJECT'; name: 'NotebookSetDisplayColorResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Success of storing an order. The order itself isn't returned, so keep the one that was sent
   * until the notebook is read again.
   */
  NotebookSetNoteDisplayOrderResult: { kind: 'OBJECT'; name: 'NotebookSetNoteDisplayOrderResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotebookSort: { kind: 'INPUT_OBJECT'; name: 'NotebookSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  NotebookSortField: { name: 'NotebookSortField'; enumValues: 'childrenCount' | 'contentDownloaded' | 'created' | 'creator' | 'hasStack' | 'label' | 'markedForOffline' | 'parent' | 'stack' | 'updated' };
  NotebookUnpublishResult: { kind: 'OBJECT'; name: 'NotebookUnpublishResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * A narrow choice of two, though NotebookSortField has ten. A column that can be sorted in one
   * view may not be available in another.
   */
  NotebooksOrderBy: { name: 'NotebooksOrderBy'; enumValues: 'label' | 'updated' };
  /**
   * State of a lock on a note. Several people may be looking, in viewerIds, while at most one
   * holds it, in lockHolderId. A null holder means the lock is free as far as this answer tells.
   */
  Notelock: { kind: 'OBJECT'; name: 'Notelock'; fields: {
    /**
     * Sent along with the deadlines, so that times can be compared within the answer instead of
     * with the clock of this machine, which may be wrong. It is nullable, so a fallback is needed.
     */
    currentTime: { name: 'currentTime'; type: { name: 'Float' } };
    /**
     * Required, and to be looked at before editing: holding the lock doesn't mean that the text on
     * the screen is the latest.
     */
    isNoteStale: { name: 'isNoteStale'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    lockHolderId: { name: 'lockHolderId'; type: { name: 'String' } };
    /**
     * Null if there is nothing to renew. A renewal has to be planned for some time before this
     * value and not for the value itself, because the request takes time too.
     */
    lockRenewBy: { name: 'lockRenewBy'; type: { name: 'Float' } };
    viewIdleExpiration: { name: 'viewIdleExpiration'; type: { name: 'Float' } };
    viewerIds: { name: 'viewerIds'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
  } };
  /**
   * Field for field the same as Notelock. The difference is in the use: notelockAcquire may return
   * null for it. TypeScript treats the two as equal in shape, but fragments written on one type
   * name don't apply to the other.
   */
  NotelockOrNull: { kind: 'OBJECT'; name: 'NotelockOrNull'; fields: {
    currentTime: { name: 'currentTime'; type: { name: 'Float' } };
    isNoteStale: { name: 'isNoteStale'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    lockHolderId: { name: 'lockHolderId'; type: { name: 'String' } };
    lockRenewBy: { name: 'lockRenewBy'; type: { name: 'Float' } };
    viewIdleExpiration: { name: 'viewIdleExpiration'; type: { name: 'Float' } };
    viewerIds: { name: 'viewerIds'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
  } };
  /**
   * leftOut counts the notes that weren't removed, so success true with leftOut 2 is a partial
   * result. Tell the user about those instead of clearing the whole selection.
   */
  NotesExpungeResult: { kind: 'OBJECT'; name: 'NotesExpungeResult'; fields: {
    leftOut: { name: 'leftOut'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  NotesInParentOrderBy: { name: 'NotesInParentOrderBy'; enumValues: 'created' | 'label' | 'updated' };
  /**
   * All three orders for notes offer 'created', 'label' and 'updated'. The time of deletion isn't
   * among them, although NoteSortField has 'deleted', so a trash sorted by that needs the general
   * list.
   */
  NotesInTrashOrderBy: { name: 'NotesInTrashOrderBy'; enumValues: 'created' | 'label' | 'updated' };
  NotesNotInTrashOrderBy: { name: 'NotesNotInTrashOrderBy'; enumValues: 'created' | 'label' | 'updated' };
  /**
   * Six offsets in words, some before, one after and one at the end. To turn them into times both
   * start and end of an event are needed, since 'AT_END' refers to the end. Give it a table:
   * FIVE_BEFORE -5, TEN_BEFORE -10, THIRTY_BEFORE -30, FIVE_AFTER 5, AT_START 0.
   */
  NotificationOptions: { name: 'NotificationOptions'; enumValues: 'AT_END' | 'AT_START' | 'FIVE_AFTER' | 'FIVE_BEFORE' | 'TEN_BEFORE' | 'THIRTY_BEFORE' };
  /**
   * Same members as ServiceProvider further down. They are two types to GraphQL, so a login and a
   * link to an outside account declare their variables differently even if the value is the same.
   */
  OAuthProvider: { name: 'OAuthProvider'; enumValues: 'APPLE' | 'FACEBOOK' | 'GOOGLE' };
  /**
   * A pin can hold either a node, through entity, or an address, through uri, and both may be
   * null. Handle four cases: one, the other, both and neither. It isn't a node itself: pinID
   * identifies it and there is no id.
   */
  PinnedContent: { kind: 'OBJECT'; name: 'PinnedContent'; fields: {
    created: { name: 'created'; type: { name: 'Float' } };
    /**
     * Declared with the full GraphNode interface, so the types allow any of its possibleTypes.
     * Give unknown kinds a plain look based on label.
     */
    entity: { name: 'entity'; type: { name: 'GraphNode' } };
    /**
     * Nullable here, but required on the node that entity points to. That makes entity.label a
     * sound fallback whenever there is an entity.
     */
    label: { name: 'label'; type: { name: 'String' } };
    pinID: { name: 'pinID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A number, whereas widgets, tasks and shortcuts order themselves by strings such as
     * sortWeight and sortOrder. The comparison functions aren't interchangeable: with numbers
     * subtract, with strings compare.
     */
    sortIndex: { name: 'sortIndex'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    updated: { name: 'updated'; type: { name: 'Float' } };
    uri: { name: 'uri'; type: { name: 'String' } };
  } };
  /**
   * A node with one payload, preferences, which is nullable JSON. Merging a change into it needs
   * the present value first, because writing only the changed part may lose the others.
   */
  Preferences: { kind: 'OBJECT'; name: 'Preferences'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    preferences: { name: 'preferences'; type: { name: 'JSON' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Preferences' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * A person or address as the user sees them. One person may have several profiles, joined
   * through parent, rootID and relatedIdentities, so a list of people should gather by rootID to
   * avoid showing someone twice.
   */
  Profile: { kind: 'OBJECT'; name: 'Profile'; fields: {
    email: { name: 'email'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    internal_source: { name: 'internal_source'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Nullable number, apart from the string id. A profile need not belong to an account, so don't
     * use it as a key.
     */
    internal_userId: { name: 'internal_userId'; type: { name: 'Float' } };
    /**
     * Nullable, in contrast to the other flags here. Only a strict true should hide someone. The
     * mutation is profileUpdateBlockStatus.
     */
    isBlocked: { name: 'isBlocked'; type: { name: 'Boolean' } };
    isConnected: { name: 'isConnected'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * Also a filter key, which makes it possible to fetch one row per person instead of removing
     * doubles afterwards.
     */
    isRootProfile: { name: 'isRootProfile'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isSameBusiness: { name: 'isSameBusiness'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    name: { name: 'name'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Refers to another Profile, so the chain may have several steps. rootID gives the end of it
     * without walking, and it is never null.
     */
    parent: { name: 'parent'; type: { name: 'Profile' } };
    /**
     * Useful in building a cache key for the picture: photoUrl might stay the same when the
     * picture changes. Both are nullable.
     */
    photoLastUpdated: { name: 'photoLastUpdated'; type: { name: 'Float' } };
    photoUrl: { name: 'photoUrl'; type: { name: 'String' } };
    /**
     * Full Profile objects that have this field in turn. Ask for a flat selection inside it.
     */
    relatedIdentities: { name: 'relatedIdentities'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Profile' } } } } };
    rootID: { name: 'rootID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    status: { name: 'status'; type: { name: 'ProfileStatus' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Profile' } } };
    username: { name: 'username'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ProfileFilter: { kind: 'INPUT_OBJECT'; name: 'ProfileFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ProfileFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * email isn't offered as a key, though label and username are. A search by address has to be
   * done another way.
   */
  ProfileFilterField: { name: 'ProfileFilterField'; enumValues: 'isRootProfile' | 'isSameBusiness' | 'label' | 'username' };
  ProfileListResult: { kind: 'OBJECT'; name: 'ProfileListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Profile' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ProfileSort: { kind: 'INPUT_OBJECT'; name: 'ProfileSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ProfileSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  ProfileSortField: { name: 'ProfileSortField'; enumValues: 'isRootProfile' | 'isSameBusiness' | 'label' | 'username' };
  /**
   * Two values and nullable on Profile. Don't treat null as 'INACTIVE', or profiles without a
   * status would be greyed out.
   */
  ProfileStatus: { name: 'ProfileStatus'; enumValues: 'ACTIVE' | 'INACTIVE' };
  ProfileUpdateBlockStatusResult: { kind: 'OBJECT'; name: 'ProfileUpdateBlockStatusResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Counts how often something has been shown and whether the user has opted out. Check optedOut
   * first: a low shownCount doesn't allow showing it again after that.
   */
  Promotion: { kind: 'OBJECT'; name: 'Promotion'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    optedOut: { name: 'optedOut'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    shownCount: { name: 'shownCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    /**
     * Required, so a promotion that was never shown has a number here too. Use shownCount equal to
     * 0 to recognise that case.
     */
    timeLastShown: { name: 'timeLastShown'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Promotion' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  PromotionFilter: { kind: 'INPUT_OBJECT'; name: 'PromotionFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'PromotionFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * The opt-out can't be filtered on, only the count. Rows that are opted out have to be dropped
   * after reading.
   */
  PromotionFilterField: { name: 'PromotionFilterField'; enumValues: 'shownCount' };
  PromotionListResult: { kind: 'OBJECT'; name: 'PromotionListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Promotion' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Marking as shown and opting out are two mutations. Send the first when the promotion is really
   * visible, because it feeds the count that limits repeats.
   */
  PromotionMarkShownResult: { kind: 'OBJECT'; name: 'PromotionMarkShownResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  PromotionOptOutResult: { kind: 'OBJECT'; name: 'PromotionOptOutResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  PromotionSort: { kind: 'INPUT_OBJECT'; name: 'PromotionSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'PromotionSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  PromotionSortField: { name: 'PromotionSortField'; enumValues: 'shownCount' };
  /**
   * Simpler than the other filters: a field and a search text, without match or range. The text
   * may be null, and then only the field is given.
   */
  PublishedNotebookFilter: { kind: 'INPUT_OBJECT'; name: 'PublishedNotebookFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'PublishedNotebooksFilterField' } }; defaultValue: null }, { name: 'search'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * In spite of its name this is one row and not a list. The query PublishedNotebookList returns a
   * nullable list of these, with no page keys around it. The type and the query field have the
   * same name, which is easy to confuse when reading a fragment.
   */
  PublishedNotebookList: { kind: 'OBJECT'; name: 'PublishedNotebookList'; fields: {
    /**
     * Uses the enum whose key is accessStatus in lower case, with the two values 'MEMBER' and
     * 'OPEN'. WorkspaceAccessStatus has four, so a badge for workspaces knows more states than are
     * needed here.
     */
    accessStatus: { name: 'accessStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'accessStatus' } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    description: { name: 'description'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    membersCount: { name: 'membersCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    notesCount: { name: 'notesCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Ids as strings and not links, for owner and workspace both, and both may be null. A name has
     * to be looked up separately.
     */
    ownerID: { name: 'ownerID'; type: { name: 'String' } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    workspaceID: { name: 'workspaceID'; type: { name: 'String' } };
  } };
  PublishedNotebookSort: { kind: 'INPUT_OBJECT'; name: 'PublishedNotebookSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'PublishedNotebooksSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  PublishedNotebooksFilterField: { name: 'PublishedNotebooksFilterField'; enumValues: 'description' | 'label' };
  /**
   * Sorting offers accessStatus but not the counts, so the most used notebooks can't be asked for
   * first.
   */
  PublishedNotebooksSortField: { name: 'PublishedNotebooksSortField'; enumValues: 'accessStatus' | 'created' | 'label' | 'updated' };
  /**
   * The root of all reads. As in Mutation, arguments aren't recorded. Fields named like a type,
   * such as Note, return one object, while those ending in List or in a plural return pages. The
   * sibling fields of a query don't depend on each other and may be resolved in any order, so none
   * may rely on another's effect.
   */
  Query: { kind: 'OBJECT'; name: 'Query'; fields: {
    /**
     * Non-null here, but nullable when reached through User.accountLimits. The null check depends
     * on the route that was taken.
     */
    AccountLimits: { name: 'AccountLimits'; type: { kind: 'NON_NULL'; ofType: { name: 'AccountLimits' } } };
    /**
     * A bare Boolean with no selection beneath. additionKeep gives the same kind of answer under
     * isDone.
     */
    AdditionIsDone: { name: 'AdditionIsDone'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    /**
     * The whole hierarchy in one list with no paging, so with many tags it is a large answer. Ask
     * for only the fields that the tree needs.
     */
    AllTagsWithHierarchy: { name: 'AllTagsWithHierarchy'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'AllTagsHierarchy' } } } } };
    Attachment: { name: 'Attachment'; type: { kind: 'NON_NULL'; ofType: { name: 'Attachment' } } };
    AttachmentList: { name: 'AttachmentList'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentListResult' } } };
    AttachmentsInNote: { name: 'AttachmentsInNote'; type: { kind: 'NON_NULL'; ofType: { name: 'AttachmentListResult' } } };
    BetaFeature: { name: 'BetaFeature'; type: { kind: 'NON_NULL'; ofType: { name: 'BetaFeature' } } };
    BetaFeatureList: { name: 'BetaFeatureList'; type: { kind: 'NON_NULL'; ofType: { name: 'BetaFeatureListResult' } } };
    BetaFeatures: { name: 'BetaFeatures'; type: { kind: 'NON_NULL'; ofType: { name: 'BetaFeatureListResult' } } };
    Board: { name: 'Board'; type: { kind: 'NON_NULL'; ofType: { name: 'Board' } } };
    BoardList: { name: 'BoardList'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardListResult' } } };
    CEDataForTemplates: { name: 'CEDataForTemplates'; type: { kind: 'NON_NULL'; ofType: { name: 'CEDataForTemplates' } } };
    CadenzoProps: { name: 'CadenzoProps'; type: { kind: 'NON_NULL'; ofType: { name: 'CadenzoProps' } } };
    ContentConflictsInWidget: { name: 'ContentConflictsInWidget'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflictListResult' } } };
    /**
     * Singular in the type and plural in the field: CrossPromotionsInfo returns
     * CrossPromotionInfo. It is nullable, as one of the few capitalised fields that are.
     */
    CrossPromotionsInfo: { name: 'CrossPromotionsInfo'; type: { name: 'CrossPromotionInfo' } };
    DashboardsData: { name: 'DashboardsData'; type: { kind: 'NON_NULL'; ofType: { name: 'DashboardsData' } } };
    DataForQualtrics: { name: 'DataForQualtrics'; type: { kind: 'NON_NULL'; ofType: { name: 'DataForQualtrics' } } };
    FormDrafts: { name: 'FormDrafts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'FormDraft' } } } } };
    HasPendingMutations: { name: 'HasPendingMutations'; type: { kind: 'NON_NULL'; ofType: { name: 'HasPendingMutations' } } };
    HomeBoards: { name: 'HomeBoards'; type: { kind: 'NON_NULL'; ofType: { name: 'BoardListResult' } } };
    Invitation: { name: 'Invitation'; type: { kind: 'NON_NULL'; ofType: { name: 'Invitation' } } };
    InvitationList: { name: 'InvitationList'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationListResult' } } };
    InvitationsForMe: { name: 'InvitationsForMe'; type: { kind: 'NON_NULL'; ofType: { name: 'InvitationListResult' } } };
    /**
     * The short way to ask whether anything is still to be sent. UnsentChanges gives the items
     * themselves and HasPendingMutations wraps its answer in an object, so take the one that fits
     * the question.
     */
    IsAnythingUnsent: { name: 'IsAnythingUnsent'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    KsvcAuthzToken: { name: 'KsvcAuthzToken'; type: { name: 'KsvcAuthzToken' } };
    Membership: { name: 'Membership'; type: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } };
    MembershipList: { name: 'MembershipList'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    MembershipsForMe: { name: 'MembershipsForMe'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    MembershipsForMeInParent: { name: 'MembershipsForMeInParent'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    MembershipsInParent: { name: 'MembershipsInParent'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    Message: { name: 'Message'; type: { kind: 'NON_NULL'; ofType: { name: 'Message' } } };
    MessageList: { name: 'MessageList'; type: { kind: 'NON_NULL'; ofType: { name: 'MessageListResult' } } };
    MessagesInThread: { name: 'MessagesInThread'; type: { kind: 'NON_NULL'; ofType: { name: 'MessageListResult' } } };
    Note: { name: 'Note'; type: { kind: 'NON_NULL'; ofType: { name: 'Note' } } };
    /**
     * Returns a page of notes, like conflictBackups on Note. Use this one where the note itself
     * isn't otherwise needed.
     */
    NoteConflictBackups: { name: 'NoteConflictBackups'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    /**
     * One companion object, while NoteContentInfoAll and NoteContentInfoList return pages.
     * Note.noteContentInfo leads to it from the note and can be null, which this can't.
     */
    NoteContentInfo: { name: 'NoteContentInfo'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfo' } } };
    NoteContentInfoAll: { name: 'NoteContentInfoAll'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfoListResult' } } };
    NoteContentInfoList: { name: 'NoteContentInfoList'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteContentInfoListResult' } } };
    NoteList: { name: 'NoteList'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    /**
     * Files of a note that aren't Attachment objects, so they don't appear in attachments. A view
     * that should show everything has to join both lists.
     */
    NoteWaitingFiles: { name: 'NoteWaitingFiles'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'WaitingFile' } } } } };
    Notebook: { name: 'Notebook'; type: { kind: 'NON_NULL'; ofType: { name: 'Notebook' } } };
    NotebookList: { name: 'NotebookList'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    Notebooks: { name: 'Notebooks'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotebooksInStack: { name: 'NotebooksInStack'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotebooksInWorkspace: { name: 'NotebooksInWorkspace'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    /**
     * Marked and not necessarily complete. Look at contentDownloaded in each row to see which are
     * ready.
     */
    NotebooksMarkedForOffline: { name: 'NotebooksMarkedForOffline'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotebooksParents: { name: 'NotebooksParents'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotebooksStacks: { name: 'NotebooksStacks'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotebooksWithLabel: { name: 'NotebooksWithLabel'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotebooksWithoutStack: { name: 'NotebooksWithoutStack'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    NotesInParent: { name: 'NotesInParent'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    NotesInTrash: { name: 'NotesInTrash'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    NotesInWorkspace: { name: 'NotesInWorkspace'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    NotesNotInTrash: { name: 'NotesNotInTrash'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    /**
     * Selects by the reminder of a note, which is not the Reminder node. Those nodes belong to
     * tasks and are read with Reminders.
     */
    NotesWithReminders: { name: 'NotesWithReminders'; type: { kind: 'NON_NULL'; ofType: { name: 'NoteListResult' } } };
    Preferences: { name: 'Preferences'; type: { kind: 'NON_NULL'; ofType: { name: 'Preferences' } } };
    Profile: { name: 'Profile'; type: { kind: 'NON_NULL'; ofType: { name: 'Profile' } } };
    ProfileList: { name: 'ProfileList'; type: { kind: 'NON_NULL'; ofType: { name: 'ProfileListResult' } } };
    Profiles: { name: 'Profiles'; type: { kind: 'NON_NULL'; ofType: { name: 'ProfileListResult' } } };
    Promotion: { name: 'Promotion'; type: { kind: 'NON_NULL'; ofType: { name: 'Promotion' } } };
    PromotionList: { name: 'PromotionList'; type: { kind: 'NON_NULL'; ofType: { name: 'PromotionListResult' } } };
    Promotions: { name: 'Promotions'; type: { kind: 'NON_NULL'; ofType: { name: 'PromotionListResult' } } };
    /**
     * Nullable as a list, unlike the paged queries. Null and an empty list both show nothing, but
     * only the second says that there is nothing.
     */
    PublishedNotebookList: { name: 'PublishedNotebookList'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'PublishedNotebookList' } } } };
    /**
     * Grouped by addition and not by file. The files of each group are JSON, so they can't be
     * selected field by field.
     */
    RefusedFiles: { name: 'RefusedFiles'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'RefusedFilesOfAddition' } } } } };
    /**
     * What came back refused, with enough in each entry to show the loss or try again. Use
     * mutationID with refusedMutationRetry or refusedMutationDiscard.
     */
    RefusedMutations: { name: 'RefusedMutations'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'RefusedMutation' } } } } };
    Reminder: { name: 'Reminder'; type: { kind: 'NON_NULL'; ofType: { name: 'Reminder' } } };
    ReminderList: { name: 'ReminderList'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderListResult' } } };
    Reminders: { name: 'Reminders'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderListResult' } } };
    SavedSearch: { name: 'SavedSearch'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearch' } } };
    SavedSearchList: { name: 'SavedSearchList'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchListResult' } } };
    SavedSearches: { name: 'SavedSearches'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchListResult' } } };
    ScheduledNotification: { name: 'ScheduledNotification'; type: { kind: 'NON_NULL'; ofType: { name: 'ScheduledNotification' } } };
    ScheduledNotifications: { name: 'ScheduledNotifications'; type: { kind: 'NON_NULL'; ofType: { name: 'ScheduledNotificationListResult' } } };
    /**
     * An older shape than SearchEx only in the sense of being simpler: rows are notes alone, with
     * noteID in place of id. The two answers can't be drawn by one component without a small
     * adapter.
     */
    Search: { name: 'Search'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchResult' } } };
    SearchEx: { name: 'SearchEx'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchExResult' } } };
    /**
     * Returns two lists side by side, invitations and memberships, with no paging. Sorting applies
     * within each, so a single list by date has to be merged on the client.
     */
    SharedWithMe: { name: 'SharedWithMe'; type: { kind: 'NON_NULL'; ofType: { name: 'SharedWithMeResult' } } };
    Shortcut: { name: 'Shortcut'; type: { kind: 'NON_NULL'; ofType: { name: 'Shortcut' } } };
    ShortcutList: { name: 'ShortcutList'; type: { kind: 'NON_NULL'; ofType: { name: 'ShortcutListResult' } } };
    Shortcuts: { name: 'Shortcuts'; type: { kind: 'NON_NULL'; ofType: { name: 'ShortcutListResult' } } };
    SignInMethod: { name: 'SignInMethod'; type: { name: 'FeatureRolloutDataResult' } };
    Stack: { name: 'Stack'; type: { kind: 'NON_NULL'; ofType: { name: 'Stack' } } };
    StackList: { name: 'StackList'; type: { kind: 'NON_NULL'; ofType: { name: 'StackListResult' } } };
    /**
     * Mixes stacks and notebooks in one list by means of a union. Stacks and NotebooksWithoutStack
     * give the two kinds apart and with page keys.
     */
    StackedNotebookList: { name: 'StackedNotebookList'; type: { kind: 'NON_NULL'; ofType: { name: 'StackedNotebookList' } } };
    Stacks: { name: 'Stacks'; type: { kind: 'NON_NULL'; ofType: { name: 'StackListResult' } } };
    StorageNotices: { name: 'StorageNotices'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'StorageNotice' } } } } };
    Suggest: { name: 'Suggest'; type: { kind: 'NON_NULL'; ofType: { name: 'SuggestResult' } } };
    /**
     * For a progress display. Every percentage may be null, so have a form without a number.
     */
    SyncState: { name: 'SyncState'; type: { kind: 'NON_NULL'; ofType: { name: 'SyncState' } } };
    Tag: { name: 'Tag'; type: { kind: 'NON_NULL'; ofType: { name: 'Tag' } } };
    TagList: { name: 'TagList'; type: { kind: 'NON_NULL'; ofType: { name: 'TagListResult' } } };
    Tags: { name: 'Tags'; type: { kind: 'NON_NULL'; ofType: { name: 'TagListResult' } } };
    TagsAllowed: { name: 'TagsAllowed'; type: { kind: 'NON_NULL'; ofType: { name: 'TagsAllowed' } } };
    Task: { name: 'Task'; type: { kind: 'NON_NULL'; ofType: { name: 'Task' } } };
    TaskList: { name: 'TaskList'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskListResult' } } };
    TaskUserSettings: { name: 'TaskUserSettings'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettings' } } };
    TaskUserSettingsList: { name: 'TaskUserSettingsList'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettingsListResult' } } };
    /**
     * Pages of tasks. Note.tasks is the same idea without paging.
     */
    TasksInNote: { name: 'TasksInNote'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskListResult' } } };
    Template: { name: 'Template'; type: { kind: 'NON_NULL'; ofType: { name: 'Template' } } };
    TemplateList: { name: 'TemplateList'; type: { kind: 'NON_NULL'; ofType: { name: 'TemplateListResult' } } };
    Templates: { name: 'Templates'; type: { kind: 'NON_NULL'; ofType: { name: 'TemplateListResult' } } };
    Thread: { name: 'Thread'; type: { kind: 'NON_NULL'; ofType: { name: 'Thread' } } };
    ThreadList: { name: 'ThreadList'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadListResult' } } };
    Threads: { name: 'Threads'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadListResult' } } };
    /**
     * The addition in each row is JSON. Since its inside isn't described, a row that can't be read
     * should be skipped and not stop the rest.
     */
    UnfinishedAdditions: { name: 'UnfinishedAdditions'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'UnfinishedAddition' } } } } };
    /**
     * Each entry names the mutation and the nodes it touches, which allows a mark on just those
     * objects. isSetAside separates entries that aren't simply waiting.
     */
    UnsentChanges: { name: 'UnsentChanges'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'UnsentChange' } } } } };
    User: { name: 'User'; type: { kind: 'NON_NULL'; ofType: { name: 'User' } } };
    /**
     * WebFile, WebPage and WebPageHead are three separate reads for a web address: a file with its
     * path, the text, and the icon with the title. Ask for the head where just a preview is drawn.
     */
    WebFile: { name: 'WebFile'; type: { kind: 'NON_NULL'; ofType: { name: 'WebFile' } } };
    WebPage: { name: 'WebPage'; type: { kind: 'NON_NULL'; ofType: { name: 'WebPage' } } };
    WebPageHead: { name: 'WebPageHead'; type: { kind: 'NON_NULL'; ofType: { name: 'WebPageHead' } } };
    Widget: { name: 'Widget'; type: { kind: 'NON_NULL'; ofType: { name: 'Widget' } } };
    WidgetContentConflict: { name: 'WidgetContentConflict'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflict' } } };
    WidgetContentConflictList: { name: 'WidgetContentConflictList'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflictListResult' } } };
    WidgetList: { name: 'WidgetList'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetListResult' } } };
    WidgetsInBoard: { name: 'WidgetsInBoard'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetListResult' } } };
    Workspace: { name: 'Workspace'; type: { kind: 'NON_NULL'; ofType: { name: 'Workspace' } } };
    /**
     * A directory of rows with looser types than Workspace has. accessStatus and workspaceType are
     * plain strings there.
     */
    WorkspaceDirectory: { name: 'WorkspaceDirectory'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceDirectory' } } };
    WorkspaceList: { name: 'WorkspaceList'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceListResult' } } };
    Workspaces: { name: 'Workspaces'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceListResult' } } };
    /**
     * From here on the names start in lower case, and many of the types may be null, so the null
     * checks are needed more often than above. The value found sits one level down, under value.
     */
    attachmentGetApplicationDataEntry: { name: 'attachmentGetApplicationDataEntry'; type: { name: 'attachmentGetApplicationDataEntryResult' } };
    authRemoteHost: { name: 'authRemoteHost'; type: { kind: 'NON_NULL'; ofType: { name: 'AuthRemoteHost' } } };
    calendarAccount: { name: 'calendarAccount'; type: { name: 'CalendarAccount' } };
    /**
     * List of nullable kind, with calendarAccount beside it for a single one. Both can be null
     * when there is nothing to give.
     */
    calendarAccounts: { name: 'calendarAccounts'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'CalendarAccount' } } } };
    calendarEventById: { name: 'calendarEventById'; type: { name: 'CalendarEvent' } };
    calendarEvents: { name: 'calendarEvents'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'CalendarEvent' } } } };
    calendarSettings: { name: 'calendarSettings'; type: { name: 'CalendarSettings' } };
    clientAuthState: { name: 'clientAuthState'; type: { kind: 'NON_NULL'; ofType: { name: 'AuthState' } } };
    /**
     * Null when no user is current. me is null in that case too as far as the types allow, so
     * start a screen from this and not from a required field such as User, whose failure would
     * null the whole answer.
     */
    currentUserID: { name: 'currentUserID'; type: { name: 'String' } };
    /**
     * Field and type have the same spelling, getCadenzoProps. The capitalised CadenzoProps is
     * another query with another type, and it can't be null.
     */
    getCadenzoProps: { name: 'getCadenzoProps'; type: { name: 'getCadenzoProps' } };
    getCadenzoServiceState: { name: 'getCadenzoServiceState'; type: { name: 'getCadenzoServiceState' } };
    getGoogleAuthCredential: { name: 'getGoogleAuthCredential'; type: { name: 'GoogleAuthCredential' } };
    /**
     * Non-null list of non-null elements, yet each element may have no data. Success of the query
     * doesn't mean that each file was found.
     */
    getGoogleDriveFiles: { name: 'getGoogleDriveFiles'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'GoogleDriveResponse' } } } } };
    getLoginInfo: { name: 'getLoginInfo'; type: { kind: 'NON_NULL'; ofType: { name: 'LoginInfo' } } };
    /**
     * A flattened form of the settings with ids in place of links. TaskUserSettings, by contrast,
     * gives defaultTaskNote as a Note.
     */
    getTaskUserSettings: { name: 'getTaskUserSettings'; type: { name: 'getTaskUserSettingsResult' } };
    me: { name: 'me'; type: { name: 'User' } };
    /**
     * A string or null, so no title or parent can be selected here. A second read is needed if
     * more than the string is wanted.
     */
    movedNote: { name: 'movedNote'; type: { name: 'String' } };
    noteGetApplicationDataEntry: { name: 'noteGetApplicationDataEntry'; type: { name: 'noteGetApplicationDataEntryResult' } };
    noteHistoryUrl: { name: 'noteHistoryUrl'; type: { name: 'String' } };
    /**
     * Same type as the answer of notelockRelease, and non-null, so a note that nobody holds still
     * gives an object, with a null lockHolderId.
     */
    notelockStatus: { name: 'notelockStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'Notelock' } } };
    preferenceGetWorkChatActive: { name: 'preferenceGetWorkChatActive'; type: { kind: 'NON_NULL'; ofType: { name: 'preferenceGetWorkChatActiveResult' } } };
    processCardImage: { name: 'processCardImage'; type: { name: 'BusinessCardInfo' } };
    /**
     * Two links to a note are offered, this one and webNoteLink. Either may be null, so hide the
     * command to copy instead of copying the text null.
     */
    quilldexNoteLink: { name: 'quilldexNoteLink'; type: { name: 'String' } };
    twoFactorAuthMaskedPhoneNumbers: { name: 'twoFactorAuthMaskedPhoneNumbers'; type: { kind: 'NON_NULL'; ofType: { name: 'TwoFactorAuthMaskedPhoneNumbers' } } };
    userInfoList: { name: 'userInfoList'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'UserInfo' } } } } };
    vantleStatus: { name: 'vantleStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'VantleStatusResult' } } };
    webNoteLink: { name: 'webNoteLink'; type: { name: 'String' } };
    /**
     * The list is one step further in, under workspaces, and its rows are WorkspaceResult and not
     * Workspace.
     */
    workspacePublicList: { name: 'workspacePublicList'; type: { kind: 'NON_NULL'; ofType: { name: 'workspacePublicList' } } };
  } };
  RecordSessionResult: { kind: 'OBJECT'; name: 'RecordSessionResult'; fields: {
    /**
     * A single required number as the whole answer, with no flag for failure. An error has to be
     * taken from the request itself.
     */
    latestSessionBlock: { name: 'latestSessionBlock'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Tells which files of an addition weren't taken, with the note they were meant for as a string.
   * limit is nullable, so the refusal may come without naming one.
   */
  RefusedFilesOfAddition: { kind: 'OBJECT'; name: 'RefusedFilesOfAddition'; fields: {
    files: { name: 'files'; type: { name: 'JSON' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    limit: { name: 'limit'; type: { name: 'String' } };
    note: { name: 'note'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Text of a chat message that didn't get through, together with its thread, so that it can be
   * put back into the input or copied. Both are required strings.
   */
  RefusedMessage: { kind: 'OBJECT'; name: 'RefusedMessage'; fields: {
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    thread: { name: 'thread'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Common facts about the refusal, plus four nullable parts for what the user could lose:
   * chatMessage, noteFile, noteText and taskWords. Look at which of them is set to choose the
   * display, and keep a general form with errorName and message for when none is.
   */
  RefusedMutation: { kind: 'OBJECT'; name: 'RefusedMutation'; fields: {
    chatMessage: { name: 'chatMessage'; type: { name: 'RefusedMessage' } };
    errorName: { name: 'errorName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A string or null, like workspace below, so neither can be expanded into a node. label is the
     * text for showing, but it may be null too.
     */
    fullNotebook: { name: 'fullNotebook'; type: { name: 'String' } };
    /**
     * Required, so each refused entry says whether it is being kept. Read it before offering to
     * discard something.
     */
    isKept: { name: 'isKept'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { name: 'String' } };
    message: { name: 'message'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    mutationID: { name: 'mutationID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Arguments as text. They can hold the user's own content, so keep them out of logs. Parse
     * with care if they are to be shown.
     */
    mutationJsonArgs: { name: 'mutationJsonArgs'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    mutationName: { name: 'mutationName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    noteFile: { name: 'noteFile'; type: { name: 'RefusedNoteFile' } };
    noteText: { name: 'noteText'; type: { name: 'RefusedNoteText' } };
    taskWords: { name: 'taskWords'; type: { name: 'RefusedTaskWords' } };
    workspace: { name: 'workspace'; type: { name: 'String' } };
  } };
  /**
   * stagedBlobID is an id in its own right, separate from any attachment id. All three strings are
   * required, so the file can be named and its note found.
   */
  RefusedNoteFile: { kind: 'OBJECT'; name: 'RefusedNoteFile'; fields: {
    filename: { name: 'filename'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    note: { name: 'note'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    stagedBlobID: { name: 'stagedBlobID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Refers to the text by hashes and not by the text itself. hashBefore next to hash allows a
   * check of which state the change started from. Both may be null.
   */
  RefusedNoteText: { kind: 'OBJECT'; name: 'RefusedNoteText'; fields: {
    hash: { name: 'hash'; type: { name: 'String' } };
    hashBefore: { name: 'hashBefore'; type: { name: 'String' } };
    note: { name: 'note'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Keeps the former label beside the new one, so that the user can see what would be lost. others
   * is a String and not a list, whatever the plural suggests.
   */
  RefusedTaskWords: { kind: 'OBJECT'; name: 'RefusedTaskWords'; fields: {
    formerLabel: { name: 'formerLabel'; type: { name: 'String' } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    others: { name: 'others'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    task: { name: 'task'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * A reminder of a task: source is a Task, possibly null. The reminder of a note is something
   * else and sits in its Attributes. The time is either absolute, in reminderDate, or relative, in
   * dueDateOffset, with reminderDateUIOption to say how it was chosen.
   */
  Reminder: { kind: 'OBJECT'; name: 'Reminder'; fields: {
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Meaningful together with the dueDate of the task, so a change of that date moves such a
     * reminder. Null where the time is absolute. An offset of 0 is a valid value and mustn't be
     * dropped by a truthiness test.
     */
    dueDateOffset: { name: 'dueDateOffset'; type: { name: 'Float' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    noteLevelID: { name: 'noteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    reminderDate: { name: 'reminderDate'; type: { name: 'Float' } };
    reminderDateUIOption: { name: 'reminderDateUIOption'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderReminderDateUIOption' } } };
    /**
     * The node that does the notifying, if there is one. It points back through scheduling, so
     * limit the depth of the selection.
     */
    scheduledNotification: { name: 'scheduledNotification'; type: { name: 'ScheduledNotification' } };
    source: { name: 'source'; type: { name: 'Task' } };
    sourceOfChange: { name: 'sourceOfChange'; type: { name: 'String' } };
    /**
     * Null is possible besides 'active' and 'muted'. A comparison with 'muted' is safer for hiding
     * than one with 'active', which would also hide reminders without a status.
     */
    status: { name: 'status'; type: { name: 'ReminderStatus' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    /**
     * A name and not an offset is what String allows for, and it may be null. Without it an entry
     * of kind 'date_only' can fall on another day for someone elsewhere.
     */
    timeZone: { name: 'timeZone'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Reminder' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ReminderCreateResult: { kind: 'OBJECT'; name: 'ReminderCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Three spellings of the same choice exist: for creating, for updating and on the stored
   * reminder. Their members are equal and in lower case, so a stored value can be sent back as it
   * is.
   */
  ReminderCreate_reminderDateUIOption: { name: 'ReminderCreate_reminderDateUIOption'; enumValues: 'date_only' | 'date_time' | 'relative_to_due' };
  ReminderDeleteResult: { kind: 'OBJECT'; name: 'ReminderDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  ReminderFilter: { kind: 'INPUT_OBJECT'; name: 'ReminderFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * source is the link to the task, so the reminders of one task are found with a node reference.
   */
  ReminderFilterField: { name: 'ReminderFilterField'; enumValues: 'reminderDate' | 'source' | 'updated' };
  /**
   * Only noteLevelID is required. reminderDateUIOption is a String here and not the enum, so a
   * wrong word isn't refused by GraphQL. Type the value with the literals of
   * ReminderReminderDateUIOption on the way in.
   */
  ReminderInput: { kind: 'INPUT_OBJECT'; name: 'ReminderInput'; isOneOf: false; inputFields: [{ name: 'dueDateOffset'; type: { name: 'Float' }; defaultValue: null }, { name: 'noteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'reminderDate'; type: { name: 'Float' }; defaultValue: null }, { name: 'reminderDateUIOption'; type: { name: 'String' }; defaultValue: null }, { name: 'timeZone'; type: { name: 'String' }; defaultValue: null }] };
  ReminderListResult: { kind: 'OBJECT'; name: 'ReminderListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Reminder' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Use it to choose the form of display: a bare date, a date with time, or a distance from the
   * due date. In the third case reminderDate may be missing.
   */
  ReminderReminderDateUIOption: { name: 'ReminderReminderDateUIOption'; enumValues: 'date_only' | 'date_time' | 'relative_to_due' };
  ReminderSort: { kind: 'INPUT_OBJECT'; name: 'ReminderSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ReminderSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  ReminderSortField: { name: 'ReminderSortField'; enumValues: 'reminderDate' | 'source' | 'updated' };
  ReminderStatus: { name: 'ReminderStatus'; enumValues: 'active' | 'muted' };
  /**
   * A required string, where TaskUpdateResult has a nullable one. Updating a task and updating its
   * reminder can't share a typed handler without allowing for null.
   */
  ReminderUpdateResult: { kind: 'OBJECT'; name: 'ReminderUpdateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  ReminderUpdate_reminderDateUIOption: { name: 'ReminderUpdate_reminderDateUIOption'; enumValues: 'date_only' | 'date_time' | 'relative_to_due' };
  /**
   * A query text kept under a label. The text is a plain string, so it is run again by passing it
   * to a search and holds no results of its own.
   */
  SavedSearch: { kind: 'OBJECT'; name: 'SavedSearch'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    query: { name: 'query'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Null where the search isn't among the shortcuts. The same nullable link exists on notes,
     * notebooks, stacks, tags and workspaces, which are the kinds that a Shortcut can point to.
     */
    shortcut: { name: 'shortcut'; type: { name: 'Shortcut' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearch' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  SavedSearchCreateResult: { kind: 'OBJECT'; name: 'SavedSearchCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  SavedSearchDeleteResult: { kind: 'OBJECT'; name: 'SavedSearchDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  SavedSearchFilter: { kind: 'INPUT_OBJECT'; name: 'SavedSearchFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Only the label can be filtered. To find a saved search with the same query text, compare the
   * rows after reading.
   */
  SavedSearchFilterField: { name: 'SavedSearchFilterField'; enumValues: 'label' };
  SavedSearchListResult: { kind: 'OBJECT'; name: 'SavedSearchListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'SavedSearch' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  SavedSearchSetLabelResult: { kind: 'OBJECT'; name: 'SavedSearchSetLabelResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Label and query are changed by two mutations. Renaming and changing the text together
   * therefore takes two calls, and one may succeed without the other.
   */
  SavedSearchSetQueryResult: { kind: 'OBJECT'; name: 'SavedSearchSetQueryResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  SavedSearchSort: { kind: 'INPUT_OBJECT'; name: 'SavedSearchSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'SavedSearchSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  SavedSearchSortField: { name: 'SavedSearchSortField'; enumValues: 'label' };
  /**
   * Ties a Task, as dataSource, to a Reminder, as scheduling, and has an updated time for each.
   * Those times allow a check of whether the notification was planned from the present state of
   * both.
   */
  ScheduledNotification: { kind: 'OBJECT'; name: 'ScheduledNotification'; fields: {
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    dataSource: { name: 'dataSource'; type: { name: 'Task' } };
    /**
     * Compare it with the task's updated to notice a stale plan. It may be null, which should
     * count as stale and not as up to date.
     */
    dataSourceUpdatedAt: { name: 'dataSourceUpdatedAt'; type: { name: 'Float' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * A required flag of its own, apart from the 'muted' status of the reminder, so check both
     * before notifying.
     */
    mute: { name: 'mute'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    scheduledNotificationType: { name: 'scheduledNotificationType'; type: { kind: 'NON_NULL'; ofType: { name: 'ScheduledNotificationScheduledNotificationType' } } };
    /**
     * A Reminder, possibly null if it is gone. A notification without it has nothing to take its
     * time from.
     */
    scheduling: { name: 'scheduling'; type: { name: 'Reminder' } };
    schedulingUpdatedAt: { name: 'schedulingUpdatedAt'; type: { name: 'Float' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'ScheduledNotification' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ScheduledNotificationListResult: { kind: 'OBJECT'; name: 'ScheduledNotificationListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'ScheduledNotification' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * One kind so far. The doubled name comes from the type ScheduledNotification and its field
   * scheduledNotificationType.
   */
  ScheduledNotificationScheduledNotificationType: { name: 'ScheduledNotificationScheduledNotificationType'; enumValues: 'TaskReminder' };
  /**
   * An interface of its own, not part of GraphNode: here label may be null and type is an enum.
   * The members are SearchExNote, which adds snippet and updated, and SearchExObject, which adds
   * nothing.
   */
  SearchExBaseResult: { kind: 'INTERFACE'; name: 'SearchExBaseResult'; possibleTypes: 'SearchExNote' | 'SearchExObject'; fields: {
    /**
     * JSON, so the form of the marks isn't declared. If it is put into a page, put it in as text
     * and not as markup, because it comes from the content of notes.
     */
    highlight: { name: 'highlight'; type: { name: 'JSON' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { name: 'String' } };
    score: { name: 'score'; type: { name: 'Float' } };
    /**
     * A string that can narrow a further search to this row. Null where the row offers none.
     */
    searchFilter: { name: 'searchFilter'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultType' } } };
  } };
  SearchExMeta: { kind: 'OBJECT'; name: 'SearchExMeta'; fields: {
    searchLogInfo: { name: 'searchLogInfo'; type: { name: 'SearchLogInfo' } };
  } };
  /**
   * Choose this branch by __typename and not by type, since type is an enum common to both members
   * and doesn't narrow the TypeScript union.
   */
  SearchExNote: { kind: 'OBJECT'; name: 'SearchExNote'; fields: {
    highlight: { name: 'highlight'; type: { name: 'JSON' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { name: 'String' } };
    score: { name: 'score'; type: { name: 'Float' } };
    searchFilter: { name: 'searchFilter'; type: { name: 'String' } };
    snippet: { name: 'snippet'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultType' } } };
    updated: { name: 'updated'; type: { name: 'Float' } };
  } };
  /**
   * Exactly the fields of the interface, so no fragment is needed to read any of them. Only the
   * extra fields of SearchExNote need one.
   */
  SearchExObject: { kind: 'OBJECT'; name: 'SearchExObject'; fields: {
    highlight: { name: 'highlight'; type: { name: 'JSON' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { name: 'String' } };
    score: { name: 'score'; type: { name: 'Float' } };
    searchFilter: { name: 'searchFilter'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultType' } } };
  } };
  /**
   * Each wanted group of results has a spec of its own. The list is nullable but its elements
   * aren't, so leave a group out instead of passing null in its place.
   */
  SearchExParamInput: { kind: 'INPUT_OBJECT'; name: 'SearchExParamInput'; isOneOf: false; inputFields: [{ name: 'resultSpec'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultSpecInput' } } }; defaultValue: null }] };
  /**
   * Where the search is made from: a note, a text or an address. All are optional and none
   * excludes another as far as validation goes.
   */
  SearchExQueryContextInput: { kind: 'INPUT_OBJECT'; name: 'SearchExQueryContextInput'; isOneOf: false; inputFields: [{ name: 'noteID'; type: { name: 'String' }; defaultValue: null }, { name: 'text'; type: { name: 'String' }; defaultValue: null }, { name: 'url'; type: { name: 'String' }; defaultValue: null }] };
  SearchExQueryInput: { kind: 'INPUT_OBJECT'; name: 'SearchExQueryInput'; isOneOf: false; inputFields: [{ name: 'searchStr'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Results come in groups and not in one list. An empty results list means no groups, and a group
   * may in turn have an empty list, so check both levels before saying that nothing was found.
   */
  SearchExResult: { kind: 'OBJECT'; name: 'SearchExResult'; fields: {
    custom: { name: 'custom'; type: { name: 'JSON' } };
    meta: { name: 'meta'; type: { name: 'SearchExMeta' } };
    results: { name: 'results'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultGroup' } } } } };
  } };
  /**
   * One group per kind of result, with its own start and total. Paging runs within the group: with
   * startIndex 20 and 10 rows the next request starts at 30, as long as totalResultCount is above
   * that.
   */
  SearchExResultGroup: { kind: 'OBJECT'; name: 'SearchExResultGroup'; fields: {
    highlight: { name: 'highlight'; type: { name: 'JSON' } };
    results: { name: 'results'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'SearchExBaseResult' } } } } };
    startIndex: { name: 'startIndex'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * May be larger than the number of rows in results, which holds only the part asked for.
     */
    totalResultCount: { name: 'totalResultCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultType' } } };
  } };
  /**
   * Only type is required. startIndex and maxResults page by position, in contrast to the keys of
   * the index queries, so rows can shift between two requests if the data changes. A null
   * ascending leaves the direction open.
   */
  SearchExResultSpecInput: { kind: 'INPUT_OBJECT'; name: 'SearchExResultSpecInput'; isOneOf: false; inputFields: [{ name: 'ascending'; type: { name: 'Boolean' }; defaultValue: null }, { name: 'maxResults'; type: { name: 'Float' }; defaultValue: null }, { name: 'sort'; type: { name: 'SearchExSortOrder' }; defaultValue: null }, { name: 'startIndex'; type: { name: 'Float' }; defaultValue: null }, { name: 'textSearchField'; type: { name: 'SearchExTextField' }; defaultValue: null }, { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'SearchExResultType' } }; defaultValue: null }] };
  /**
   * Mixes kinds of objects, such as 'NOTE' and 'TAG', with kinds of suggestions, such as 'HISTORY'
   * and 'TEXT'. The second sort has nothing to open, so a click on it must lead to a new search.
   */
  SearchExResultType: { name: 'SearchExResultType'; enumValues: 'AUTHOR' | 'CONTAINS' | 'HISTORY' | 'MESSAGE' | 'NOTE' | 'NOTEBOOK' | 'STACK' | 'TAG' | 'TEXT' | 'WORKSPACE' };
  /**
   * 'TITLE' here is what other types call label. The sort fields of the index queries have other
   * names and can't be passed on.
   */
  SearchExSortOrder: { name: 'SearchExSortOrder'; enumValues: 'CREATED' | 'RELEVANCE' | 'TITLE' | 'UPDATED' };
  SearchExTextField: { name: 'SearchExTextField'; enumValues: 'ALL' | 'NAME' };
  /**
   * To be handed back with later calls through SearchLogInfoInput, which has the same two fields.
   * Copy the two fields and leave out __typename, because GraphQL refuses unknown fields in an
   * input.
   */
  SearchLogInfo: { kind: 'OBJECT'; name: 'SearchLogInfo'; fields: {
    searchGuid: { name: 'searchGuid'; type: { name: 'String' } };
    searchStr: { name: 'searchStr'; type: { name: 'String' } };
  } };
  SearchLogInfoInput: { kind: 'INPUT_OBJECT'; name: 'SearchLogInfoInput'; isOneOf: false; inputFields: [{ name: 'searchGuid'; type: { name: 'String' }; defaultValue: null }, { name: 'searchStr'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Pages by position and holds notes only. resultCount is separate from the length of results.
   */
  SearchResult: { kind: 'OBJECT'; name: 'SearchResult'; fields: {
    resultCount: { name: 'resultCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    results: { name: 'results'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'SearchResultNote' } } } } };
    searchLogInfo: { name: 'searchLogInfo'; type: { name: 'SearchLogInfo' } };
    startIndex: { name: 'startIndex'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * No id field and no type: the note is named by noteID, which may be null. Rows without it can't
   * be opened and shouldn't be used as list keys.
   */
  SearchResultNote: { kind: 'OBJECT'; name: 'SearchResultNote'; fields: {
    containerID: { name: 'containerID'; type: { name: 'String' } };
    label: { name: 'label'; type: { name: 'String' } };
    noteID: { name: 'noteID'; type: { name: 'String' } };
    score: { name: 'score'; type: { name: 'Float' } };
    updated: { name: 'updated'; type: { name: 'Float' } };
  } };
  /**
   * For choosing an outside account. The type is separate from OAuthProvider, although its three
   * members are equal.
   */
  ServiceProvider: { name: 'ServiceProvider'; enumValues: 'APPLE' | 'FACEBOOK' | 'GOOGLE' };
  SharedWithMeField: { name: 'SharedWithMeField'; enumValues: 'created' | 'label' };
  /**
   * What others have shared, in two forms. An invitation hasn't the same fields as a membership,
   * though both have label, created and sharer. created may be null on an invitation.
   */
  SharedWithMeResult: { kind: 'OBJECT'; name: 'SharedWithMeResult'; fields: {
    invitations: { name: 'invitations'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Invitation' } } } } };
    memberships: { name: 'memberships'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } } } };
  } };
  /**
   * The only sort input in which even field is optional. An empty object is valid, and then the
   * order is left to the data layer.
   */
  SharedWithMeSort: { kind: 'INPUT_OBJECT'; name: 'SharedWithMeSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { name: 'SharedWithMeField' }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * Points to one of six kinds through source, which can be null. The shortcut has a label of its
   * own, so it can still be shown and removed when its target can't be reached.
   */
  Shortcut: { kind: 'OBJECT'; name: 'Shortcut'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * A string to be compared as text. A new position between two neighbours needs a string that
     * sorts between theirs, so never compare it after conversion to a number.
     */
    sortOrder: { name: 'sortOrder'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Six possible kinds, with only id, label and type common to them. An icon can be picked by
     * __typename, and anything more takes a fragment for each kind.
     */
    source: { name: 'source'; type: { name: 'Note_Notebook_SavedSearch_Stack_Tag_Workspace' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Shortcut' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ShortcutCreateResult: { kind: 'OBJECT'; name: 'ShortcutCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  ShortcutFilter: { kind: 'INPUT_OBJECT'; name: 'ShortcutFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ShortcutFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Allows the shortcut of a given object to be found by matching source with a node reference,
   * for example to decide between adding and removing.
   */
  ShortcutFilterField: { name: 'ShortcutFilterField'; enumValues: 'label' | 'sortOrder' | 'source' };
  ShortcutListResult: { kind: 'OBJECT'; name: 'ShortcutListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Shortcut' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ShortcutRemoveResult: { kind: 'OBJECT'; name: 'ShortcutRemoveResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  ShortcutSort: { kind: 'INPUT_OBJECT'; name: 'ShortcutSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ShortcutSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  ShortcutSortField: { name: 'ShortcutSortField'; enumValues: 'label' | 'sortOrder' | 'source' };
  /**
   * Written 'Legacy' and 'ZIR', while the migration enum further up spells 'LEGACY' in upper case.
   * The two literals aren't equal.
   */
  SignInMethodEnum: { name: 'SignInMethodEnum'; enumValues: 'Legacy' | 'ZIR' };
  /**
   * A stack holds notebooks and nothing else: there is no field for notes and none for a
   * workspace. It can be read as a plain list or, through childNotebooks, in pages.
   */
  Stack: { kind: 'OBJECT'; name: 'Stack'; fields: {
    childNotebooks: { name: 'childNotebooks'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Nullable, and a stack has no required updated time to fall back on. Sorting by age must give
     * such stacks a fixed place.
     */
    lastUpdated: { name: 'lastUpdated'; type: { name: 'Float' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    notebooks: { name: 'notebooks'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Notebook' } } } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    shortcut: { name: 'shortcut'; type: { name: 'Shortcut' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Stack' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  StackAddNotebookResult: { kind: 'OBJECT'; name: 'StackAddNotebookResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * The new stack's string is required. For adding and removing a notebook it may be null.
   */
  StackCreateResult: { kind: 'OBJECT'; name: 'StackCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  StackDeleteResult: { kind: 'OBJECT'; name: 'StackDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  StackFilter: { kind: 'INPUT_OBJECT'; name: 'StackFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'StackFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  StackFilterField: { name: 'StackFilterField'; enumValues: 'label' };
  StackListResult: { kind: 'OBJECT'; name: 'StackListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Stack' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  StackRemoveNotebookResult: { kind: 'OBJECT'; name: 'StackRemoveNotebookResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * A required string after a mere change of name. StackDeleteResult doesn't give one for sure. If
   * the string differs from the id used before, links to the old one are out of date, so take the
   * returned value onward.
   */
  StackRenameResult: { kind: 'OBJECT'; name: 'StackRenameResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  StackSort: { kind: 'INPUT_OBJECT'; name: 'StackSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'StackSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  StackSortField: { name: 'StackSortField'; enumValues: 'label' };
  /**
   * Not a page: only a count and a list. The rows are of two kinds, so each needs a look at
   * __typename before it is drawn.
   */
  StackedNotebookList: { kind: 'OBJECT'; name: 'StackedNotebookList'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'StackedNotebookListResult' } } } } };
  } };
  /**
   * A light form of a notebook for this list, with stackID in place of a link. It isn't the
   * Notebook type, so a fragment on Notebook doesn't apply, and to open it the id has to be looked
   * up.
   */
  StackedNotebookListNotebook: { kind: 'OBJECT'; name: 'StackedNotebookListNotebook'; fields: {
    created: { name: 'created'; type: { name: 'Float' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastUpdated: { name: 'lastUpdated'; type: { name: 'Float' } };
    /**
     * Null for a notebook outside any stack. Rows with a value can be put under the stack row with
     * the same id.
     */
    stackID: { name: 'stackID'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    updated: { name: 'updated'; type: { name: 'Float' } };
  } };
  /**
   * A union has no fields of its own, hence the empty map. Even id and label, which both members
   * have, must be selected inside a fragment for each, and only __typename can be taken directly.
   */
  StackedNotebookListResult: { kind: 'UNION'; name: 'StackedNotebookListResult'; possibleTypes: 'StackedNotebookListNotebook' | 'StackedNotebookListStack'; fields: {} };
  StackedNotebookListStack: { kind: 'OBJECT'; name: 'StackedNotebookListStack'; fields: {
    created: { name: 'created'; type: { name: 'Float' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastUpdated: { name: 'lastUpdated'; type: { name: 'Float' } };
    /**
     * Lets a closed stack show its size without its notebooks being fetched. The notebook member
     * of the union has no such field.
     */
    notebooksCount: { name: 'notebooksCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    updated: { name: 'updated'; type: { name: 'Float' } };
  } };
  StackedNotebookSort: { kind: 'INPUT_OBJECT'; name: 'StackedNotebookSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'StackedNotebookSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * updated is a key, while both row types have updated and lastUpdated, nullable in each case.
   * Show the one that is sorted by, or the order will look wrong.
   */
  StackedNotebookSortField: { name: 'StackedNotebookSortField'; enumValues: 'created' | 'label' | 'updated' };
  /**
   * Reports what could be saved after trouble with storage. It stays listed until
   * storageNoticeDismiss is called for its id.
   */
  StorageNotice: { kind: 'OBJECT'; name: 'StorageNotice'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    rescued: { name: 'rescued'; type: { kind: 'NON_NULL'; ofType: { name: 'StorageNoticeRescued' } } };
  } };
  /**
   * 'partial' is the case to word with care: something was saved and something wasn't. 'later' is
   * neither success nor failure and shouldn't be shown as final.
   */
  StorageNoticeRescued: { name: 'StorageNoticeRescued'; enumValues: 'later' | 'partial' | 'whole' };
  SuggestResult: { kind: 'OBJECT'; name: 'SuggestResult'; fields: {
    results: { name: 'results'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Suggestion' } } } } };
    searchLogInfo: { name: 'searchLogInfo'; type: { name: 'SearchLogInfo' } };
  } };
  /**
   * A suggestion is finished by its searchFilter, which is required, while displayValue may be
   * null. Fall back to the filter text for display. type is a plain String here and not
   * SearchExResultType.
   */
  Suggestion: { kind: 'OBJECT'; name: 'Suggestion'; fields: {
    displayValue: { name: 'displayValue'; type: { name: 'String' } };
    /**
     * Required even though a suggestion may be for something that isn't an object, so don't take
     * its presence as a promise that there is something to open.
     */
    objectGuid: { name: 'objectGuid'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    score: { name: 'score'; type: { name: 'Float' } };
    searchFilter: { name: 'searchFilter'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Same shape as GenericMutationResult but a type of its own, so a fragment on one isn't valid
   * for the other.
   */
  SupportTicketResult: { kind: 'OBJECT'; name: 'SupportTicketResult'; fields: {
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  SupportedPlacement: { name: 'SupportedPlacement'; enumValues: 'BANNER' | 'CARD' | 'FULLSCREEN' };
  /**
   * Each value tells what the percentages in SyncState refer to. 'NONE' is the resting state, so
   * hide the bar on that value and not on a percentage of null or 100.
   */
  SyncProgressType: { name: 'SyncProgressType'; enumValues: 'DB_MIGRATION' | 'IMMEDIATE_NOTE_SYNC' | 'INCREMENTAL_SYNC' | 'INITIAL_DOWNSYNC' | 'NONE' | 'REINDEXING' };
  /**
   * Three percentages for different work, each nullable, and a required type saying which work is
   * going on. Show the one that belongs to the type. A value of 0 is a valid start and must not be
   * hidden by a truthiness test.
   */
  SyncState: { kind: 'OBJECT'; name: 'SyncState'; fields: {
    adaptiveDownsyncType: { name: 'adaptiveDownsyncType'; type: { kind: 'NON_NULL'; ofType: { name: 'AdaptiveDownsyncType' } } };
    backgroundProgressPercent: { name: 'backgroundProgressPercent'; type: { name: 'Float' } };
    contentFetchSyncProgressPercent: { name: 'contentFetchSyncProgressPercent'; type: { name: 'Float' } };
    isChatComing: { name: 'isChatComing'; type: { name: 'Boolean' } };
    /**
     * Nullable, and the only one here that calls for action by the user. Warn on a strict true,
     * and don't clear an existing warning just because one answer has null.
     */
    isStorageFull: { name: 'isStorageFull'; type: { name: 'Boolean' } };
    progressPercent: { name: 'progressPercent'; type: { name: 'Float' } };
    syncProgressType: { name: 'syncProgressType'; type: { kind: 'NON_NULL'; ofType: { name: 'SyncProgressType' } } };
  } };
  /**
   * Tags form a tree through parent and children, and hold notes through refs. Each level must be
   * written out in a query, so a tree of unknown depth is better read from AllTagsWithHierarchy.
   */
  Tag: { kind: 'OBJECT'; name: 'Tag'; fields: {
    childTags: { name: 'childTags'; type: { kind: 'NON_NULL'; ofType: { name: 'TagListResult' } } };
    children: { name: 'children'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Tag' } } } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Null for a tag at the top. That is the ordinary case and no sign of a failed read.
     */
    parent: { name: 'parent'; type: { name: 'Tag' } };
    refs: { name: 'refs'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    /**
     * Spares fetching refs to count them, and can be sorted by. refsInTrash is a separate list.
     */
    refsCount: { name: 'refsCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    refsInTrash: { name: 'refsInTrash'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    shortcut: { name: 'shortcut'; type: { name: 'Shortcut' } };
    /**
     * One string, besides the list syncContexts that the other nodes have too. It is this single
     * one that can be filtered on.
     */
    syncContext: { name: 'syncContext'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Tag' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TagAddChildTagResult: { kind: 'OBJECT'; name: 'TagAddChildTagResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TagAddNoteResult: { kind: 'OBJECT'; name: 'TagAddNoteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TagCreateResult: { kind: 'OBJECT'; name: 'TagCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TagDeleteResult: { kind: 'OBJECT'; name: 'TagDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TagFilter: { kind: 'INPUT_OBJECT'; name: 'TagFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TagFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * syncContext in the singular. The plural list isn't a key.
   */
  TagFilterField: { name: 'TagFilterField'; enumValues: 'label' | 'parent' | 'refsCount' | 'syncContext' };
  /**
   * The only filter with an isSet entry, which asks whether the field has a value at all. For the
   * others a missing value can't be asked for in such a plain way.
   */
  TagHierarchyFilter: { kind: 'INPUT_OBJECT'; name: 'TagHierarchyFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TagHierarchyFilterField' } }; defaultValue: null }, { name: 'isSet'; type: { name: 'Boolean' }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * rootID is a key without being a field of AllTagsHierarchy, whose rows give their ancestors in
   * parents. The result of such a filter can't be checked against a column of that name.
   */
  TagHierarchyFilterField: { name: 'TagHierarchyFilterField'; enumValues: 'isBusiness' | 'isPersonal' | 'isShared' | 'label' | 'rootID' };
  TagHierarchySort: { kind: 'INPUT_OBJECT'; name: 'TagHierarchySort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TagHierarchySortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * Only label and refsCount. The rows have an indentationLevel, so sorting them again on the
   * client would tear children away from their parents.
   */
  TagHierarchySortField: { name: 'TagHierarchySortField'; enumValues: 'label' | 'refsCount' };
  TagListResult: { kind: 'OBJECT'; name: 'TagListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Tag' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TagRemoveNoteResult: { kind: 'OBJECT'; name: 'TagRemoveNoteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Takes a tag out from under its parent, the reverse of tagAddChildTag. There are two mutations
   * because a tag has at most one parent but may have many children.
   */
  TagRemoveParentResult: { kind: 'OBJECT'; name: 'TagRemoveParentResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Called SetName, while the field it concerns is label. There is no name field on Tag.
   */
  TagSetNameResult: { kind: 'OBJECT'; name: 'TagSetNameResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TagSort: { kind: 'INPUT_OBJECT'; name: 'TagSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TagSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  TagSortField: { name: 'TagSortField'; enumValues: 'label' | 'parent' | 'refsCount' | 'syncContext' };
  /**
   * The tags that may be used, as pairs of id and label and not as Tag nodes. The object around
   * the list has no count and no keys, so the list is complete in itself.
   */
  TagsAllowed: { kind: 'OBJECT'; name: 'TagsAllowed'; fields: {
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'TagsAllowedEntry' } } } } };
  } };
  TagsAllowedEntry: { kind: 'OBJECT'; name: 'TagsAllowedEntry'; fields: {
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * The two orders in common use. TagSortField has parent and syncContext in addition.
   */
  TagsOrderBy: { name: 'TagsOrderBy'; enumValues: 'label' | 'refsCount' };
  /**
   * A task belongs to a note through parent and to a group within it through taskGroupNoteLevelID.
   * It has two identifiers, id for the node and noteLevelID for its place in the note, both
   * required strings that the compiler can't tell apart.
   */
  Task: { kind: 'OBJECT'; name: 'Task'; fields: {
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    creator: { name: 'creator'; type: { name: 'Profile' } };
    dueDate: { name: 'dueDate'; type: { name: 'Float' } };
    /**
     * Says whether dueDate is to be read with or without its time of day. It is nullable with
     * dueDate, and showing a time for 'date_only' would show one that the user never entered.
     */
    dueDateUIOption: { name: 'dueDateUIOption'; type: { name: 'TaskDueDateUIOption' } };
    flag: { name: 'flag'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Tells whether the task stands in the text of a note. With isNoteInTrash, which may be null,
     * it decides whether the task should be listed. Both can be filtered on.
     */
    inNote: { name: 'inNote'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isNoteInTrash: { name: 'isNoteInTrash'; type: { name: 'Boolean' } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastEditor: { name: 'lastEditor'; type: { name: 'Profile' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    noteLevelID: { name: 'noteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    parent: { name: 'parent'; type: { name: 'Note' } };
    /**
     * Full Reminder nodes with no paging. Their source leads back to this task, so don't select it
     * inside.
     */
    reminders: { name: 'reminders'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Reminder' } } } } };
    /**
     * Text order within a group. Compare as strings and not with a locale rule, which could put
     * upper and lower case in another order than the data layer does.
     */
    sortWeight: { name: 'sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    sourceOfChange: { name: 'sourceOfChange'; type: { name: 'String' } };
    status: { name: 'status'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskStatus' } } };
    /**
     * Nullable time of the last change of status. For an open task it may be null, so don't use it
     * to decide whether a task is done. status does that.
     */
    statusUpdated: { name: 'statusUpdated'; type: { name: 'Float' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    taskGroupNoteLevelID: { name: 'taskGroupNoteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    timeZone: { name: 'timeZone'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Task' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TaskCreateResult: { kind: 'OBJECT'; name: 'TaskCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * For tasks brought in from outside. Nothing is required, so the data layer has to fill in what
   * isn't there. status is a String, unlike the enum used by TaskUpdate_status.
   */
  TaskCreateSchema: { kind: 'INPUT_OBJECT'; name: 'TaskCreateSchema'; isOneOf: false; inputFields: [{ name: 'dueDate'; type: { name: 'Float' }; defaultValue: null }, { name: 'dueDateUIOption'; type: { name: 'TaskCreateSchemaDueDateUIOption' }; defaultValue: null }, { name: 'flag'; type: { name: 'Boolean' }; defaultValue: null }, { name: 'label'; type: { name: 'String' }; defaultValue: null }, { name: 'noteLevelID'; type: { name: 'String' }; defaultValue: null }, { name: 'sortWeight'; type: { name: 'String' }; defaultValue: null }, { name: 'sourceOfChange'; type: { name: 'String' }; defaultValue: null }, { name: 'status'; type: { name: 'String' }; defaultValue: null }, { name: 'taskGroupNoteLevelID'; type: { name: 'String' }; defaultValue: null }, { name: 'timeZone'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * Four enums repeat these two values, for the stored task, for creating, for updating and for
   * this input. Reminders have a third value, 'relative_to_due', so their option can't be passed
   * to a task.
   */
  TaskCreateSchemaDueDateUIOption: { name: 'TaskCreateSchemaDueDateUIOption'; enumValues: 'date_only' | 'date_time' };
  TaskCreate_dueDateUIOption: { name: 'TaskCreate_dueDateUIOption'; enumValues: 'date_only' | 'date_time' };
  TaskDeleteResult: { kind: 'OBJECT'; name: 'TaskDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TaskDueDateUIOption: { name: 'TaskDueDateUIOption'; enumValues: 'date_only' | 'date_time' };
  TaskFilter: { kind: 'INPUT_OBJECT'; name: 'TaskFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  TaskFilterField: { name: 'TaskFilterField'; enumValues: 'creator' | 'dueDate' | 'flag' | 'inNote' | 'isNoteInTrash' | 'label' | 'parent' | 'sortWeight' | 'status' | 'taskGroupNoteLevelID' };
  /**
   * The nested result is an object with two ids and not a string, unlike nearly all other result
   * types. A generic handler that takes result as an id would pass on an object.
   */
  TaskGroupCreateDefaultTaskNoteUpsertResult: { kind: 'OBJECT'; name: 'TaskGroupCreateDefaultTaskNoteUpsertResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskGroupCreateDefaultTaskNoteUpsertResultResult' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TaskGroupCreateDefaultTaskNoteUpsertResultResult: { kind: 'OBJECT'; name: 'TaskGroupCreateDefaultTaskNoteUpsertResultResult'; fields: {
    defaultTaskNoteID: { name: 'defaultTaskNoteID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    taskGroupID: { name: 'taskGroupID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Gives just the group's id within the note and no note id. The note has to be known to the
   * caller already.
   */
  TaskGroupForNewTasksResult: { kind: 'OBJECT'; name: 'TaskGroupForNewTasksResult'; fields: {
    taskGroupNoteLevelID: { name: 'taskGroupNoteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * children is a nullable list whose elements may be null as well, so [TaskInput] in GraphQL
   * terms. Filter out nulls before sending. noteLevelID and sortWeight are required, even for an
   * empty group.
   */
  TaskGroupInput: { kind: 'INPUT_OBJECT'; name: 'TaskGroupInput'; isOneOf: false; inputFields: [{ name: 'children'; type: { kind: 'LIST'; ofType: { name: 'TaskInput' } }; defaultValue: null }, { name: 'noteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }] };
  /**
   * A group with its tasks, found on a note. tasks may be null, so a group can be known without
   * its contents. It has no id except noteLevelID, which is meant within one note.
   */
  TaskGroupResult: { kind: 'OBJECT'; name: 'TaskGroupResult'; fields: {
    noteLevelID: { name: 'noteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    sortWeight: { name: 'sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    sourceOfChange: { name: 'sourceOfChange'; type: { name: 'String' } };
    tasks: { name: 'tasks'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Task' } } } };
  } };
  TaskGroupUpsertInNoteContentInfoResult: { kind: 'OBJECT'; name: 'TaskGroupUpsertInNoteContentInfoResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Stricter than TaskCreateSchema: label, noteLevelID, sortWeight, status and timeZone must all
   * be given. timeZone may be null on a stored task, so a task read from the data layer can't be
   * sent back without filling that in. dueDateUIOption and status are free strings here.
   */
  TaskInput: { kind: 'INPUT_OBJECT'; name: 'TaskInput'; isOneOf: false; inputFields: [{ name: 'dueDate'; type: { name: 'Float' }; defaultValue: null }, { name: 'dueDateUIOption'; type: { name: 'String' }; defaultValue: null }, { name: 'flag'; type: { name: 'Boolean' }; defaultValue: null }, { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'localChangeTimestamp'; type: { name: 'Float' }; defaultValue: null }, { name: 'noteLevelID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'reminders'; type: { kind: 'LIST'; ofType: { name: 'ReminderInput' } }; defaultValue: null }, { name: 'sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'status'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }, { name: 'timeZone'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } }; defaultValue: null }] };
  TaskListResult: { kind: 'OBJECT'; name: 'TaskListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Task' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TaskMoveResult: { kind: 'OBJECT'; name: 'TaskMoveResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TaskSort: { kind: 'INPUT_OBJECT'; name: 'TaskSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * Equal to TaskFilterField. Sorting by creator or parent goes by a link, and the types don't
   * tell which of its properties counts.
   */
  TaskSortField: { name: 'TaskSortField'; enumValues: 'creator' | 'dueDate' | 'flag' | 'inNote' | 'isNoteInTrash' | 'label' | 'parent' | 'sortWeight' | 'status' | 'taskGroupNoteLevelID' };
  /**
   * No value for a task in progress. A check mark can be bound to status === 'completed', and the
   * reverse is always 'open'.
   */
  TaskStatus: { name: 'TaskStatus'; enumValues: 'completed' | 'open' };
  TaskUpdateResult: { kind: 'OBJECT'; name: 'TaskUpdateResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TaskUpdate_dueDateUIOption: { name: 'TaskUpdate_dueDateUIOption'; enumValues: 'date_only' | 'date_time' };
  TaskUpdate_status: { name: 'TaskUpdate_status'; enumValues: 'completed' | 'open' };
  /**
   * One user's defaults for tasks. Every setting may be null, meaning that nothing has been
   * chosen, so the program's own defaults belong in the reader.
   */
  TaskUserSettings: { kind: 'OBJECT'; name: 'TaskUserSettings'; fields: {
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    defaultReminder: { name: 'defaultReminder'; type: { name: 'Boolean' } };
    /**
     * Several offsets, so a new task can get more than one reminder. Null means no setting, while
     * an empty list is a choice to have none. Don't merge the two.
     */
    defaultRemindersOffsets: { name: 'defaultRemindersOffsets'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Float' } } } };
    /**
     * A link here, whereas getTaskUserSettingsResult gives id and label as strings. It may be null
     * when no note was chosen.
     */
    defaultTaskNote: { name: 'defaultTaskNote'; type: { name: 'Note' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    pinDefaultTaskNote: { name: 'pinDefaultTaskNote'; type: { name: 'Boolean' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettings' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TaskUserSettingsFilter: { kind: 'INPUT_OBJECT'; name: 'TaskUserSettingsFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettingsFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  TaskUserSettingsFilterField: { name: 'TaskUserSettingsFilterField'; enumValues: 'label' };
  TaskUserSettingsListResult: { kind: 'OBJECT'; name: 'TaskUserSettingsListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettings' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Setting the default note has a mutation apart from the general upsert, so a form that changes
   * both makes two calls.
   */
  TaskUserSettingsSetDefaultTaskNoteResult: { kind: 'OBJECT'; name: 'TaskUserSettingsSetDefaultTaskNoteResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  TaskUserSettingsSort: { kind: 'INPUT_OBJECT'; name: 'TaskUserSettingsSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TaskUserSettingsSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  TaskUserSettingsSortField: { name: 'TaskUserSettingsSortField'; enumValues: 'label' };
  TaskUserSettingsUpsertResult: { kind: 'OBJECT'; name: 'TaskUserSettingsUpsertResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Elements of the first list may be null, those of tasks may not. Guard for nulls when reading
   * ids from a value built to this type.
   */
  TasksExportData: { kind: 'INPUT_OBJECT'; name: 'TasksExportData'; isOneOf: false; inputFields: [{ name: 'taskGroupNoteLevelIDs'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { name: 'String' } } }; defaultValue: null }, { name: 'tasks'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'TaskCreateSchema' } } } }; defaultValue: null }] };
  /**
   * Holds its text directly in content as a required string, while a Note wraps it in a blob with
   * a hash. There is no check by hash for templates. outline is a separate required text, lighter
   * for lists.
   */
  Template: { kind: 'OBJECT'; name: 'Template'; fields: {
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    files: { name: 'files'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'TemplateFile' } } } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    outline: { name: 'outline'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    /**
     * JSON elements and not TaskGroupResult objects, in a list that may be null. Their form has to
     * be checked before they are turned into tasks of a new note.
     */
    taskGroups: { name: 'taskGroups'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'JSON' } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Template' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TemplateCreateResult: { kind: 'OBJECT'; name: 'TemplateCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Similar to an Attachment but without parent, version or syncContexts, and not a node. It
   * belongs to its template and can't be fetched by its id alone.
   */
  TemplateFile: { kind: 'OBJECT'; name: 'TemplateFile'; fields: {
    applicationDataKeys: { name: 'applicationDataKeys'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    data: { name: 'data'; type: { kind: 'NON_NULL'; ofType: { name: 'TemplateFileData' } } };
    filename: { name: 'filename'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    height: { name: 'height'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    mime: { name: 'mime'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    width: { name: 'width'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * The fields of Blob without localChangeTimestamp. The url may be null, so keep a placeholder
   * for files that can't be shown.
   */
  TemplateFileData: { kind: 'OBJECT'; name: 'TemplateFileData'; fields: {
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    url: { name: 'url'; type: { name: 'String' } };
  } };
  TemplateFilter: { kind: 'INPUT_OBJECT'; name: 'TemplateFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TemplateFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  TemplateFilterField: { name: 'TemplateFilterField'; enumValues: 'label' };
  TemplateListResult: { kind: 'OBJECT'; name: 'TemplateListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Template' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  TemplateSort: { kind: 'INPUT_OBJECT'; name: 'TemplateSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'TemplateSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  TemplateSortField: { name: 'TemplateSortField'; enumValues: 'label' };
  /**
   * For trying out how errors are handled. success is required, but the error it's meant to cause
   * may arrive through the request instead of this object.
   */
  TestErrorResult: { kind: 'OBJECT'; name: 'TestErrorResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * A conversation. Messages are there twice, as a plain list and as pages through childMessages,
   * and long threads should use the pages. The read state follows from ids and not from a flag.
   */
  Thread: { kind: 'OBJECT'; name: 'Thread'; fields: {
    childMessages: { name: 'childMessages'; type: { kind: 'NON_NULL'; ofType: { name: 'MessageListResult' } } };
    groupThread: { name: 'groupThread'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    internal_maxMessageID: { name: 'internal_maxMessageID'; type: { name: 'String' } };
    internal_maxReadMessageID: { name: 'internal_maxReadMessageID'; type: { name: 'String' } };
    internal_participantsID: { name: 'internal_participantsID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastMessageSentAt: { name: 'lastMessageSentAt'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Three markers for deleted, last and read messages, all nullable strings. Comparing them as
     * text isn't the same as comparing numbers: '9' sorts after '10'. The types don't promise an
     * order, so prefer equality, such as maxReadMessageID equal to maxMessageID for a thread that
     * is fully read.
     */
    maxDeletedMessageID: { name: 'maxDeletedMessageID'; type: { name: 'String' } };
    maxMessageID: { name: 'maxMessageID'; type: { name: 'String' } };
    maxReadMessageID: { name: 'maxReadMessageID'; type: { name: 'String' } };
    messages: { name: 'messages'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Message' } } } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Profiles, so names and pictures come along. internal_participantsID is a single string and
     * no replacement for this list.
     */
    participants: { name: 'participants'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Profile' } } } } };
    snippet: { name: 'snippet'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Thread' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Unlike the other create results this one may have a null result, even beside success true.
   * Don't open the new thread without checking for the string.
   */
  ThreadCreateResult: { kind: 'OBJECT'; name: 'ThreadCreateResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  ThreadDeleteResult: { kind: 'OBJECT'; name: 'ThreadDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  ThreadFilter: { kind: 'INPUT_OBJECT'; name: 'ThreadFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * participants can be filtered on, which helps to find an existing conversation before creating
   * another.
   */
  ThreadFilterField: { name: 'ThreadFilterField'; enumValues: 'lastMessageSentAt' | 'participants' };
  ThreadListResult: { kind: 'OBJECT'; name: 'ThreadListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Thread' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  ThreadSort: { kind: 'INPUT_OBJECT'; name: 'ThreadSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'ThreadSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  ThreadSortField: { name: 'ThreadSortField'; enumValues: 'lastMessageSentAt' | 'participants' };
  ThreadUpdateReadStatusResult: { kind: 'OBJECT'; name: 'ThreadUpdateReadStatusResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Called before sending. The nullable string is the only place for an explanation, so have a
   * general message ready.
   */
  ThreadValidateRecipientsResult: { kind: 'OBJECT'; name: 'ThreadValidateRecipientsResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Already masked, and meant for display only. secondary is null where there is no second number,
   * and primary may be null too.
   */
  TwoFactorAuthMaskedPhoneNumbers: { kind: 'OBJECT'; name: 'TwoFactorAuthMaskedPhoneNumbers'; fields: {
    primary: { name: 'primary'; type: { name: 'String' } };
    secondary: { name: 'secondary'; type: { name: 'String' } };
  } };
  UnfinishedAddition: { kind: 'OBJECT'; name: 'UnfinishedAddition'; fields: {
    addition: { name: 'addition'; type: { name: 'JSON' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * isSetAside is required and tells entries put aside from those that wait in turn. nodes are
   * strings, to be compared with node ids.
   */
  UnsentChange: { kind: 'OBJECT'; name: 'UnsentChange'; fields: {
    isSetAside: { name: 'isSetAside'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    mutationID: { name: 'mutationID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    mutationName: { name: 'mutationName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * Never null, but it may be empty for a change that touches no node. Such an entry would not
     * show as a mark on any object, so a count of unsent work must use the entries and not the
     * nodes.
     */
    nodes: { name: 'nodes'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
  } };
  /**
   * The signed-in account, with two capitalised groups, Accounting and Attributes. profile is the
   * same person as others see them. Some things are found twice, such as businessName here and in
   * Accounting, both nullable.
   */
  User: { kind: 'OBJECT'; name: 'User'; fields: {
    Accounting: { name: 'Accounting'; type: { kind: 'NON_NULL'; ofType: { name: 'UserAccounting' } } };
    Attributes: { name: 'Attributes'; type: { kind: 'NON_NULL'; ofType: { name: 'UserAttributes' } } };
    accountLimits: { name: 'accountLimits'; type: { name: 'AccountLimits' } };
    active: { name: 'active'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    businessName: { name: 'businessName'; type: { name: 'String' } };
    businessUserRole: { name: 'businessUserRole'; type: { kind: 'NON_NULL'; ofType: { name: 'UserBusinessUserRole' } } };
    cadenzoProps: { name: 'cadenzoProps'; type: { name: 'CadenzoProps' } };
    canEmptyTrash: { name: 'canEmptyTrash'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Nullable link to the notebook that new notes would go to. Callers need a plan for null, for
     * instance to ask the user. userNotebook below is another link and not a synonym.
     */
    defaultNotebook: { name: 'defaultNotebook'; type: { name: 'Notebook' } };
    deleted: { name: 'deleted'; type: { name: 'Float' } };
    email: { name: 'email'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A number, required here and nullable on Profile under the spelling internal_userId. The
     * difference in the last letter matters in a query.
     */
    internal_userID: { name: 'internal_userID'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    isVaultUser: { name: 'isVaultUser'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Null is possible, whereas label and username are required strings. A greeting can fall back
     * on those.
     */
    name: { name: 'name'; type: { name: 'String' } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    photoLastUpdated: { name: 'photoLastUpdated'; type: { name: 'Float' } };
    photoUrl: { name: 'photoUrl'; type: { name: 'String' } };
    privilege: { name: 'privilege'; type: { kind: 'NON_NULL'; ofType: { name: 'UserPrivilege' } } };
    profile: { name: 'profile'; type: { name: 'Profile' } };
    /**
     * Decides on what may be offered, and is separate from privilege, although both unions have a
     * member called 'PREMIUM'. Comparing the wrong field with that word compiles without
     * complaint.
     */
    serviceLevel: { name: 'serviceLevel'; type: { kind: 'NON_NULL'; ofType: { name: 'UserServiceLevel' } } };
    showChoiceScreen: { name: 'showChoiceScreen'; type: { name: 'Boolean' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    timezone: { name: 'timezone'; type: { name: 'String' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'User' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    userNotebook: { name: 'userNotebook'; type: { name: 'Notebook' } };
    username: { name: 'username'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * businessRole is required even for users without a business, so 'NORMAL' doesn't show that
   * there is one. Check businessId against null first.
   */
  UserAccounting: { kind: 'OBJECT'; name: 'UserAccounting'; fields: {
    businessId: { name: 'businessId'; type: { name: 'Float' } };
    businessName: { name: 'businessName'; type: { name: 'String' } };
    businessRole: { name: 'businessRole'; type: { kind: 'NON_NULL'; ofType: { name: 'UserAccountingBusinessRole' } } };
    updated: { name: 'updated'; type: { name: 'Float' } };
    uploadLimit: { name: 'uploadLimit'; type: { name: 'Float' } };
    /**
     * End of the period for which uploadLimit counts. It is nullable, so a text that names the day
     * of renewal needs a form without it.
     */
    uploadLimitEnd: { name: 'uploadLimitEnd'; type: { name: 'Float' } };
    uploadLimitNextMonth: { name: 'uploadLimitNextMonth'; type: { name: 'Float' } };
  } };
  UserAccountingBusinessRole: { name: 'UserAccountingBusinessRole'; enumValues: 'ADMIN' | 'NORMAL' };
  /**
   * reminderEmail is the only field that must be present. For the address last confirmed, null has
   * to be read as never known to be confirmed.
   */
  UserAttributes: { kind: 'OBJECT'; name: 'UserAttributes'; fields: {
    emailAddressLastConfirmed: { name: 'emailAddressLastConfirmed'; type: { name: 'Float' } };
    incomingEmailAddress: { name: 'incomingEmailAddress'; type: { name: 'String' } };
    passwordUpdated: { name: 'passwordUpdated'; type: { name: 'Float' } };
    preferredLanguage: { name: 'preferredLanguage'; type: { name: 'String' } };
    reminderEmail: { name: 'reminderEmail'; type: { kind: 'NON_NULL'; ofType: { name: 'UserAttributesReminderEmail' } } };
  } };
  UserAttributesReminderEmail: { name: 'UserAttributesReminderEmail'; enumValues: 'DO_NOT_SEND' | 'SEND_DAILY_EMAIL' };
  /**
   * Members equal to UserAccountingBusinessRole, and both fields are required. The two are reached
   * by different paths, User.businessUserRole and User.Accounting.businessRole, so use one of them
   * throughout.
   */
  UserBusinessUserRole: { name: 'UserBusinessUserRole'; enumValues: 'ADMIN' | 'NORMAL' };
  /**
   * Describes a calendar, with a required displayName and flags, once the object is there. The
   * enclosing data field may be null, so the guarantee starts only after that check.
   */
  UserCalendarData: { kind: 'OBJECT'; name: 'UserCalendarData'; fields: {
    description: { name: 'description'; type: { name: 'String' } };
    displayColor: { name: 'displayColor'; type: { name: 'String' } };
    displayName: { name: 'displayName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    isOwned: { name: 'isOwned'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isPrimary: { name: 'isPrimary'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    timezone: { name: 'timezone'; type: { name: 'String' } };
  } };
  /**
   * isActive is nullable and says whether the calendar is in use, apart from isConnected on the
   * account. A calendar can be active by its setting while its account isn't connected.
   */
  UserCalendarSettings: { kind: 'OBJECT'; name: 'UserCalendarSettings'; fields: {
    calendarUserId: { name: 'calendarUserId'; type: { name: 'String' } };
    data: { name: 'data'; type: { name: 'UserCalendarData' } };
    id: { name: 'id'; type: { name: 'String' } };
    isActive: { name: 'isActive'; type: { name: 'Boolean' } };
    provider: { name: 'provider'; type: { name: 'CalendarProvider' } };
    userCalendarExternalId: { name: 'userCalendarExternalId'; type: { name: 'String' } };
  } };
  /**
   * A short form for choosing between accounts. All six strings are required, so nothing is null,
   * but an empty string is possible: fall back on username or email when fullName has no length.
   */
  UserInfo: { kind: 'OBJECT'; name: 'UserInfo'; fields: {
    businessName: { name: 'businessName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    email: { name: 'email'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    fullName: { name: 'fullName'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    photoUrl: { name: 'photoUrl'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    userID: { name: 'userID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    username: { name: 'username'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Alphabetical as well, so the position in the union says nothing of rank. 'PREMIUM' and 'VIP'
   * are members beside the staff levels.
   */
  UserPrivilege: { name: 'UserPrivilege'; enumValues: 'ADMIN' | 'MANAGER' | 'NORMAL' | 'PREMIUM' | 'SUPPORT' | 'VIP' };
  UserServiceLevel: { name: 'UserServiceLevel'; enumValues: 'BASIC' | 'BUSINESS' | 'PLUS' | 'PREMIUM' };
  UserSetReminderSettingResult: { kind: 'OBJECT'; name: 'UserSetReminderSettingResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * For the mutation, with the values of UserAttributesReminderEmail. A setting read from the user
   * can be passed straight back.
   */
  UserSetReminderSetting_setting: { name: 'UserSetReminderSetting_setting'; enumValues: 'DO_NOT_SEND' | 'SEND_DAILY_EMAIL' };
  /**
   * lastConnection and nextAttempt are required numbers, so there is one even if no connection was
   * ever made. Look at enabled and offline first, and show the times only when they make sense.
   * clearVantleBackoff is the mutation next to it.
   */
  VantleStatusResult: { kind: 'OBJECT'; name: 'VantleStatusResult'; fields: {
    enabled: { name: 'enabled'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    lastConnection: { name: 'lastConnection'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    nextAttempt: { name: 'nextAttempt'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    offline: { name: 'offline'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * A file that is on its way and isn't yet an attachment. Here url is required, so it can be
   * shown at once, in contrast to Blob, where it may be null. hash can be compared with the data
   * of an attachment to see when the file has arrived.
   */
  WaitingFile: { kind: 'OBJECT'; name: 'WaitingFile'; fields: {
    filename: { name: 'filename'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    mime: { name: 'mime'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    url: { name: 'url'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Gives a path and not the bytes, so reading the file is a step of its own.
   */
  WebFile: { kind: 'OBJECT'; name: 'WebFile'; fields: {
    mime: { name: 'mime'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    path: { name: 'path'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * address may differ from the one asked for, for instance after a redirect, so use the returned
   * one when storing a source. type is a plain string.
   */
  WebPage: { kind: 'OBJECT'; name: 'WebPage'; fields: {
    address: { name: 'address'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    text: { name: 'text'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Both are required, so a page without an icon or title must give an empty string. Test the
   * length before drawing.
   */
  WebPageHead: { kind: 'OBJECT'; name: 'WebPageHead'; fields: {
    icon: { name: 'icon'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    title: { name: 'title'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * One panel of a board. It has separate measures for desktop and mobile, a content of its own or
   * a Note as contentProvider, and a list of conflicts. widgetType decides which of these is in
   * use, so branch on that before reading them.
   */
  Widget: { kind: 'OBJECT'; name: 'Widget'; fields: {
    boardType: { name: 'boardType'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetBoardType' } } };
    /**
     * The plain list beside contentConflicts in pages. An empty list is the normal state, and
     * widgetResolveConflict is the mutation for the other one.
     */
    conflicts: { name: 'conflicts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflict' } } } } };
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContent' } } };
    contentConflicts: { name: 'contentConflicts'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflictListResult' } } };
    /**
     * Null unless a note supplies the content. The note's side of the link is contentHandler.
     */
    contentProvider: { name: 'contentProvider'; type: { name: 'Note' } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    desktop: { name: 'desktop'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetDesktop' } } };
    /**
     * The same weight as desktop.sortWeight, by name and type, but placed at the top level, where
     * it can be used as a sort key. Sort with this one, since the nested value isn't in
     * WidgetSortField.
     */
    desktop_sortWeight: { name: 'desktop_sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    isEnabled: { name: 'isEnabled'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isSupported: { name: 'isSupported'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    mobile: { name: 'mobile'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetMobile' } } };
    mobile_sortWeight: { name: 'mobile_sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    parent: { name: 'parent'; type: { name: 'Board' } };
    /**
     * Nullable, since most kinds of widget have no tabs. Have a first tab to fall back on, and
     * don't send null to widgetSetSelectedTab.
     */
    selectedTab: { name: 'selectedTab'; type: { name: 'WidgetSelectedTab' } };
    /**
     * Null and false both mean not removed, and true means hidden but restorable through
     * widgetRestore. Filter on a strict true. It isn't a filter key, so the rows have to be looked
     * at after reading.
     */
    softDelete: { name: 'softDelete'; type: { name: 'Boolean' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Widget' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    widgetType: { name: 'widgetType'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetWidgetType' } } };
  } };
  WidgetBoardType: { name: 'WidgetBoardType'; enumValues: 'Home' };
  /**
   * Content is a required string here, where BlobWithContent allows null. An empty scratch pad is
   * thus an empty string. The id, path and url may still be null.
   */
  WidgetContent: { kind: 'OBJECT'; name: 'WidgetContent'; fields: {
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    format: { name: 'format'; type: { name: 'String' } };
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { name: 'String' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    path: { name: 'path'; type: { name: 'String' } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    url: { name: 'url'; type: { name: 'String' } };
    version: { name: 'version'; type: { name: 'Float' } };
  } };
  /**
   * The other version of a widget's content, kept as a node so that it isn't lost when two changes
   * meet. parent may be null. updated helps to put several versions in order.
   */
  WidgetContentConflict: { kind: 'OBJECT'; name: 'WidgetContentConflict'; fields: {
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflictContent' } } };
    /**
     * The hash from within content, lifted to the top so that it can be filtered and sorted by. It
     * allows a search for a version that is already stored before another is added.
     */
    content_hash: { name: 'content_hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    parent: { name: 'parent'; type: { name: 'Widget' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflict' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  /**
   * Field for field the same as WidgetContent, though the type name differs. Code that shows
   * either can take the shape, while fragments must be written twice.
   */
  WidgetContentConflictContent: { kind: 'OBJECT'; name: 'WidgetContentConflictContent'; fields: {
    content: { name: 'content'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    format: { name: 'format'; type: { name: 'String' } };
    hash: { name: 'hash'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { name: 'String' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    path: { name: 'path'; type: { name: 'String' } };
    size: { name: 'size'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    url: { name: 'url'; type: { name: 'String' } };
    version: { name: 'version'; type: { name: 'Float' } };
  } };
  WidgetContentConflictFilter: { kind: 'INPUT_OBJECT'; name: 'WidgetContentConflictFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflictFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  WidgetContentConflictFilterField: { name: 'WidgetContentConflictFilterField'; enumValues: 'content_hash' | 'parent' | 'updated' };
  WidgetContentConflictListResult: { kind: 'OBJECT'; name: 'WidgetContentConflictListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflict' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  WidgetContentConflictSort: { kind: 'INPUT_OBJECT'; name: 'WidgetContentConflictSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetContentConflictSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  WidgetContentConflictSortField: { name: 'WidgetContentConflictSortField'; enumValues: 'content_hash' | 'parent' | 'updated' };
  /**
   * All entries are optional, even widget, so an input without a target passes validation and the
   * caller has to see to it. Widths and weights are separate for each platform: only desktop has a
   * width here. noteToPin and noteToUnpin are ids and may be set independently.
   */
  WidgetCustomizeInput: { kind: 'INPUT_OBJECT'; name: 'WidgetCustomizeInput'; isOneOf: false; inputFields: [{ name: 'desktopSortWeight'; type: { name: 'String' }; defaultValue: null }, { name: 'desktopWidth'; type: { name: 'Float' }; defaultValue: null }, { name: 'isEnabled'; type: { name: 'Boolean' }; defaultValue: null }, { name: 'mobileSortWeight'; type: { name: 'String' }; defaultValue: null }, { name: 'noteToPin'; type: { name: 'String' }; defaultValue: null }, { name: 'noteToUnpin'; type: { name: 'String' }; defaultValue: null }, { name: 'widget'; type: { name: 'String' }; defaultValue: null }] };
  WidgetCustomizeResult: { kind: 'OBJECT'; name: 'WidgetCustomizeResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WidgetDeleteResult: { kind: 'OBJECT'; name: 'WidgetDeleteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Same shape as WidgetMobile. width is a number without a unit, and panelKey may be null, so
   * don't group by it without a fallback.
   */
  WidgetDesktop: { kind: 'OBJECT'; name: 'WidgetDesktop'; fields: {
    height: { name: 'height'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    panelKey: { name: 'panelKey'; type: { name: 'String' } };
    sortWeight: { name: 'sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    width: { name: 'width'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  WidgetFilter: { kind: 'INPUT_OBJECT'; name: 'WidgetFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  /**
   * The key is 'isSupportedV2', while the field on Widget is isSupported. A filter can't be built
   * by taking over the name of the field. contentProvider and parent are links and take a node
   * reference.
   */
  WidgetFilterField: { name: 'WidgetFilterField'; enumValues: 'contentProvider' | 'created' | 'desktop_sortWeight' | 'isEnabled' | 'isSupportedV2' | 'mobile_sortWeight' | 'parent' | 'selectedTab' | 'widgetType' };
  WidgetListResult: { kind: 'OBJECT'; name: 'WidgetListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Widget' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  WidgetMobile: { kind: 'OBJECT'; name: 'WidgetMobile'; fields: {
    height: { name: 'height'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    panelKey: { name: 'panelKey'; type: { name: 'String' } };
    sortWeight: { name: 'sortWeight'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    width: { name: 'width'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  WidgetResolveConflictResult: { kind: 'OBJECT'; name: 'WidgetResolveConflictResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Undoes widgetDelete. The types keep the two apart from isEnabled, which is a switch for
   * showing and not for removal.
   */
  WidgetRestoreResult: { kind: 'OBJECT'; name: 'WidgetRestoreResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WidgetScratchPadSetContentResult: { kind: 'OBJECT'; name: 'WidgetScratchPadSetContentResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Seven tabs in fixed spelling, with 'WebClips' in one word. These are values and not texts for
   * the screen, so translate them before display.
   */
  WidgetSelectedTab: { name: 'WidgetSelectedTab'; enumValues: 'Audio' | 'Documents' | 'Emails' | 'Images' | 'Recent' | 'Suggested' | 'WebClips' };
  WidgetSetSelectedTabResult: { kind: 'OBJECT'; name: 'WidgetSetSelectedTabResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Equal to WidgetSelectedTab, so the tab read from a widget fits the mutation. Null, which the
   * widget's field allows, isn't a member.
   */
  WidgetSetSelectedTab_tabToSelect: { name: 'WidgetSetSelectedTab_tabToSelect'; enumValues: 'Audio' | 'Documents' | 'Emails' | 'Images' | 'Recent' | 'Suggested' | 'WebClips' };
  WidgetSort: { kind: 'INPUT_OBJECT'; name: 'WidgetSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WidgetSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  WidgetSortField: { name: 'WidgetSortField'; enumValues: 'contentProvider' | 'created' | 'desktop_sortWeight' | 'isEnabled' | 'isSupportedV2' | 'mobile_sortWeight' | 'parent' | 'selectedTab' | 'widgetType' };
  WidgetUnpinNoteResult: { kind: 'OBJECT'; name: 'WidgetUnpinNoteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Ten kinds. A drawing function should have a default branch as well, because a board may come
   * from a newer program that knows more, and one unknown widget shouldn't stop the others.
   */
  WidgetWidgetType: { name: 'WidgetWidgetType'; enumValues: 'Calendar' | 'Clipped' | 'Notebooks' | 'Notes' | 'OnboardingChecklist' | 'Pinned' | 'ScratchPad' | 'Shortcuts' | 'Tags' | 'Tasks' };
  WidgetsArrangeResult: { kind: 'OBJECT'; name: 'WidgetsArrangeResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Lower case, as used with WidgetsInBoard, where the board's own mutations use 'Desktop' and
   * 'Mobile'.
   */
  WidgetsInBoardPlatform: { name: 'WidgetsInBoardPlatform'; enumValues: 'desktop' | 'mobile' };
  /**
   * The top container: it can hold notebooks and also notes directly. It shares the folder policy
   * with Notebook. Counts, pinned items and display orders are separate fields, so a side bar can
   * be drawn from label, viewed and the counts without touching the lists.
   */
  Workspace: { kind: 'OBJECT'; name: 'Workspace'; fields: {
    CommandPolicy: { name: 'CommandPolicy'; type: { kind: 'NON_NULL'; ofType: { name: 'FolderCommandPolicy' } } };
    /**
     * How the present user stands to the workspace, while workspaceType tells how it can be
     * joined. 'OPEN' and 'DISCOVERABLE' are in both enums with different meanings, so take care to
     * compare the right field.
     */
    accessStatus: { name: 'accessStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceAccessStatus' } } };
    allMemberships: { name: 'allMemberships'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    childNotebooks: { name: 'childNotebooks'; type: { kind: 'NON_NULL'; ofType: { name: 'NotebookListResult' } } };
    /**
     * Rows of two kinds, Note and Notebook. For notebooks alone childNotebooks has pages and needs
     * no fragments.
     */
    children: { name: 'children'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note_Notebook' } } } } };
    childrenInTrash: { name: 'childrenInTrash'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Note' } } } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Nullable level for new members. Null must not be turned into a level by default, least of
     * all a strong one.
     */
    defaultRole: { name: 'defaultRole'; type: { name: 'WorkspaceDefaultRole' } };
    description: { name: 'description'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    internal_shareCountProfiles: { name: 'internal_shareCountProfiles'; type: { kind: 'NON_NULL'; ofType: { name: 'JSON' } } };
    isSample: { name: 'isSample'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    lastEditor: { name: 'lastEditor'; type: { name: 'Profile' } };
    lastUpdated: { name: 'lastUpdated'; type: { name: 'Float' } };
    /**
     * Field and type are spelled alike, layoutStyle in lower case. The value may be null, so
     * choose a default layout when drawing.
     */
    layoutStyle: { name: 'layoutStyle'; type: { name: 'layoutStyle' } };
    localChangeTimestamp: { name: 'localChangeTimestamp'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * One profile, or null. Others may also hold 'MANAGE' among the memberships, so this isn't the
     * test for whether someone may manage.
     */
    manager: { name: 'manager'; type: { name: 'Profile' } };
    memberships: { name: 'memberships'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Membership' } } } } };
    noteDisplayOrder: { name: 'noteDisplayOrder'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    /**
     * Notes and notebooks have separate orders, each set by its own mutation. Either may be null
     * while the other is set.
     */
    notebookDisplayOrder: { name: 'notebookDisplayOrder'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } };
    notebooksCount: { name: 'notebooksCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    notesCount: { name: 'notesCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    ownMemberships: { name: 'ownMemberships'; type: { kind: 'NON_NULL'; ofType: { name: 'MembershipListResult' } } };
    owner: { name: 'owner'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Entries with their own sortIndex. Sort by that before showing them, as the types make no
     * promise about the order of the list.
     */
    pinnedContents: { name: 'pinnedContents'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'PinnedContent' } } } } };
    shareCount: { name: 'shareCount'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    shortcut: { name: 'shortcut'; type: { name: 'Shortcut' } };
    syncContexts: { name: 'syncContexts'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    unindexed: { name: 'unindexed'; type: { kind: 'NON_NULL'; ofType: { name: 'Workspace' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    version: { name: 'version'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Required flag, changed through workspaceSetViewed. It can mark a workspace that the user
     * hasn't opened yet.
     */
    viewed: { name: 'viewed'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    workspaceType: { name: 'workspaceType'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceWorkspaceType' } } };
  } };
  /**
   * Only 'MEMBER' stands for access already given. 'PENDING' is a request under way, in which case
   * the command to request access shouldn't be offered again.
   */
  WorkspaceAccessStatus: { name: 'WorkspaceAccessStatus'; enumValues: 'DISCOVERABLE' | 'MEMBER' | 'OPEN' | 'PENDING' };
  WorkspaceChangePinnedContentPositionResult: { kind: 'OBJECT'; name: 'WorkspaceChangePinnedContentPositionResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceCreateResult: { kind: 'OBJECT'; name: 'WorkspaceCreateResult'; fields: {
    result: { name: 'result'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceCreate_defaultRole: { name: 'WorkspaceCreate_defaultRole'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  /**
   * The three types as input for a new workspace, equal to WorkspaceWorkspaceType. 'INVITE_ONLY'
   * has no counterpart in WorkspaceAccessStatus, where the user's standing is described instead.
   */
  WorkspaceCreate_type: { name: 'WorkspaceCreate_type'; enumValues: 'DISCOVERABLE' | 'INVITE_ONLY' | 'OPEN' };
  WorkspaceDefaultRole: { name: 'WorkspaceDefaultRole'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  /**
   * A plain list under an object, with no count and no page keys. Length is the only count.
   */
  WorkspaceDirectory: { kind: 'OBJECT'; name: 'WorkspaceDirectory'; fields: {
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceDirectoryEntry' } } } } };
  } };
  /**
   * A light row for browsing. Here accessStatus and workspaceType are strings, so the compiler
   * can't check comparisons with 'OPEN' or 'MEMBER'. Narrow them to the enums of Workspace in one
   * place and handle a word that fits none.
   */
  WorkspaceDirectoryEntry: { kind: 'OBJECT'; name: 'WorkspaceDirectoryEntry'; fields: {
    accessStatus: { name: 'accessStatus'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    /**
     * Nullable here and required on Workspace. A shared component has to accept null.
     */
    description: { name: 'description'; type: { name: 'String' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * The object is required, but the label in it may be null, so the check belongs on
     * manager.label. It has no id, so it can't lead to a Profile.
     */
    manager: { name: 'manager'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceDirectoryEntryManager' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    workspaceType: { name: 'workspaceType'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  WorkspaceDirectoryEntryManager: { kind: 'OBJECT'; name: 'WorkspaceDirectoryEntryManager'; fields: {
    label: { name: 'label'; type: { name: 'String' } };
  } };
  WorkspaceDirectorySort: { kind: 'INPUT_OBJECT'; name: 'WorkspaceDirectorySort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceDirectorySortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  /**
   * The same keys as WorkspaceSortField but used with another sort type. The rows of both have
   * created, label and updated as required fields.
   */
  WorkspaceDirectorySortField: { name: 'WorkspaceDirectorySortField'; enumValues: 'created' | 'label' | 'updated' };
  WorkspaceFilter: { kind: 'INPUT_OBJECT'; name: 'WorkspaceFilter'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceFilterField' } }; defaultValue: null }, { name: 'match'; type: { name: 'IndexMatch' }; defaultValue: null }, { name: 'max'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'min'; type: { name: 'IndexRange' }; defaultValue: null }, { name: 'prefix'; type: { name: 'String' }; defaultValue: null }] };
  WorkspaceFilterField: { name: 'WorkspaceFilterField'; enumValues: 'created' | 'label' | 'updated' };
  WorkspaceInviteResult: { kind: 'OBJECT'; name: 'WorkspaceInviteResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceInvite_privilege: { name: 'WorkspaceInvite_privilege'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  /**
   * Joining, leaving and requesting access have equal answers. Which of them applies depends on
   * accessStatus, and after success that field has to be read again, since the answer doesn't
   * include it.
   */
  WorkspaceJoinResult: { kind: 'OBJECT'; name: 'WorkspaceJoinResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceLeaveResult: { kind: 'OBJECT'; name: 'WorkspaceLeaveResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceListResult: { kind: 'OBJECT'; name: 'WorkspaceListResult'; fields: {
    count: { name: 'count'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    list: { name: 'list'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Workspace' } } } } };
    nextPageKey: { name: 'nextPageKey'; type: { name: 'String' } };
    numPriorItems: { name: 'numPriorItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    numRemainingItems: { name: 'numRemainingItems'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    prevPageKey: { name: 'prevPageKey'; type: { name: 'String' } };
    updateNumber: { name: 'updateNumber'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  WorkspacePinnedContentsUpdateResult: { kind: 'OBJECT'; name: 'WorkspacePinnedContentsUpdateResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceRequestAccessResult: { kind: 'OBJECT'; name: 'WorkspaceRequestAccessResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Row of the public list, unrelated to the mutation results in spite of its ending: it has no
   * success and no result. contact is a nullable string.
   */
  WorkspaceResult: { kind: 'OBJECT'; name: 'WorkspaceResult'; fields: {
    contact: { name: 'contact'; type: { name: 'String' } };
    created: { name: 'created'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    description: { name: 'description'; type: { name: 'String' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    label: { name: 'label'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    /**
     * A number, where type on every node is a String and workspaceType is an enum. No meaning of
     * the numbers is given in the types, so don't feed it to code that expects either of those.
     */
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
    updated: { name: 'updated'; type: { kind: 'NON_NULL'; ofType: { name: 'Float' } } };
  } };
  WorkspaceSetLayoutStyleResult: { kind: 'OBJECT'; name: 'WorkspaceSetLayoutStyleResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * The members equal layoutStyle, but null isn't one of them, so the mutation can set a style and
   * not clear it.
   */
  WorkspaceSetLayoutStyle_layoutStyle: { name: 'WorkspaceSetLayoutStyle_layoutStyle'; enumValues: 'BOARD' | 'LIST' };
  WorkspaceSetNoteDisplayOrderResult: { kind: 'OBJECT'; name: 'WorkspaceSetNoteDisplayOrderResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceSetNotebookDisplayOrderResult: { kind: 'OBJECT'; name: 'WorkspaceSetNotebookDisplayOrderResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceSetViewedResult: { kind: 'OBJECT'; name: 'WorkspaceSetViewedResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  WorkspaceSort: { kind: 'INPUT_OBJECT'; name: 'WorkspaceSort'; isOneOf: false; inputFields: [{ name: 'field'; type: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceSortField' } }; defaultValue: null }, { name: 'order'; type: { name: 'IndexOrderType' }; defaultValue: null }] };
  WorkspaceSortField: { name: 'WorkspaceSortField'; enumValues: 'created' | 'label' | 'updated' };
  WorkspaceUpdateResult: { kind: 'OBJECT'; name: 'WorkspaceUpdateResult'; fields: {
    result: { name: 'result'; type: { name: 'String' } };
    success: { name: 'success'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  /**
   * Changing a workspace takes the same three levels as creating one, so both forms can share
   * their options.
   */
  WorkspaceUpdate_defaultRole: { name: 'WorkspaceUpdate_defaultRole'; enumValues: 'EDIT' | 'MANAGE' | 'READ' };
  WorkspaceUpdate_type: { name: 'WorkspaceUpdate_type'; enumValues: 'DISCOVERABLE' | 'INVITE_ONLY' | 'OPEN' };
  /**
   * The stored form of the type. Here it is required, so a settings form always has a value to
   * start from.
   */
  WorkspaceWorkspaceType: { name: 'WorkspaceWorkspaceType'; enumValues: 'DISCOVERABLE' | 'INVITE_ONLY' | 'OPEN' };
  /**
   * Lower-case key, used by PublishedNotebookList alone. A union with only 'MEMBER' and 'OPEN'
   * leaves no room for a pending request.
   */
  accessStatus: { name: 'accessStatus'; enumValues: 'MEMBER' | 'OPEN' };
  /**
   * Both the result and the value in it may be null: no answer, or an entry without a value. The
   * reader needs optional chaining and a check. An empty string is a value.
   */
  attachmentGetApplicationDataEntryResult: { kind: 'OBJECT'; name: 'attachmentGetApplicationDataEntryResult'; fields: {
    value: { name: 'value'; type: { name: 'String' } };
  } };
  /**
   * One string with no declared format, possibly null. The node CadenzoProps has a required
   * jsonValue instead.
   */
  getCadenzoProps: { kind: 'OBJECT'; name: 'getCadenzoProps'; fields: {
    props: { name: 'props'; type: { name: 'String' } };
  } };
  getCadenzoServiceState: { kind: 'OBJECT'; name: 'getCadenzoServiceState'; fields: {
    serviceState: { name: 'serviceState'; type: { name: 'String' } };
  } };
  /**
   * Settings flattened for reading without a Note object: the default note appears as an id and a
   * label, either of which may be null. An id without a label is possible, so the choice must be
   * judged by the id.
   */
  getTaskUserSettingsResult: { kind: 'OBJECT'; name: 'getTaskUserSettingsResult'; fields: {
    defaultReminder: { name: 'defaultReminder'; type: { name: 'Boolean' } };
    defaultRemindersOffsets: { name: 'defaultRemindersOffsets'; type: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'Float' } } } };
    defaultTaskNoteId: { name: 'defaultTaskNoteId'; type: { name: 'String' } };
    defaultTaskNoteLabel: { name: 'defaultTaskNoteLabel'; type: { name: 'String' } };
    id: { name: 'id'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
    pinDefaultTaskNote: { name: 'pinDefaultTaskNote'; type: { name: 'Boolean' } };
    type: { name: 'type'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Type of the nullable layoutStyle field on Workspace. In TypeScript it reads as the union
   * 'BOARD' | 'LIST', with null added by the field and not by the enum.
   */
  layoutStyle: { name: 'layoutStyle'; enumValues: 'BOARD' | 'LIST' };
  noteGetApplicationDataEntryResult: { kind: 'OBJECT'; name: 'noteGetApplicationDataEntryResult'; fields: {
    value: { name: 'value'; type: { name: 'String' } };
  } };
  /**
   * attachmentHashes are hashes and not ids, so to find the attachments compare them with the
   * data.hash of each. noteID is required whenever the object isn't null.
   */
  noteImportResult: { kind: 'OBJECT'; name: 'noteImportResult'; fields: {
    attachmentHashes: { name: 'attachmentHashes'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    noteID: { name: 'noteID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * A merge can give a merged note and still have failures. With mergedNoteID set and two entries
   * in failedNotes, two of the sources aren't in it, so they must not be removed or reported as
   * merged.
   */
  noteMergeResult: { kind: 'OBJECT'; name: 'noteMergeResult'; fields: {
    failedNotes: { name: 'failedNotes'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'String' } } } } };
    mergedNoteID: { name: 'mergedNoteID'; type: { kind: 'NON_NULL'; ofType: { name: 'String' } } };
  } };
  /**
   * Two flags to tell a default from a decision. isActive false with isChosen false means that
   * nobody has switched it off, and in that case asking the user is still reasonable.
   */
  preferenceGetWorkChatActiveResult: { kind: 'OBJECT'; name: 'preferenceGetWorkChatActiveResult'; fields: {
    isActive: { name: 'isActive'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
    isChosen: { name: 'isChosen'; type: { kind: 'NON_NULL'; ofType: { name: 'Boolean' } } };
  } };
  privilegeLevel: { name: 'privilegeLevel'; enumValues: 'FULL_ACCESS' | 'GROUP' | 'MODIFY_NOTEBOOK_PLUS_ACTIVITY' | 'READ_NOTEBOOK' | 'READ_NOTEBOOK_PLUS_ACTIVITY' };
  /**
   * Field and type share one name, so the path reads workspacePublicList.workspaces. The list can
   * be empty but not null.
   */
  workspacePublicList: { kind: 'OBJECT'; name: 'workspacePublicList'; fields: {
    workspaces: { name: 'workspaces'; type: { kind: 'NON_NULL'; ofType: { kind: 'LIST'; ofType: { kind: 'NON_NULL'; ofType: { name: 'WorkspaceResult' } } } } };
  } };
  /**
   * An interface made up of three node types for use as the parent of a Membership. Its fields are
   * taken from GraphNode by an indexed access, so a change to the three common fields there
   * carries over to this entry and the three after it without a second edit.
   */
  Note_Notebook_Workspace: { kind: 'INTERFACE'; name: 'Note_Notebook_Workspace'; possibleTypes: 'Workspace' | 'Notebook' | 'Note'; fields: SchemaTypes['GraphNode']['fields'] };
  /**
   * For Note.parent, which can't be another note, so 'Note' isn't among the types here. A fragment
   * on Note under that field would be refused as impossible.
   */
  Notebook_Workspace: { kind: 'INTERFACE'; name: 'Notebook_Workspace'; possibleTypes: 'Notebook' | 'Workspace'; fields: SchemaTypes['GraphNode']['fields'] };
  /**
   * The six kinds that can have a shortcut, matching the types that declare a shortcut field. If a
   * seventh becomes possible, both the field on that type and this union have to include it.
   */
  Note_Notebook_SavedSearch_Stack_Tag_Workspace: { kind: 'INTERFACE'; name: 'Note_Notebook_SavedSearch_Stack_Tag_Workspace'; possibleTypes: 'Note' | 'Notebook' | 'Stack' | 'Workspace' | 'Tag' | 'SavedSearch'; fields: SchemaTypes['GraphNode']['fields'] };
  /**
   * For the children of a workspace. Both members are also in the wider unions above, so a
   * function written for those can be given such a child, but not the other way round.
   */
  Note_Notebook: { kind: 'INTERFACE'; name: 'Note_Notebook'; possibleTypes: 'Note' | 'Notebook'; fields: SchemaTypes['GraphNode']['fields'] };
}
